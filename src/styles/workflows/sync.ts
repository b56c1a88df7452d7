import { type Action, isAnyOf, type PayloadAction } from '@reduxjs/toolkit'
import { nilStyleId, type StyleRef } from '../../../platform/engine/contract.ts'
import type { RequestResult } from '../../clients/engine/result.ts'
import { toStyleRef } from '../../clients/engine/toStyleRef.ts'
import { requestLogout } from '../../core/actions.ts'
import { getById, idsOf } from '../../core/idMap.ts'
import { listen } from '../../core/listeners.ts'
import { truncatedIdList } from '../../core/lists.ts'
import { log } from '../../core/log.ts'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import type { ProjectStyles } from '../select.ts'
import { noPresetId, preEditActions } from '../state.ts'

const GATHER_MS = 1000
const RETRY_MS = 5000
const ATTEMPTS = 13
const PORTION = 1000

const projectOf = (action: Action) => (action as PayloadAction<{ projectId: string }>).payload.projectId
const describe = (error: unknown) => (typeof error === 'string' ? error : JSON.stringify(error))

// ------------------------------------------------------------------------------------------------ styles of a project

/**
 * The engine keeps the styles of a project ready. While the list of styles is not loaded there is nothing to send, so
 * this tries again for a minute.
 */
export function projectStylesSyncListener(
  stylesOf: (state: RootState, projectId: string) => ProjectStyles | undefined,
  updateProjectStyles: (projectId: string, styles: ProjectStyles) => Promise<RequestResult<unknown>>,
): void {
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  const { addToApplied, removeFromApplied, reorderApplied, seedAppliedPresets, applyPresetToAll, projectOpened } =
    preEditActions

  listen({
    matcher: isAnyOf(
      addToApplied,
      removeFromApplied,
      reorderApplied,
      seedAppliedPresets,
      applyPresetToAll,
      projectOpened,
    ),
    effect: (action, { getState }) => schedule(projectOf(action), getState, 1),
  })
  // Signing out deletes these styles here, so waiting changes are sent as they were before.
  listen({
    actionCreator: requestLogout,
    effect(_, { getOriginalState }) {
      const before = getOriginalState()
      for (const [projectId, timer] of timers) {
        clearTimeout(timer)
        const styles = stylesOf(before, projectId)
        if (styles) void send(projectId, styles)
      }
      timers.clear()
    },
  })

  function schedule(projectId: string, getState: () => RootState, attempt: number): void {
    clearTimeout(timers.get(projectId))
    const run = () => {
      timers.delete(projectId)
      const styles = stylesOf(getState(), projectId)
      if (styles) void send(projectId, styles)
      else if (attempt < ATTEMPTS) schedule(projectId, getState, attempt + 1)
    }
    timers.set(projectId, setTimeout(run, attempt === 1 ? GATHER_MS : RETRY_MS))
  }

  async function send(projectId: string, styles: ProjectStyles): Promise<void> {
    const { error } = await updateProjectStyles(projectId, styles)
    if (error) log.error('[PreEditSync] Failed to PATCH project styles', { projectId, error: describe(error) })
  }
}

// ------------------------------------------------------------------------------------------------ styles of images

export interface AssetStyle {
  assetId: string
  style: StyleRef | null
}

/** Sends the images' own styles to the engine: one request for a burst of changes, repeated until it succeeds. */
export function perAssetStyleSyncListener(
  modelIdOf: (state: RootState, styleId: string) => string | undefined,
  send: (styles: AssetStyle[]) => Promise<RequestResult<{ skipped: string[] }>>,
): void {
  /**
   * The latest choices, keyed by project and image id. They are kept here because signing out could delete them before
   * they are sent.
   */
  const pending = new Map<string, Map<string, string | undefined>>()
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  const flushes = new Map<string, Promise<void>>()
  const { setActivePreset, cycleActivePreset, toggleNoPreset, applyPresetToAll } = preEditActions

  listen({
    matcher: isAnyOf(setActivePreset, cycleActivePreset, toggleNoPreset, applyPresetToAll),
    effect(action, { getState, getOriginalState }) {
      if (!selectIsFlagEnabled(getState(), 'prototypePreEditPanel')) return
      const projectId = projectOf(action)
      const waiting = pending.get(projectId) ?? new Map()
      pending.set(projectId, waiting)
      const own = getState().preEdit.assetStylesByProject[projectId] ?? {}
      for (const id of changedImages(action, getOriginalState())) waiting.set(id, getById(own, id))
      schedule(projectId, getState, GATHER_MS)
    },
  })

  function schedule(projectId: string, getState: () => RootState, delay: number): void {
    clearTimeout(timers.get(projectId))
    const run = () => {
      timers.delete(projectId)
      const former = flushes.get(projectId) ?? Promise.resolve()
      const next = former.then(() => flush(projectId, getState))
      flushes.set(
        projectId,
        next.catch(error => log.error('[PerAssetPresetSync] Flush threw', { projectId, error: String(error) })),
      )
    }
    timers.set(projectId, setTimeout(run, delay))
  }

  /** Sends in portions, so that ratings reach the engine in between. */
  async function flush(projectId: string, getState: () => RootState): Promise<void> {
    while (pending.get(projectId)?.size) if (!(await sendPortion(projectId, getState))) return
  }

  async function sendPortion(projectId: string, getState: () => RootState): Promise<boolean> {
    const waiting = pending.get(projectId)!
    const portion = [...waiting.entries().take(PORTION)]
    for (const [id] of portion) waiting.delete(id)
    const state = getState()
    const { data, error } = await send(portion.map(([assetId, style]) => ({ assetId, style: styleRef(state, style) })))
    const details = (assetIds: readonly string[]) => ({ projectId, assetIds: truncatedIdList(assetIds) })
    if (data?.skipped.length) log.error('[PerAssetPresetSync] Quorrin skipped unknown asset ids', details(data.skipped))
    if (!error) return true
    for (const [id, style] of portion) if (!waiting.has(id)) waiting.set(id, style)
    if (!timers.has(projectId)) schedule(projectId, getState, RETRY_MS)
    log.error('[PerAssetPresetSync] Failed to set asset styles, will retry', {
      ...details(portion.map(([id]) => id)),
      error: describe(error),
    })
    return false
  }

  function styleRef(state: RootState, styleId: string | undefined): StyleRef | null {
    if (!styleId) return null
    if (styleId === noPresetId) return { style_id: nilStyleId }
    return toStyleRef({ styleId, modelId: modelIdOf(state, styleId) })
  }
}

function changedImages(action: Action, before: RootState): readonly string[] {
  if (preEditActions.applyPresetToAll.match(action)) {
    const own = new Set(idsOf(before.preEdit.assetStylesByProject[action.payload.projectId] ?? {}))
    return action.payload.imageIds.filter(id => own.has(id))
  }
  const { assetId, selectedAssetIds = [] } = (action as PayloadAction<{ assetId: string; selectedAssetIds?: string[] }>)
    .payload
  return selectedAssetIds.length > 1 ? selectedAssetIds : [assetId]
}
