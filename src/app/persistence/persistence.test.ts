/*
 * Runs the store and the persistor against storage held in two maps, and checks what is left after
 * a restart. Each start builds a new store over the same maps, so a value seen after the next
 * start has gone through saving and restoring. A flush has to come before the restart, because a
 * change otherwise still waits for an idle moment. The last tests leave the store out and pass
 * plain state to `migrate`.
 */
import { expect, test, vi } from 'vitest'
import { requestLogout } from '../../core/actions.ts'
import { idsOf } from '../../core/idMap.ts'
import type { RecordStorage } from '../../core/persistence/storage.ts'
import { defaultPreferences, preferencesSchema } from '../../preferences/model/preferences.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { imagesViewed, setPersonFilterMenuOpen, setProjectView } from '../../projects/state.ts'
import { setTabBarState, type Tab } from '../../projects/tabs.ts'
import { preEditActions } from '../../styles/state.ts'
import { configureAppStore, stateRestored } from '../store.ts'
import { migrate } from './migrations.ts'
import { createPersistor } from './persistor.ts'

// Some tests provoke damaged data and failing storage on purpose, so these two methods are
// silenced.
vi.spyOn(console, 'warn').mockReturnValue()
vi.spyOn(console, 'error').mockReturnValue()

/** Simulates the storage of one machine, which keeps its data across several starts. */
function machine(root?: string) {
  const texts = new Map(root === undefined ? [] : [['root', root]])
  const records = new Map<string, string>()
  let full = false
  const recordStorage: RecordStorage = {
    async readAll() {
      // The persistor catches this and leaves its branches undefined. It then writes no branch
      // until a later read succeeds.
      if (full) throw new Error('away')
      return [...records]
    },
    async write(changes) {
      if (full) throw new Error('away')
      // An undefined value stands for a deletion. `changedDrawers` sends one for a drawer that was
      // stored but is no longer in the store.
      for (const [key, value] of changes) value === undefined ? records.delete(key) : records.set(key, value)
    },
  }
  return {
    texts,
    records,
    setFull: (isFull: boolean) => (full = isFull),
    async start() {
      const store = configureAppStore()
      const persistor = createPersistor(
        store,
        slices => store.dispatch(stateRestored(slices)),
        {
          getItem: key => texts.get(key) ?? null,
          // When full, this answers false, and the persistor keeps its slices marked as not
          // stored. Reading texts still works then, unlike reading records.
          setItem: (key, text) => !full && !!texts.set(key, text),
          removeItem: key => void texts.delete(key),
        },
        recordStorage,
      )
      // The flush waits for slices and branches to be restored and then saves once. Unless storage
      // is full, a test therefore gets a completely restored store and a root text that exists.
      await persistor.flush()
      return { store, flush: persistor.flush }
    },
  }
}
/**
 * Version 38 is one below the current 39, so by default only the last migration applies, and that
 * one touches nothing but `thirdParty`.
 */
const stored = (state: object, version = 38) => JSON.stringify({ version, state })
const tab = (id: string, type: Tab['type']): Tab => ({ id, type, entityType: 'project', entityId: id, route: null })

test('a restart restores preferences, tabs, viewed images and presets, but no running operations or open menus', async () => {
  const here = machine()
  const first = await here.start()
  first.store.dispatch(preferencesActions.setTheme('dark'))
  // Only tabs that are not drafts are stored, without `activeTabId`. After the restart the draft
  // is gone and `activeTabId` is null.
  first.store.dispatch(setTabBarState({ tabs: [tab('a', 'entity'), tab('new', 'draft')], activeTabId: 'a' }))
  first.store.dispatch(setProjectView({ projectId: 'a', view: 'scenes' }))
  first.store.dispatch(imagesViewed({ projectId: 'a', imageIds: ['img01'] }))
  first.store.dispatch(imagesViewed({ projectId: 'a', imageIds: ['img02'] }))
  first.store.dispatch(setPersonFilterMenuOpen({ isOpen: true }))
  // Stored image styles return only for projects listed in `appliedPresetIdsByProject`, whether or
  // not the project was ever opened.
  const given = { projectId: 'neverOpened', styleId: 'warm' }
  first.store.dispatch(preEditActions.addToApplied(given))
  first.store.dispatch(preEditActions.setActivePreset({ ...given, assetId: 'img03' }))
  await first.flush()
  expect(here.texts.get('root')).not.toContain('img01') // thousands of ids would fill the storage

  const { projects, preferences, preEdit, tabBar } = (await here.start()).store.getState()
  expect(preferences.theme).toBe('dark')
  expect(idsOf(preEdit.assetStylesByProject.neverOpened!)).toEqual(['img03'])
  expect(tabBar).toEqual({ tabs: [tab('a', 'entity')], activeTabId: null })
  expect(projects.openProjects.a).toMatchObject({ lastView: 'scenes' })
  expect(projects.projectsUI.a!.hasVisitedScenesView).toBe(true)
  expect(projects.isPersonFilterMenuOpen).toBe(false)
  expect(idsOf(projects.projectsUI.a!.imageIdsViewed!).sort()).toEqual(['img01', 'img02'])
})

test('signing out removes all data of the user', async () => {
  const here = machine()
  const { store, flush } = await here.start()
  store.dispatch(imagesViewed({ projectId: 'secret', imageIds: ['img01'] }))
  // Without this flush the viewed image would never reach the records, and finding them empty
  // later would prove nothing.
  await flush()
  store.dispatch(requestLogout())
  await flush()
  expect([here.texts.get('root'), here.records.size]).toEqual([expect.not.stringContaining('secret'), 0])
})

test.each([
  ['unreadable text', '{"version":38,"sta'],
  ['text without a state', '[]'],
  ['state from a later version', stored({ tabBar: { tabs: [] } }, 99)],
  ['a damaged branch', stored({ tabBar: { tabs: 7 }, projects: null, preferences: { present: { import: 'x' } } })],
])('%s does not stop the program, and the text is backed up', async (_, text) => {
  const here = machine(text)
  const { store, flush } = await here.start()
  const fresh = configureAppStore().getState()
  expect(store.getState()).toMatchObject({ tabBar: fresh.tabBar, projects: fresh.projects })
  expect(store.getState().preferences.import).toEqual(defaultPreferences.import)
  await flush()
  // The backup's key contains the time, so the test searches the values. The text must be there
  // unchanged, not parsed and written again.
  expect([...here.records.values()]).toContain(text)
})

test('data that does not fit into full storage is saved later, and no stored data is lost', async () => {
  const here = machine()
  const see = (imageId: string) => imagesViewed({ projectId: 'a', imageIds: [imageId] })
  const first = await here.start()
  first.store.dispatch(see('img01'))
  await first.flush()

  // From here on the root text can be read, but the records cannot. The second session therefore
  // does not know about img01 when it adds img02.
  here.setFull(true)
  const { store, flush } = await here.start()
  store.dispatch(preferencesActions.setTheme('dark'))
  store.dispatch(see('img02'))
  await flush()
  here.setFull(false)
  // This save reads the records at last and merges img01 with the newer img02 before it writes.
  // Writing the current map without that merge could replace the drawer that holds img01.
  await flush()
  const { preferences, projects } = (await here.start()).store.getState()
  expect(preferences.theme).toBe('dark')
  expect(idsOf(projects.projectsUI.a!.imageIdsViewed!).sort()).toEqual(['img01', 'img02'])
})

test('stored fields replace initial ones, and missing preferences stay missing', async () => {
  const { store } = await machine(
    stored({ profiles: { creationIds: { a: '1' } }, preferences: { present: { theme: 'dark' } } }),
  ).start()
  const { profiles, preferences } = store.getState()
  expect(profiles).toMatchObject({ creationIds: { a: '1' }, completedEdits: [] })
  expect(preferences).toMatchObject({ theme: 'dark', ratings: defaultPreferences.ratings })
  // `ratings` is among the fields in `always` and gets its initial value, but this one is not, so
  // it stays missing. `profiles` has no such list, so all its missing fields are filled.
  expect(preferences.scenesViewSortOrder).toBeUndefined()
})

test('unknown values from a later version are replaced by defaults, and the rest is kept', async () => {
  // Most records here mix an unknown value with a valid one, to show that only the unknown one is
  // replaced: 'huge' becomes 'medium' while `showRatingsOnThumbnails` stays false. A list with one
  // unknown entry is replaced as a whole.
  const present = {
    theme: 'sepia',
    loupeViewThumbnails: { thumbnailSize: 'huge', showRatingsOnThumbnails: false },
    filmstrip: { filmstripPosition: 'top', filmstripVisible: 'hidden' },
    visibleSortOptions: ['captureTime', { by: 'mood' }],
    autoRate: { undesirable: { type: 'smile' }, average: { type: 'rating', value: 2 } },
    later: true,
  }
  const here = machine(stored({ preferences: { present } }, 39))
  const { preferences } = (await here.start()).store.getState()
  expect(preferencesSchema.safeParse(preferences).success).toBe(true)
  expect(preferences).toMatchObject({
    theme: 'system',
    loupeViewThumbnails: { thumbnailSize: 'medium', showRatingsOnThumbnails: false },
    filmstrip: { filmstripPosition: 'leftSide', filmstripVisible: 'hidden' },
    visibleSortOptions: defaultPreferences.visibleSortOptions,
    autoRate: { undesirable: { type: 'none' }, average: { type: 'rating', value: 2 } },
  })
  expect([...here.records.values()].join()).toContain('sepia')
})

const ofPreferences = (present: object) => ({ preferences: { present } })
// Each row holds a title, the version of the stored state, that state, and the part expected
// afterwards. All later migrations run too, so the expected values must outlast them: the light
// canvas from version 27 ends as 'system', not 'light'.
test.each([
  [
    '12: keeps the former view type',
    11,
    ofPreferences({ assessments: { assessmentViewType: 2 } }),
    { preferences: { present: { closeUpsPanelWidth: 27, assessments: { mainPanelAssessmentViewType: 2 } } } },
  ],
  [
    '20: creates tabs for open projects',
    19,
    { projects: { openProjects: { p: { projectId: 'p' }, i: { ingestId: 'i' } } } },
    {
      tabBar: {
        tabs: [
          { entityType: 'project', entityId: 'p' },
          { entityType: 'projectWithIngestions', entityId: 'i' },
        ],
      },
    },
  ],
  [
    '21: keeps the shortcuts of the chosen layouts',
    20,
    ofPreferences({
      keyboardShortcuts: { undo: 'U' },
      controls: { arrowControlSetting: 0, ratingControlType: 'photoMechanic' },
    }),
    ofPreferences({ keyboardShortcuts: { undo: 'U', 'next-image': 'Right', 'rate-red': 'VoidOrCtrl+num1' } }),
  ],
  [
    '26: turns four sort options into two',
    25,
    ofPreferences({ visibleSortOptions: ['a', 'b', 'c', 'd'] }),
    ofPreferences({ visibleSortOptions: ['sceneRank', 'captureTime'] }),
  ],
  [
    '28: keeps a dark canvas',
    27,
    ofPreferences({ canvas: { backgroundColor: '#1E1E1E' } }),
    ofPreferences({ theme: 'dark' }),
  ],
  [
    '28 and 34: a light canvas follows the system theme',
    27,
    ofPreferences({ canvas: { backgroundColor: '#F0F0F0' } }),
    ofPreferences({ theme: 'system' }),
  ],
  [
    '29: adds the filter by people',
    28,
    { projects: { openProjects: { p: { projectId: 'p' } } } },
    { projects: { openProjects: { p: { activeFilterTypes: ['SHOW_BY_PERSON'] } } } },
  ],
  [
    '33: moves the applied presets',
    32,
    { preEdit: { settings: { appliedPresetIds: ['a'] } } },
    { preEdit: { settings: {}, lastSelectedPresetIds: ['a'], appliedPresetIdsByProject: {} } },
  ],
  [
    '39: finds editing programs again',
    38,
    { thirdParty: { installedPhotoApplicationsAndVersions: { editor: '14' } } },
    { thirdParty: { installedPhotoApplicationsAndVersions: {} } },
  ],
])('migration %s', (_, version, before, after) => {
  // Fields that are not listed are ignored, which is needed for the random tab ids.
  expect(migrate(before, version)).toMatchObject(after)
})

// Version -1 is below every key, so no migration is skipped for its number.
test('every migration accepts missing and broken branches', () => {
  for (const state of [
    {},
    { preferences: null, projects: {}, preEdit: {}, profiles: 1 },
    { preferences: { present: {} } },
  ])
    expect(() => migrate(state, -1)).not.toThrow()
})
