/*
 * Holds the reducers that record how each shoot's tab was left and what was viewed or chosen in
 * it. Two records share the work, both keyed by project id: `openProjects` for the tabs and
 * `projectsUI` for what was seen and chosen. `openedProject` and `ui` create a missing entry, so
 * reducers that call them need no earlier action. The reducers assign to the state in place and
 * therefore need the draft that Redux Toolkit passes in. Actions made with `starts` change nothing
 * here.
 */
import type { PayloadAction, SliceCaseReducers } from '@reduxjs/toolkit'
import { putId } from '../../core/idMap.ts'
import type { ProjectView } from '../../core/routes.ts'
import { insertAtIndex, isProjectEntry } from '../model/openProjects.ts'
import type { ProjectsState, ProjectViewState } from '../model/projectsState.ts'
import { openedProject, starts, ui } from './shared.ts'

/** What the photographer has opened, seen and chosen in each shoot. */
export const choiceChanges = {
  /** Sent only by the tab of a shoot. Everything else opens a shoot with `tabManager`. */
  openProject: starts<{ projectId: string; trigger?: string; individualFileSelected?: boolean }>(),
  openIngestion(state, { payload }: PayloadAction<{ projectId: string; openAtIndex?: number | null }>) {
    const { projectId, openAtIndex } = payload
    state.activeProjectId = null
    const left = state.openProjects[projectId] // a shoot that gets more photographs keeps its state
    const entry = isProjectEntry(left) ? left : { ingestId: projectId }
    // The entry is filed under its project id or ingest id, so a shoot cannot get two tabs. With
    // tabs a, b, c, opening c at index 0 gives c, a, b, while index 3 is beyond the end and leaves
    // c in its place.
    state.openProjects = insertAtIndex(state.openProjects, entry, openAtIndex)
  },
  saveOpenProjectState(
    state,
    { payload: { projectId, payload } }: PayloadAction<{ projectId: string; payload: ProjectViewState }>,
  ) {
    // Spreading the payload last lets its fields win, while fields it leaves out keep their stored
    // values.
    state.openProjects[projectId] = { ...openedProject(state, projectId), ...payload }
    // Closing the filters later does not reset this flag.
    if (payload.filtersOpen) ui(state, projectId).filtersHaveBeenOpened = true
  },
  setProjectView(state, { payload }: PayloadAction<{ projectId: string; view: ProjectView }>) {
    openedProject(state, payload.projectId).lastView = payload.view
    if (payload.view === 'scenes') ui(state, payload.projectId).hasVisitedScenesView = true
  },
  rescanProject: starts<{ id: string }>(),
  changeProjectSource: starts<{ id: string }>(),
  openProjectFolder: starts<{ id: string }>(),
  saveStateForUpdate(state, { payload }: PayloadAction<{ savedState: ProjectsState['savedState'] }>) {
    state.savedState = payload.savedState
  },
  clearSavedProjectState(state) {
    state.savedState = null
  },

  addActiveFilterType(state, { payload }: PayloadAction<{ projectId: string; filter: string }>) {
    const entry = openedProject(state, payload.projectId)
    if (!entry.activeFilterTypes.includes(payload.filter)) entry.activeFilterTypes.push(payload.filter)
  },
  removeActiveFilterType(state, { payload }: PayloadAction<{ projectId: string; filter: string }>) {
    // Reads the entry directly, so that removing a filter from a shoot that is not open does not
    // create an entry.
    const entry = state.openProjects[payload.projectId]
    if (isProjectEntry(entry))
      entry.activeFilterTypes = (entry.activeFilterTypes ?? []).filter(type => type !== payload.filter)
  },
  setFocusScoreFilterMenuOpen(state, { payload }: PayloadAction<{ isOpen: boolean }>) {
    state.isFocusScoreFilterMenuOpen = payload.isOpen
  },
  setFirstPassPlusFilterMenuOpen(state, { payload }: PayloadAction<{ isOpen: boolean }>) {
    state.isFirstPassPlusFilterMenuOpen = payload.isOpen
  },
  setPersonFilterMenuOpen(state, { payload }: PayloadAction<{ isOpen: boolean }>) {
    state.isPersonFilterMenuOpen = payload.isOpen
  },
  resetAllImagesViewed(state) {
    // Zeroes only the counts; the ids in `imageIdsViewed` stay.
    for (const seen of Object.values(state.projectsUI)) seen.numberOfImagesViewed = 0
  },
  /** Notes the images in the order in which they were viewed. An image can occur more than once. */
  imagesViewed(state, { payload }: PayloadAction<{ projectId: string; imageIds: readonly string[] }>) {
    const seen = ui(state, payload.projectId)
    // Repeats count: viewing a, b, a raises a count of 4 to 7.
    seen.numberOfImagesViewed = (seen.numberOfImagesViewed ?? 0) + payload.imageIds.length
    seen.imageIdsViewed ??= {}
    for (const id of payload.imageIds) putId(seen.imageIdsViewed, id, true)
  },
  stackAllDuplicates(state, { payload }: PayloadAction<{ projectId: string }>) {
    // Emptying the list also closes groups that were expanded one by one; `unstackAllDuplicates`
    // leaves the list as it is.
    Object.assign(ui(state, payload.projectId), { duplicateStackMode: 'stack', expandedDuplicateGroupIds: [] })
  },
  unstackAllDuplicates(state, { payload }: PayloadAction<{ projectId: string }>) {
    ui(state, payload.projectId).duplicateStackMode = 'dont-stack'
  },
  expandDuplicateGroup(state, { payload }: PayloadAction<{ projectId: string; groupId: string }>) {
    const seen = ui(state, payload.projectId)
    const expanded = (seen.expandedDuplicateGroupIds ??= [])
    if (!expanded.includes(payload.groupId)) expanded.push(payload.groupId)
  },
  collapseDuplicateGroup(state, { payload }: PayloadAction<{ projectId: string; groupId: string }>) {
    const expanded = state.projectsUI[payload.projectId]?.expandedDuplicateGroupIds
    const at = expanded?.indexOf(payload.groupId) ?? -1
    // Without this check, an index of -1 for an unknown group would make `splice` remove the last
    // expanded group.
    if (at >= 0) expanded!.splice(at, 1)
  },
  setKeySubjectHighlightVisible(state, { payload }: PayloadAction<{ projectId: string; visible: boolean }>) {
    ui(state, payload.projectId).keySubjectHighlightVisible = payload.visible
  },
  setShootHighlightsMode(state, { payload }: PayloadAction<{ projectId: string; enabled: boolean }>) {
    ui(state, payload.projectId).shootHighlightsMode = payload.enabled
  },
} satisfies SliceCaseReducers<ProjectsState>
