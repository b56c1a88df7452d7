/*
 * Defines how the tabs for styles, drafts, the automatic builder and plain pages react when they
 * are opened, focused, replaced or closed. `styleTabsWorkflow` hands these handlers to the tab
 * manager, and they answer mostly by pushing a route to `appHistory`. The draft's handler sets a
 * flag in `draftProfileOpened`, which the handlers of a style's tab clear again when it loses
 * focus or closes.
 */
import { appHistory } from '../core/appHistory.ts'
import { routes } from '../core/routes.ts'
import { appStore } from '../core/store.ts'
import type { TabEntityHandler } from '../projects/model/tabManager.ts'
import { provideTabTypes, tabManager } from '../projects/tabManager.ts'
import { type Profile, selectProfileById, styleQueries } from '../styles/profiles.ts'
import { draftProfileOpened } from './draftProfile.ts'
import { trackTraining } from './events.ts'
import { styleTabRoute } from './model/styleTabRoute.ts'

/** The tab for a preset that does not exist yet. There is only one such tab. */
export const DRAFT_PROFILE_TAB = {
  type: 'draft',
  entityType: 'draft-profile',
  entityId: 'new-profile-tab',
} as const

/**
 * How long the list of presets waits before it is fetched again after a draft has been replaced.
 */
const LIST_FOLLOWS_MS = 2000
const { getProfiles, deleteProfiles } = styleQueries.endpoints

/** Defines what the tabs of presets do. */
const styleTabTypes = {
  profile: {
    getEntityById: id => selectProfileById(appStore.getState(), id),
    onOpen(style, activate, route) {
      // A tab opened in the background must not change the page, but its opening is still counted.
      if (activate) show(style, route)
      trackTraining('style_opened', { style_id: style.id })
    },
    onFocus: show,
    onReplace(style, wasActive) {
      // Replacing a background tab leaves the page alone. There is no earlier route to return to,
      // hence null.
      if (wasActive) show(style, null)
    },
    onBlur: forgetDraftOptions,
    onClose({ id, status }) {
      forgetDraftOptions()
      if (status === 'incomplete') void appStore.dispatch(deleteProfiles.initiate([id])) // no training was started
      trackTraining('style_closed', { style_id: id })
    },
  } satisfies TabEntityHandler<Profile>,

  'draft-profile': {
    getEntityById: id => id,
    onOpen(_id, _activate, _route, { skipInsufficientImagesCheck }) {
      // Set before the route is pushed, so the page that follows already finds it. It is only ever
      // switched on here, and `forgetDraftOptions` switches it off.
      if (skipInsufficientImagesCheck) draftProfileOpened.skipInsufficientImagesCheck = true
      appHistory.push(routes.newProfileName)
    },
    // `forceRefetch` goes past the cached list, and `subscribe: false` keeps this one fetch from
    // holding the cache entry alive.
    onReplaced: () =>
      void setTimeout(
        () => appStore.dispatch(getProfiles.initiate(undefined, { forceRefetch: true, subscribe: false })),
        LIST_FOLLOWS_MS,
      ),
  } satisfies TabEntityHandler<string>,

  automaticProfileBuilder: {
    getEntityById: id => id,
    onOpen: (_id, activate) => activate && appHistory.push(routes.newAutomaticProfileBuilder),
    onFocus: () => appHistory.push(routes.newAutomaticProfileBuilder),
  } satisfies TabEntityHandler<string>,

  page: {
    getEntityById: id => id,
    // Pages have no default route, so without one nothing is pushed.
    onOpen: (_id, activate, route) => activate && route && appHistory.push(route),
    onFocus: (_id, route) => route && appHistory.push(route),
  } satisfies TabEntityHandler<string>,
}

export const styleTabsWorkflow = (): unknown => provideTabTypes(styleTabTypes)

/**
 * `skipInsufficientImagesCheck` travels in `meta`, from which the draft's `onOpen` reads it.
 */
export function openNewStyle(meta: { trigger: string; skipInsufficientImagesCheck?: boolean }): void {
  tabManager.open({ ...DRAFT_PROFILE_TAB, route: routes.newProfileName }, meta)
}

function show(style: Profile, left: string | null): void {
  appHistory.push(styleTabRoute(style, left))
}
function forgetDraftOptions(): void {
  draftProfileOpened.skipInsufficientImagesCheck = false
}
