/*
 * Runs actions through the projects reducer without a store and checks which data wins when
 * events, lists and rescans arrive in different orders. Further tests cover copies, reopened
 * projects, deletion, duplicate groups and the order of tabs. `after` folds the actions from the
 * initial state, and small factories fill in project `p`, so a case names only the fields it is
 * about.
 */
import { expect, test } from 'vitest'
import { imagesDeleted, openProjectReady, projectsDeleted } from '../core/actions.ts'
import { idsOf } from '../core/idMap.ts'
import { insertAtIndex, type OpenProjects } from './model/openProjects.ts'
import { type Project, ProjectStatus } from './model/project.ts'
import { projectsInitialState } from './model/projectsState.ts'
import {
  collapseDuplicateGroup,
  expandDuplicateGroup,
  imagesViewed,
  ingestionStatusUpdated,
  openIngestion,
  projectScanStarted,
  projects,
  projectsFetched,
  projectUpdatedFromEngine,
  saveOpenProjectState,
} from './state.ts'

type Action = Parameters<typeof projects.reducer>[1]
/**
 * Starts from the same initial state each time. Immer leaves that object unchanged, so the cases
 * do not affect each other.
 */
const after = (...actions: Action[]) => actions.reduce(projects.reducer, projectsInitialState)
const project = (rest: Partial<Project>) => ({ id: 'p', status: 499, assetCount: 10, ...rest }) as Project
const list = (rest: Partial<Project>) => projectsFetched({ projects: [project(rest)] })
const event = (rest: Partial<Project>, errors?: string[]) =>
  projectUpdatedFromEngine({ project: project(rest), errors })
/**
 * `ago` moves the start of the scan into the past, in milliseconds: 0 means it has just begun,
 * 60_000 that it began a minute ago.
 */
const rescanned = (ago: number) =>
  projectScanStarted({ projectId: 'p', available: [], scanStartedAt: Date.now() - ago, isRescan: true })
const rescan = rescanned(0)

const counts = (done?: number, of?: number): Partial<Project> => ({ assessmentsProcessed: done, assessmentsTotal: of })
// A row gives the actions and the fields expected of `p` afterwards. An event with 40 of 90 after
// one with 55 of 100 is dropped as a whole, so the total stays 100 too. A list does not replace
// the counts of events, even with the higher 70, but after a rescan its lower 3 is accepted.
test.each([
  ['an event that arrives too late', [event(counts(55, 100)), event(counts(40, 90))], counts(55, 100)],
  ['a newer event', [event(counts(55, 100)), event(counts(60, 120))], counts(60, 120)],
  ['a list beside events', [event(counts(55, 100)), list(counts(70, 100))], counts(55, 100)],
  ['a list read after a rescan began', [event(counts(55, 100)), rescan, list(counts(3, 100))], counts(3, 100)],
  [
    'a list read before the engine noticed the rescan',
    [list({ status: 499 }), rescan, list({ status: 499 })],
    { status: ProjectStatus.None },
  ],
  [
    'an unarchiving that the engine may still refuse',
    [list({ status: 507 }), rescan],
    { status: ProjectStatus.Archived },
  ],
  ['a rescan whose event was missed', [list({}), rescanned(60_000), list({ status: 1 })], { status: 1 }],
] as [string, Action[], Partial<Project>][])('progress after %s', (_, actions, expected) => {
  expect(after(...actions).projects.p).toMatchObject(expected)
})

test('a project without photographs has an error until the next event', () => {
  expect(after(event({}, ['Failed discovery'])).error).toMatchObject({ name: 'UNSUPPORTED_FILETYPES' })
  // The second event has no errors, which is enough to clear the earlier one.
  expect(after(event({}, ['Failed discovery']), event({})).error).toBeNull()
})

test('the counts of a copy only grow, but its status can change', () => {
  const update = (status: string, assetsProcessed: number, totalAssetCount: number) =>
    ingestionStatusUpdated({ id: 'i', projectId: 'p', status, assetsProcessed, totalAssetCount })
  // The second update has lower counts, 8 of 40, but a new status. Only the status is taken over,
  // so the higher counts 10 and 50 remain.
  const state = after(update('Copying', 10, 50), update('Interrupted', 8, 40))
  expect(state.incompleteIngestions.i).toMatchObject({
    status: 'Interrupted',
    assetsProcessed: 10,
    totalAssetCount: 50,
  })
})

test('an opened project keeps its state, but one that was being filled starts fresh', () => {
  const ready = openProjectReady({ id: 'p', activeFilters: ['SHOW_BY_RATING'] })
  const left = saveOpenProjectState({ projectId: 'p', payload: { activeImageId: 'i7', filtersOpen: false } })
  expect(after(ready, left, ready).openProjects.p).toMatchObject({ activeImageId: 'i7', filtersOpen: false })
  // `openIngestion` leaves an entry that is not a project entry, so the ready action replaces it.
  // `toEqual` also proves that no field with a value is left over from it, which `toMatchObject`
  // would not.
  expect(after(openIngestion({ projectId: 'p' }), ready).openProjects.p).toEqual({
    projectId: 'p',
    activeImageId: null,
    activeFilterTypes: ['SHOW_BY_RATING'],
    filtersOpen: true,
    savedFilters: {},
  })
})

test('deleted images are neither counted nor viewed any more, and a deleted project leaves nothing behind', () => {
  const seen = imagesViewed({ projectId: 'p', imageIds: ['i1', 'i2'] })
  const copying = ingestionStatusUpdated({ id: 'copies', projectId: 'p', status: 'Interrupted' })
  // `i1` is given twice but may be subtracted only once, so 10 images become 9.
  const state = after(list({}), seen, copying, imagesDeleted({ activeProjectId: 'p', assetIds: ['i1', 'i1'] }))
  expect(state.projects.p!.assetCount).toBe(9)
  expect(idsOf(state.projectsUI.p!.imageIdsViewed!)).toEqual(['i2'])
  // The ingestion has its own id, `copies`, and refers to `p` only through `projectId`, so
  // deleting by key alone would leave it behind.
  const left = projects.reducer(state, projectsDeleted({ ids: ['p'] }))
  expect([left.projects, left.projectsUI, left.openProjects, left.incompleteIngestions]).toEqual([{}, {}, {}, {}])
})

test('collapsing a group that is not expanded changes nothing', () => {
  const state = after(expandDuplicateGroup({ projectId: 'p', groupId: 'g' }))
  // `toBe` compares identity: the reducer has to return the very same state object, not an equal
  // copy.
  expect(projects.reducer(state, collapseDuplicateGroup({ projectId: 'p', groupId: 'other' }))).toBe(state)
})

const entries: OpenProjects = { a: { ingestId: 'a' }, b: { ingestId: 'b' }, c: { ingestId: 'c' } }
// Ids are single letters, so the joined keys spell the order: `n` at index 0 gives `nabc`. An
// index of null means the end, while undefined leaves an existing entry where it is.
test.each([
  ['new entries at the start', 'n', 0, 'nabc'],
  ['new entries at the end', 'n', null, 'abcn'],
  ['existing entries without an index stay', 'a', undefined, 'abc'],
  ['existing entries with an index move', 'c', 0, 'cab'],
])('open projects keep the order of their tabs: %s', (_, ingestId, index, order) => {
  expect(Object.keys(insertAtIndex(entries, { ingestId }, index)).join('')).toBe(order)
})
