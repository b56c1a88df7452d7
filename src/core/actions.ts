import { createAction } from '@reduxjs/toolkit'

/** What slices of several rooms answer. Everything else stands in the `state.ts` of its room. */

/** The whole store returns to its beginnings, save for what describes this machine. */
export const requestLogout = createAction('REQUEST_LOGOUT')
/** Decides anew between the sign-in and the user's first screen. */
export const requestSignInGate = createAction('requestSignInGate')
/** Loads the world of whoever has signed in, and opens the first screen. */
export const requestBootstrap = createAction('requestBootstrap')

/** The user's world is loaded, and the first screen is about to show. */
export const bootstrapCompleted = createAction('bootstrapCompleted')

/** The window is about to go: what waits for a quiet moment is noted now. `mayStay`: only if an update installs. */
export const windowLeaving = createAction('windowLeaving', (how: { mayStay?: boolean } = {}) => ({ payload: how }))

/** A project becomes the open one: its images replace the former ones. */
export const projectActivated = createAction<{ id: string; trigger?: string }>('projects/projectActivated')

/** No project is open. Its images stay, so that the way back takes no time, unless its tab went too. */
export const closeProject = createAction<{ id: string; isTabGone?: boolean }>('projects/closeProject')

/** The open project's images are there; `projectFilters` are those saved when it was last left. */
export const openProjectReady = createAction<{
  id: string
  activeFilters: readonly string[]
  projectFilters?: SavedFilters
}>('projects/openProjectReady')
export type SavedFilters = Record<string, { type: string; param: unknown[] }>

export const projectsDeleted = createAction<{ ids: readonly string[]; notify?: boolean }>('projects/projectsDeleted')

export const imagesDeleted = createAction<{ activeProjectId: string; assetIds: readonly string[] }>(
  'images/imagesDeleted',
)
