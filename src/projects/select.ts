/*
 * Reads projects, copies and viewer state from the store, and derives the lists for the projects
 * home. Three ideas of the current project live side by side and can differ: the one in the
 * viewer, the one of the active tab, and the one whose images are loaded. Copies are first merged
 * by project, then reduced to the unfinished ones, and these join the project list to fill the
 * home tabs. Derived lists use `createSelector`, so they keep their reference while their inputs
 * stay the same.
 */
import { createSelector } from '@reduxjs/toolkit'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { hasFirstPassResult } from '../images/select.ts'
import { isLongUnused, projectsForTab, shootTypeCategories } from './model/home.ts'
import { isUnfinished, mergeIngestions, statusOfAll } from './model/ingestions.ts'
import { isProjectEntry, type ProjectUiState } from './model/openProjects.ts'
import {
  areScenesReady,
  isMetadataRead,
  isProjectArchived,
  isProjectProcessed,
  isSceneRankingReady,
  type Project,
  ProjectStatus,
  unavailableFrom,
} from './model/project.ts'
import { selectActiveTab } from './tabs.ts'

type State = Pick<RootState, 'projects'>
type WithTabs = Pick<RootState, 'projects' | 'tabBar'>

export const selectProjectsMap = (state: State) => state.projects.projects
/**
 * A missing id and an id without a project both give undefined, so callers can pass on an id that
 * may not be set yet.
 */
export const selectProjectById = (state: State, id: string | null | undefined): Project | undefined =>
  id ? state.projects.projects[id] : undefined
export const selectProjectPath = (state: State, id: string) => selectProjectById(state, id)?.path ?? ''
export const selectProjectShootType = (state: State, id: string) => selectProjectById(state, id)?.shootType
export const selectProjectUi = (state: State, id: string | null | undefined): ProjectUiState | undefined =>
  id ? state.projects.projectsUI[id] : undefined
export const selectCapabilitiesAtScanTime = (state: State, id: string | null | undefined) =>
  selectProjectUi(state, id)?.capabilitiesAvailableAtScanTime
/**
 * The status is a set of bit flags. An unknown project counts as 0, with no flag set, and so gives
 * false.
 */
export const selectArePeopleReady = (state: State, id: string | null | undefined) =>
  ((selectProjectById(state, id)?.status ?? 0) & ProjectStatus.People) !== 0

export const selectIsFocusScoreFilterMenuOpen = (state: State) => state.projects.isFocusScoreFilterMenuOpen
export const selectIsFirstPassPlusFilterMenuOpen = (state: State) => state.projects.isFirstPassPlusFilterMenuOpen
export const selectIsPersonFilterMenuOpen = (state: State) => state.projects.isPersonFilterMenuOpen
export const selectSavedProjectState = (state: State) => state.projects.savedState
export const selectProjectCreationFlowProjectId = (state: State) => state.projects.projectCreationFlowProjectId
export const selectPostCreateProjectAction = (state: State) => state.projects.postCreateProjectAction
export const selectBackupsInProgress = (state: State) => state.projects.backupsInProgress
export const selectIngestStartingSince = (state: State) => state.projects.ingestStartingSince

const byCreation = (a: Project, b: Project) => Date.parse(b.createdAt) - Date.parse(a.createdAt)
/**
 * `Object.values` builds a new array at each call. Memoizing it here keeps the selectors built on
 * it from recomputing while the map of projects is unchanged.
 */
const selectProjectList = createSelector([selectProjectsMap], projects => Object.values(projects))
export const selectProjectCount = (state: State) => selectProjectList(state).length
/**
 * Newest first. `toSorted` makes a copy, which matters because the memoized input array is shared
 * with other selectors.
 */
export const selectProjectsByCreatedAt = createSelector([selectProjectList], projects => projects.toSorted(byCreation))
export const selectDiscoveredAvailableProjects = createSelector([selectProjectsByCreatedAt], projects =>
  projects.filter(
    project => project.status & ProjectStatus.Discovered && !isProjectArchived(project) && project.available,
  ),
)

// ------------------------------------------------------------------------------------ the project in the viewer

/** Returns the project whose images are in the viewer. It can lag behind the active tab for a moment. */
export const selectActiveProjectId = (state: State) => state.projects.activeProjectId
export const selectActiveFilterTypes = (state: State): readonly string[] => {
  const entry = state.projects.openProjects[selectActiveProjectId(state) ?? '']
  return isProjectEntry(entry) ? (entry.activeFilterTypes ?? NONE) : NONE
}
/**
 * One shared array, so that repeated calls without filters return the same reference. A fresh `[]`
 * each time would look like a change to subscribers that compare references.
 */
const NONE: readonly string[] = []

// ------------------------------------------------------------------------------------ the project of the active tab

export const selectActiveProject = (state: WithTabs): Project | null => {
  const tab = selectActiveTab(state)
  // Gives null for a tab of another type as well as for a project that is no longer in the store.
  return (tab?.entityType === 'project' && selectProjectById(state, tab.entityId)) || null
}
/**
 * Turns a reader of a project into a selector for the active tab, undefined without a project.
 * Nothing is memoized: `read` runs at each call, so it should return a stored or primitive value
 * rather than build a new object.
 */
const ofActiveProject =
  <Value>(read: (project: Project) => Value) =>
  (state: WithTabs): Value | undefined => {
    const project = selectActiveProject(state)
    return project ? read(project) : undefined
  }
/**
 * Without an active project the answer is false, so a false result doesn't prove that a project
 * exists and fails the test.
 */
const isActiveProject = (test: (project: Project) => boolean) => (state: WithTabs) =>
  ofActiveProject(test)(state) ?? false

export const selectIsActiveProjectComplete = isActiveProject(isProjectProcessed)
export const selectIsActiveProjectMetadataRead = isActiveProject(isMetadataRead)
export const selectIsActiveProjectAssessed = isActiveProject(
  project => (project.status & ProjectStatus.Assessments) !== 0,
)
export const selectAreScenesReady = isActiveProject(areScenesReady)
export const selectIsSceneRankingReady = isActiveProject(isSceneRankingReady)
/**
 * Stays false until the capabilities of the scan are recorded, so a missing `Duplicates` flag
 * alone doesn't count as pending.
 */
export const selectAreDuplicatesPending = (state: WithTabs) => {
  const project = selectActiveProject(state)
  return (
    !!project && !!selectCapabilitiesAtScanTime(state, project.id) && (project.status & ProjectStatus.Duplicates) === 0
  )
}
export const selectActiveProjectPath = ofActiveProject(project => project.path)
/**
 * Splits at backslashes only if the path has one and doesn't start with a slash: `C:\Shoots\May`
 * gives `C:`, `Shoots`, `May`. In a path such as `/shoots/a\b` the backslash belongs to a name, so
 * the last segment is `a\b`. Without a project the result is an empty list.
 */
export const selectActiveProjectPathSegments = createSelector(
  [selectActiveProjectPath],
  path => path?.split(path.includes('\\') && !path.startsWith('/') ? '\\' : '/') ?? [],
)
export const selectActiveProjectAvailable = ofActiveProject(project => project.available)
/** Whether a page replaces the photographs and says that they are unavailable. */
export const selectIsActiveProjectLost = isActiveProject(project => Date.now() >= unavailableFrom(project))
export const selectIsActiveProjectMlUpload = isActiveProject(project => project.provenance?.source === 'ml_upload')

// ----------------------------------------------------------------------------- copies from cards and the projects home

const selectIngestionList = createSelector([(state: State) => state.projects.incompleteIngestions], ingestions =>
  Object.values(ingestions),
)
const selectMergedIngestions = createSelector([selectIngestionList, selectProjectsMap], mergeIngestions)
/** An interrupted copy is shown until it is complete, whatever else has been copied into the same shoot since. */
const selectMergedUnfinished = createSelector([selectMergedIngestions, selectIngestionList], (merged, ingestions) => {
  // Works out the status from all copies into the project, finished ones included. In
  // select.test.ts, broken_off has one interrupted and one complete copy and so stays on the home.
  const statusOf = (id: string) => statusOfAll(ingestions.filter(({ projectId }) => projectId === id))
  const all = [...merged].map(([id, ingestion]) => [id, { ...ingestion, status: statusOf(id) }] as const)
  // The map is keyed by project id. A project whose copies are all finished has no entry.
  return new Map(all.filter(([, ingestion]) => isUnfinished(ingestion)))
})

/**
 * The second input selector only passes the id through, so that it becomes part of what the
 * memoized result depends on. Unlike the merged selectors, this returns the separate copies.
 */
export const selectIncompleteIngestionsOfProject = createSelector(
  [selectIngestionList, (_: State, id: string) => id],
  (ingestions, id) => ingestions.filter(ingestion => ingestion.projectId === id && isUnfinished(ingestion)),
)
export const selectIngestionsOfProject = createSelector(
  [selectIngestionList, (_: State, id: string) => id],
  (ingestions, id) => ingestions.filter(({ projectId }) => projectId === id),
)
export const selectIngestStatusOfProject = (state: State, id: string) =>
  statusOfAll(selectIngestionsOfProject(state, id))
/** Returns the projects into which everything has been copied, but which have not been opened yet. */
export const selectCopiedProjectIds = createSelector([selectIngestionList], ingestions =>
  [...Map.groupBy(ingestions, ({ projectId }) => projectId)]
    .filter(([, its]) => statusOfAll(its) === 'Complete')
    .map(([id]) => id),
)
/**
 * Undefined when nothing is left to copy, even if finished copies are still listed.
 */
export const selectUnfinishedIngestionOfProject = (state: State, id: string) => selectMergedUnfinished(state).get(id)
/** Returns the progress of all copies into the project, finished ones included. */
export const selectIngestionProgressOfProject = (state: State, id: string) => selectMergedIngestions(state).get(id)

/**
 * The three inputs reach `projectsForTab` in this order, so they must match its parameters.
 */
export const selectProjectsForTab = createSelector(
  [selectProjectList, selectMergedUnfinished, (_: State, tab: string) => tab],
  projectsForTab,
)
export const selectAllProjects = (state: State) => selectProjectsForTab(state, 'all')
export const selectArchivedProjects = (state: State) => selectProjectsForTab(state, 'archived')
/**
 * Built from the tab "all" and not from the full list, so a project that this tab leaves out adds
 * no category.
 */
export const selectShootTypeCategoryTabs = createSelector([selectAllProjects], shootTypeCategories)
/**
 * The clock is read when the list of projects has changed and the ids are worked out again.
 */
export const selectAutoArchiveCandidateIds = createSelector([selectAllProjects], projects =>
  projects.filter(project => isLongUnused(project, Date.now())).map(project => project.id),
)

/** Returns the project whose images are loaded. */
export const selectImagesProject = (state: RootState) =>
  state.images.projectId === null ? undefined : state.projects.projects[state.images.projectId]

/**
 * Takes a boolean rather than the project, so that project updates which don't finish the
 * processing ask for the same function again. Once processing is complete, no image counts as
 * waiting, even one without a result.
 */
const awaitingFirstPass = memoize((isComplete: boolean) => (image: Asset) => !isComplete && !hasFirstPassResult(image))
/** Returns a function that tells whether an image still waits for its verdict. */
export function selectIsAwaitingFirstPass(state: RootState): (image: Asset) => boolean {
  const project = selectImagesProject(state)
  // If no project is found for the loaded images, it counts as not complete, and images without a
  // result are still waiting.
  return awaitingFirstPass(!!project && isProjectProcessed(project))
}
