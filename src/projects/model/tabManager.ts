import type { AnalyticsEvent } from '../../core/analytics.ts'
import type { Tab, TabBarState } from '../tabs.ts'

/** Why a tab changes: for usage statistics, and for the handler of its type. */
export interface TabMeta {
  trigger: string
  [detail: string]: unknown
}

/**
 * Handles the tabs of one type. The manager saves its own state after it has called these functions, so a handler that
 * wants to change tabs must wait for the next turn of the event loop.
 */
export interface TabEntityHandler<Entity = unknown> {
  /**
   * Returns nothing if the entity no longer exists. Hidden entities, such as archived projects, have no visible tab but
   * keep their place.
   */
  getEntityById(id: string, includeHidden?: boolean): Entity | null | undefined
  onOpen?(entity: Entity, activate: boolean, route: string | null, meta: TabMeta): void
  onFocus?(entity: Entity, route: string | null): void
  /** Called when another tab, or home, becomes active. */
  onBlur?(entity: Entity): void
  onClose?(entity: Entity, wasActive: boolean, trigger: string): void
  /** Called when this entity takes over the tab of another one. */
  onReplace?(entity: Entity, wasActive: boolean, route: string | null, meta: TabMeta): void
  onReplaced?(entity: Entity, wasActive: boolean, next: unknown, nextEntityType: string): void
}
export type TabEntityHandlers = Record<string, TabEntityHandler>

interface TabManagerParts {
  getState(): TabBarState
  /** Applies a change to a draft of the state. */
  setState(change: (draft: TabBarState) => void): void
  handlers: TabEntityHandlers
  /** Called when no tab is active any more. */
  home: { onBlur(): void }
  /** Shows a route inside the active tab. */
  showRoute(route: string): void
  track(event: AnalyticsEvent): void
}

interface TabToOpen {
  type?: Tab['type']
  entityType: string
  entityId: string
  /** The position of the tab; last by default. */
  index?: number
  /** Whether to open another tab even if the entity already has one. */
  allowMultiple?: boolean
  activate?: boolean
  route?: string | null
  /** Whether to start again in the existing tab. */
  replaceIfExists?: boolean
}
type NewFields = Partial<Omit<Tab, 'id'>>

export type TabManager = ReturnType<typeof createTabManager>

/** Manages the order of the tabs and which one is active. What a tab shows is up to the handler of its type. */
export function createTabManager({ getState, setState, handlers, home, showRoute, track }: TabManagerParts) {
  const entityOf = ({ entityType, entityId }: Pick<Tab, 'entityType' | 'entityId'>, includeHidden?: boolean) =>
    handlers[entityType]?.getEntityById(entityId, includeHidden) ?? undefined
  const exists = (tab: Tab) => !tab.entityId || entityOf(tab) !== undefined
  const sanitizeByEntityExistence = (tabs: readonly Tab[]): Tab[] => tabs.filter(exists)

  /** Calls a function of the tab's handler if the entity still exists. */
  const tell = (tab: Tab | null, call: (handler: TabEntityHandler, entity: unknown) => void) => {
    const entity = tab && entityOf(tab, true)
    if (entity !== undefined && entity !== null) call(handlers[tab!.entityType]!, entity)
  }
  const find = (id: string | null) => getState().tabs.find(tab => tab.id === id) ?? null
  const findByEntity = (entityType: string, entityId: string) =>
    getState().tabs.find(tab => tab.entityType === entityType && tab.entityId === entityId) ?? null
  const getActiveTab = (): Tab | null => find(getState().activeTabId)

  function open(wanted: TabToOpen, meta: TabMeta): void {
    const { type = 'entity', entityType, entityId, activate = true, route = null } = wanted
    const existing = findByEntity(entityType, entityId)
    const tab: Tab = { id: crypto.randomUUID(), type, entityType, entityId, route }
    if (existing && wanted.replaceIfExists) {
      replace(existing, tab, meta)
      focus(tab, meta, route ?? undefined)
    } else if (existing && existing.id === getState().activeTabId) {
      if (route) setRoute(route)
    } else if (type === 'draft' && getState().tabs.some(other => other.entityType === entityType)) {
      // one draft of each type is enough
    } else if (existing && !wanted.allowMultiple) {
      if (activate) focus(existing, meta, route ?? undefined)
    } else add(tab, wanted, meta, !!existing)
  }

  function add(tab: Tab, { index, activate = true }: TabToOpen, meta: TabMeta, isDuplicate: boolean): void {
    const entity = entityOf(tab)
    if (entity === undefined) return
    handlers[tab.entityType]!.onOpen?.(entity, activate, tab.route, meta)
    const data = { is_duplicate: isDuplicate, is_activated_as_opened: activate, trigger: meta.trigger }
    track({ topic: 'tab_opened', data: { ...fields(tab), ...data } })
    setState(draft => {
      draft.tabs.splice(index ?? draft.tabs.length, 0, tab)
      if (activate) draft.activeTabId = tab.id
    })
  }

  /** Closes several tabs at once. If the active tab is among them, the last remaining tab becomes active. */
  function closeThese(closing: readonly Tab[], { trigger }: TabMeta): void {
    if (!closing.length) return
    const { tabs, activeTabId } = getState()
    const ids = new Set(closing.map(tab => tab.id))
    const remaining = sanitizeByEntityExistence(tabs.filter(tab => !ids.has(tab.id)))
    const wasActive = activeTabId !== null && ids.has(activeTabId)
    for (const tab of closing) {
      tell(tab, (handler, entity) => handler.onClose?.(entity, tab.id === activeTabId, trigger))
      const data = { was_active_tab: tab.id === activeTabId, is_last_tab: activeTabId !== null && !!remaining.length }
      track({ topic: 'tab_closed', data: { ...fields(tab), ...data, trigger } })
    }
    const next = (wasActive && remaining.at(-1)) || null
    tell(next, (handler, entity) => handler.onFocus?.(entity, next!.route))
    if (wasActive && !next) goHome(find(activeTabId), 'closed_last_tab')
    setState(draft => {
      draft.tabs = draft.tabs.filter(tab => !ids.has(tab.id))
      if (!wasActive) return
      draft.activeTabId = next?.id ?? null
      delete draft.tabs.find(({ id }) => id === next?.id)?.hasUpdates
    })
  }

  const close = (tab: Tab, meta: TabMeta): void => {
    const known = find(tab.id)
    if (known) closeThese([known], meta)
  }
  const closeEntity = (entityType: string, entityId: string, meta: TabMeta): void => {
    const tab = findByEntity(entityType, entityId)
    if (tab) closeThese([tab], meta)
  }
  const closeAllOfEntityType = (entityType: string, meta: TabMeta): void =>
    closeThese(
      getState().tabs.filter(tab => tab.entityType === entityType),
      meta,
    )
  const closeActive = (meta: TabMeta): void => {
    const active = getActiveTab()
    if (active) close(active, meta)
  }
  const closeInactive = (meta: TabMeta): void => {
    const active = getActiveTab()
    if (active) closeOthers(active, meta)
  }

  function closeOthers(tab: Tab, { trigger }: TabMeta): void {
    const wasActive = tab.id === getState().activeTabId
    if (!wasActive) focus(tab, { trigger: 'context_menu_close_others_on_inactive_tab' })
    track({ topic: 'other_tabs_closed', data: { ...fields(tab), tab_was_active_tab: wasActive, trigger } })
    setState(draft => {
      const kept = draft.tabs.filter(({ id }) => id === tab.id)
      draft.tabs = [...kept, ...draft.tabs.filter(({ id, type }) => id !== tab.id && type === 'draft')]
    })
  }

  function closeAll({ trigger }: TabMeta): void {
    const active = getActiveTab()
    const isDraft = active?.type === 'draft'
    if (!isDraft) tell(active, (handler, entity) => handler.onClose?.(entity, true, trigger))
    track({ topic: 'all_tabs_closed', data: { ...lastActive(active), trigger } })
    if (!isDraft) goHome(active, 'closed_all')
    setState(draft => {
      draft.tabs = draft.tabs.filter(({ type }) => type === 'draft')
      if (!isDraft) draft.activeTabId = null
    })
  }

  function focus(tab: Tab, meta?: TabMeta, route?: string): void {
    const known = find(tab.id)
    const active = getActiveTab()
    if (!known || known === active || entityOf(known) === undefined) return
    tell(active, (handler, entity) => handler.onBlur?.(entity))
    tell(known, (handler, entity) => handler.onFocus?.(entity, route ?? known.route))
    if (meta) track({ topic: 'tab_focused', data: { ...fields(known), ...lastActive(active), trigger: meta.trigger } })
    setState(draft => {
      if (known.type !== 'draft') draft.tabs = draft.tabs.filter(({ type }) => type !== 'draft')
      const focused = draft.tabs.find(({ id }) => id === known.id)
      if (!focused) return
      delete focused.hasUpdates
      if (route) focused.route = route
      draft.activeTabId = known.id
    })
  }

  /** Goes home, so that no tab is active. */
  function blur({ trigger }: TabMeta): void {
    const active = getActiveTab()
    tell(active, (handler, entity) => handler.onBlur?.(entity))
    goHome(active, trigger)
    setState(draft => {
      draft.tabs = draft.tabs.filter(({ type }) => type !== 'draft')
      draft.activeTabId = null
    })
  }

  function goHome(left: Tab | null, trigger: string): void {
    home.onBlur()
    track({ topic: 'tab_bar_blurred', data: { ...lastActive(left), trigger } })
  }

  /** Makes a tab show another entity. Returns whether it did. */
  function replace(tab: Tab, next: NewFields & { id?: string }, meta: TabMeta, { notifyUpdates = true } = {}): boolean {
    const known = find(tab.id)
    if (!known) return false
    const merged: Tab = { ...known, ...next }
    const entity = entityOf(merged)
    if (entity === undefined) return false
    const wasActive = known.id === getState().activeTabId
    tell(known, (handler, old) => handler.onReplaced?.(old, wasActive, entity, merged.entityType))
    handlers[merged.entityType]!.onReplace?.(entity, wasActive, merged.route, meta)
    const data = {
      tab_entity_type_before_replace: inStatistics(known.entityType),
      tab_entity_id_before_replace: known.entityId,
    }
    track({ topic: 'tab_replaced', data: { ...fields(merged), ...data, trigger: meta.trigger } })
    setState(draft => {
      draft.tabs = draft.tabs.map(other => (other.id === known.id ? merged : other))
      if (wasActive) draft.activeTabId = merged.id
      else if (notifyUpdates) merged.hasUpdates = true
    })
    return true
  }
  const replaceByEntity = (
    entityType: string,
    entityId: string,
    next: NewFields,
    meta: TabMeta,
    options?: { notifyUpdates?: boolean },
  ): boolean => {
    const tab = findByEntity(entityType, entityId)
    return !!tab && replace(tab, next, meta, options)
  }

  /** Marks a tab whose entity changed in the background. */
  function notifyEntityHasUpdates(entityType: string, entityId: string): void {
    const tab = findByEntity(entityType, entityId)
    if (!tab || tab.hasUpdates || tab.id === getState().activeTabId) return
    setState(draft => {
      draft.tabs.find(({ id }) => id === tab.id)!.hasUpdates = true
    })
  }

  /** Sets the tab's route. With null, its tab type chooses one. */
  function setRoute(route: string | null, tabId = getState().activeTabId): void {
    const tab = find(tabId)
    if (!tab) return
    if (route !== null && tab.id === getState().activeTabId && tab.route !== route) showRoute(route)
    setState(draft => {
      draft.tabs.find(({ id }) => id === tab.id)!.route = route
    })
  }

  /** Removes the tabs of deleted entities. */
  function syncEntityExistence(entityType: string): void {
    const isGone = (tab: Tab) => tab.entityType === entityType && entityOf(tab, true) === undefined
    if (!getState().tabs.some(isGone)) return
    const active = getActiveTab()
    const wasActive = active !== null && isGone(active)
    if (wasActive) goHome(active, 'entity_gone')
    setState(draft => {
      draft.tabs = draft.tabs.filter(tab => !isGone(tab))
      if (wasActive) draft.activeTabId = null
    })
  }

  /** Puts the visible tabs in this order. Hidden ones stay behind them. */
  function reorderTabs(tabs: readonly Tab[]): void {
    const shown = new Set(tabs.map(({ id }) => id))
    setState(draft => {
      draft.tabs = [...tabs, ...draft.tabs.filter(({ id }) => !shown.has(id))]
    })
  }

  function focusNeighbour(step: 1 | -1, meta: TabMeta): void {
    const tabs = sanitizeByEntityExistence(getState().tabs)
    const at = tabs.findIndex(tab => tab.id === getState().activeTabId)
    const next = tabs.at(at < 0 ? Math.min(step, 0) : (at + step) % tabs.length) // from home: the first or last tab
    if (next) focus(next, meta)
  }
  const focusNext = (meta: TabMeta): void => focusNeighbour(1, meta)
  const focusPrevious = (meta: TabMeta): void => focusNeighbour(-1, meta)

  return {
    open,
    close,
    closeEntity,
    closeAllOfEntityType,
    closeActive,
    closeInactive,
    closeOthers,
    closeAll,
    focus,
    blur,
    replace,
    replaceByEntity,
    notifyEntityHasUpdates,
    setRoute,
    sanitizeByEntityExistence,
    syncEntityExistence,
    reorderTabs,
    focusNext,
    focusPrevious,
    getActiveTab,
  }
}

/** Usage statistics call a profile a style. */
const inStatistics = (entityType: string) => entityType.replace('profile', 'style')

const fields = (tab: Tab | null) => ({
  tab_id: tab?.id,
  tab_type: tab?.type,
  tab_entity_type: tab && inStatistics(tab.entityType),
  tab_entity_id: tab?.entityId,
})
const lastActive = (tab: Tab | null) =>
  Object.fromEntries(Object.entries(fields(tab)).map(([key, value]) => [`last_active_${key}`, value]))
