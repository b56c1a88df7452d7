/*
 * Runs the selectors on the initial state of the real store, with projects and copies put in by
 * `stateWith`. Most tests share the `home` state, so a project added there can change several
 * expectations.
 */
import { expect, test } from 'vitest'
import { configureAppStore } from '../app/store.ts'
import type { RootState } from '../core/store.ts'
import type { IncompleteIngestion, Project } from './model/project.ts'
import { ProjectStatus } from './model/project.ts'
import { selectActiveProject, selectProjectsForTab, selectShootTypeCategoryTabs } from './select.ts'

const { Discovered, Failed, Archived, None } = ProjectStatus
const initial = configureAppStore().getState()
function stateWith(
  projects: Record<string, Partial<Project>>,
  ingestions: Omit<IncompleteIngestion, 'id'>[] = [],
): RootState {
  // A project is `Discovered` unless its own fields, spread last, say otherwise.
  const held = Object.entries(projects).map(([id, project]) => [id, { id, status: Discovered, ...project }])
  return {
    ...initial,
    projects: {
      ...initial.projects,
      projects: Object.fromEntries(held),
      incompleteIngestions: Object.fromEntries(ingestions.map((one, at) => [`i${at}`, { id: `i${at}`, ...one }])),
    },
  }
}

/**
 * The three projects with status `None` differ only in their copies: filling is still being
 * copied, broken_off has an interrupted copy beside a complete one, and filled has nothing left to
 * copy. Only filled is missing from all the tabs tested below.
 */
const home = stateWith(
  {
    wedding: { shootType: 'wedding' },
    broken: { status: Failed, shootType: 'wedding' },
    old: { status: Discovered | Archived },
    filling: { status: None },
    broken_off: { status: None },
    filled: { status: None },
  },
  [
    { projectId: 'filling', status: 'Copying', assetsProcessed: 10, totalAssetCount: 100 },
    { projectId: 'filling', status: 'Copying', assetsProcessed: 30, totalAssetCount: 100 },
    { projectId: 'broken_off', status: 'Interrupted' },
    { projectId: 'broken_off', status: 'Complete' },
    { projectId: 'filled', status: 'Complete' },
  ],
)
test.each([
  ['all', ['wedding', 'broken', 'filling', 'broken_off']],
  ['archived', ['old']],
  ['wedding', ['wedding', 'broken']],
  ['uncategorized', []],
])('the home tab "%s" shows its projects', (tab, ids) => {
  expect(selectProjectsForTab(home, tab).map(project => project.id)).toEqual(ids)
})

test('copies into one project are shown as one', () => {
  // Index 2 is filling: 10 + 30 = 40 of 100 + 100 = 200 images, which is 20 percent.
  const { ingestion } = selectProjectsForTab(home, 'all')[2]!
  expect(ingestion).toMatchObject({ assetsProcessed: 40, totalAssetCount: 200, percentComplete: 20 })
})

test('categories are sorted by size, with the vague ones last', () => {
  // Portrait and wedding tie at 3 and come out in alphabetical order, although wedding is added
  // first. The larger groups of 5 and 7 still come last, and unknown appears as uncategorized.
  const kinds = { wedding: 3, portrait: 3, other: 5, unknown: 7 }
  const projects = Object.entries(kinds).flatMap(([shootType, count]) =>
    Array.from({ length: count }, (_, at) => [`${shootType}${at}`, { shootType }]),
  )
  expect(selectShootTypeCategoryTabs(stateWith(Object.fromEntries(projects)))).toEqual([
    'portrait',
    'wedding',
    'other',
    'uncategorized',
  ])
})

// The profile case uses the id of an existing project, to show that the type of the tab is checked
// and not just the id.
test.each([
  ['project', 'wedding', 'wedding'],
  ['project', 'deleted', undefined],
  ['profile', 'wedding', undefined],
])('the active project of a %s tab of %s', (entityType, entityId, id) => {
  const tab = { id: 't', type: 'entity' as const, entityType, entityId, route: null }
  expect(selectActiveProject({ ...home, tabBar: { tabs: [tab], activeTabId: 't' } })?.id).toBe(id)
})
