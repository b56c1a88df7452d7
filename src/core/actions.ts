import { createAction } from '@reduxjs/toolkit'

/** Actions that slices of several rooms handle. All others stand in the `state.ts` of their room. */

/** Resets the whole store, except for what describes this machine. */
export const requestLogout = createAction('REQUEST_LOGOUT')
/** Decides again whether to show the sign-in or the user's first screen. */
export const requestSignInGate = createAction('requestSignInGate')
/** Loads the data of the user who has signed in, and opens the first screen. */
export const requestBootstrap = createAction('requestBootstrap')

/** The user's data is loaded, and the first screen is about to show. */
export const bootstrapCompleted = createAction('bootstrapCompleted')

/**
 * The window is about to close: save now whatever waits for a quiet moment. With `mayStay`, it closes only if an update
 * installs.
 */
export const windowLeaving = createAction('windowLeaving', (how: { mayStay?: boolean } = {}) => ({ payload: how }))

/** Makes a project the open one: its images replace the former ones. */
export const projectActivated = createAction<{ id: string; trigger?: string }>('projects/projectActivated')

/** Leaves a project. Its images stay, so that returning takes no time, unless its tab was closed too. */
export const closeProject = createAction<{ id: string; isTabGone?: boolean }>('projects/closeProject')

/** The open project's images are loaded; `projectFilters` are those saved when it was last left. */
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
