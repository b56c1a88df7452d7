import type { PayloadAction } from '@reduxjs/toolkit'
import { isProjectEntry, type OpenProject, type ProjectUiState } from '../model/openProjects.ts'
import type { ProjectError } from '../model/progress.ts'
import type { ProjectsState } from '../model/projectsState.ts'

/** Returns an action that changes no state: it only starts a workflow. */
export const starts = <Payload>() => ({
  reducer: (_: ProjectsState, _action: PayloadAction<Payload>) => {},
  prepare: (payload: Payload) => ({ payload }),
})

export function startRequest(state: ProjectsState) {
  state.isFetching = true
}

export function failRequest(state: ProjectsState, { payload }: PayloadAction<{ error: ProjectError }>) {
  state.isFetching = false
  state.error = payload.error
}

export function ui(state: ProjectsState, projectId: string): ProjectUiState {
  return (state.projectsUI[projectId] ??= {})
}

/** Returns the entry of an open project. Creates it if there is none, or if the tab still shows a copy from a card. */
export function openedProject(state: ProjectsState, projectId: string): OpenProject {
  const entry = state.openProjects[projectId]
  if (isProjectEntry(entry)) return entry
  return (state.openProjects[projectId] = { projectId, activeImageId: null, activeFilterTypes: [] })
}
