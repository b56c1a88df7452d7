/*
 * Runs commands through their default keys, substitute keys and the system menu, and expects the
 * same visible change of the store from each way. Module code first stubs the window, starts the
 * command and zoom workflows on the shared store, opens a small project and keeps the resulting
 * state. Tests go back to that state with begin(), so none of them builds on what an earlier one
 * did. Further tests check the command tables themselves, and how keys behave in full screen,
 * under a dialog, over covered photographs and with everything filtered out.
 */
import { expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK } from '../../../platform/engine/contract.ts'
import { keyWindow, press } from '../../../test/keys.ts'
import { type SmallImage, smallDocument } from '../../../test/smallProject.ts'
import { setImageFaces } from '../../assessments/state.ts'
import { menuValuesOf } from '../../commands/menuValues.ts'
import { buildSystemMenuTemplate, systemMenuDefinitions } from '../../commands/model/menu.ts'
import { isReachable } from '../../commands/model/shortcutSections.ts'
import { type CommandId, defaultKeyboardShortcuts, type ShortcutDefinition } from '../../commands/model/table.ts'
import { isProvided } from '../../commands/runCommand.ts'
import { defaultShortcutCombos, selectEffectiveShortcuts } from '../../commands/select.ts'
import { whenExpressionTokenValues } from '../../commands/whenTokens.ts'
import { projectActivated } from '../../core/actions.ts'
import { finishNow } from '../../core/afterPaint.ts'
import { analytics } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import { flagsChanged, routeChanged } from '../../core/surroundings.ts'
import { undo } from '../../images/history.ts'
import { filterValueAdded, imagesFetched } from '../../images/images.ts'
import { gridColumnCount } from '../../images/navigation.ts'
import { selectAllImages } from '../../images/select.ts'
import { setActiveImageId, setZoomActive } from '../../images/viewer.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { projectsFetched } from '../../projects/state.ts'
import { provideTabTypes, tabManager } from '../../projects/tabManager.ts'
import type { MenuAction } from '../../shell/channels.ts'
import { preEditActions } from '../../styles/state.ts'
import { coverPhotographs } from '../../ui/layout/covering.ts'
import { showModal } from '../../ui/modal/state.ts'
import { rateSelectedImages } from '../../viewer/ratings.ts'
import { drawn } from '../../viewer/state.ts'
import { zoomKeysWorkflow } from '../../viewer/workflows/zoomKeys.ts'
import { roomCommands } from '../rooms.ts'
import { appStore, stateRestored } from '../store.ts'
import { commandsWorkflow } from './commands.ts'

// Each command must do the same with its default keys, from the menu, and with any other keys.

let chooseInMenu: (event: null, chosen: MenuAction) => void
// Has to precede commandsWorkflow(), which registers its menu listener through this `on`. The
// listener is kept, so that a test can call it in place of a real menu.
Object.assign(tessaryApi, {
  runManager: { isFirstRun: () => false },
  messages: { send() {}, on: (_: string, listener: typeof chooseInMenu) => (chooseInMenu = listener) },
})
const surroundings = {
  ...keyWindow,
  // Runs the callback at once, so that nothing here has to wait for a frame.
  requestAnimationFrame: (next: () => void) => next(),
  fetch: async () => Response.json({}),
}
for (const [name, value] of Object.entries(surroundings)) vi.stubGlobal(name, value)

const { dispatch, getState } = appStore

// ---------------------------------------------------------------------------------------------------- a shoot with
// several scenes

const images: Record<string, SmallImage> = {
  a: { scene: '0' },
  b: { scene: '1', rating: 2, color: 'Red', tagged: true },
  c: { scene: '1', rating: 4, color: 'Green' },
  d: { scene: '1', rating: 1, color: 'Blue', hide: true },
  e: { scene: '2' },
}
const face = (id: string, xmin: number) =>
  ({ id, imageId: 'b', raw: { xmin }, x: xmin, y: 0.4, width: 0.1, height: 0.1, isBackground: false }) as never
/**
 * Answers for any id, so tabs can be opened for "o" and "q" although only project "p" is ever
 * fetched.
 */
const tabs = { getEntityById: (id: string) => ({ id }) }

analytics.getState = getState
commandsWorkflow()
zoomKeysWorkflow(appStore)
provideTabTypes({ project: tabs, 'draft-project': tabs })
// otherwise the project counts as unavailable after some seconds
const project = { id: 'p', status: PROJECT_COMPLETE_MASK, assetCount: 5, available: true }
dispatch(projectsFetched({ projects: [project as never] }))
dispatch(projectActivated({ id: 'p' }))
dispatch(routeChanged('/project/loupe'))
dispatch(flagsChanged({ prototypePreEditPanel: { enabled: true } }))
dispatch(imagesFetched({ projectId: 'p', images: smallDocument(images) }))
/**
 * Photograph c is active, and its neighbours b and d are selected with it, so a command can show
 * an effect on several photographs.
 */
const selection = ['b', 'c', 'd']
dispatch(setActiveImageId({ value: 'c', trigger: 'click', navigationType: 'adhoc', selection }))
// With three tabs open and the focus moved back once, the commands that switch tabs have somewhere
// to go.
for (const entityId of ['o', 'p', 'q']) tabManager.open({ entityType: 'project', entityId }, { trigger: 'click' })
tabManager.focusPrevious({ trigger: 'click' })
const size = { width: 3000, height: 2000 }
// Zooming needs to know the sizes. Here 900 / 3000 and 600 / 2000 are both 0.3, so the whole
// photograph fits the panel at 0.3 of its size and leaves room to zoom in.
dispatch(
  drawn({
    mainPanelSize: { width: 900, height: 600 },
    loadedAsset: { imageId: 'c', type: 'full', size, storedSize: size, rotation: 0, awaitsBetter: false },
  }),
)
/**
 * Taken after all the dispatches above, as begin() restores exactly this. Whatever is dispatched
 * later is lost at the next begin().
 */
const start = getState()
/** Finishes the work of the previous test's keys, and resets the state. */
const begin = () => [finishNow(), dispatch(stateRestored(start))]

const zoomed = () => dispatch(setZoomActive(true))
/**
 * No grid is laid out in this test, so the number of columns is set by hand. It lives outside the
 * store, and begin() does not reset it.
 */
const inGrid = () => {
  gridColumnCount.current = 2
  dispatch(routeChanged('/project/grid'))
}
/**
 * Two presets are needed, since cycling through a single one would change nothing.
 */
const withPresets = () => dispatch(preEditActions.seedAppliedPresets({ projectId: 'p', presetIds: ['warm', 'cold'] }))
/** The preparations that some commands need to have an effect. */
const before: Partial<Record<CommandId, () => unknown>> = {
  'reset-zoom': zoomed,
  'zoom-out': zoomed,
  'next-face': () => [
    zoomed(),
    dispatch(setImageFaces({ imageId: 'c', faces: [face('left', 0.2), face('right', 0.7)] })),
  ],
  'loupe-view': inGrid,
  'next-grid-image': inGrid,
  'previous-grid-image': inGrid,
  'select-next-grid-image': inGrid,
  'select-previous-grid-image': inGrid,
  'next-grid-row': inGrid,
  'previous-grid-row': inGrid,
  'select-next-grid-row': inGrid,
  'select-previous-grid-row': inGrid,
  'grid-view-increase-thumb-width': inGrid,
  'grid-view-increase-thumb-width-alt': inGrid,
  'grid-view-decrease-thumb-width': inGrid,
  'cycle-applied-preset-forward': withPresets,
  'cycle-applied-preset-back': withPresets,
  'toggle-pre-edit': withPresets,
  'undo-project-action': () => rateSelectedImages(5, 'click'),
  'redo-project-action': () => [rateSelectedImages(5, 'click'), dispatch(undo())],
}
before['previous-face'] = before['next-face']

// --------------------------------------------------------------------------------------- three ways to run a command

const newKeys = 'Ctrl+Alt+Shift+K'
const ways: Record<string, (id: CommandId) => void> = {
  'its keys': id => press(selectEffectiveShortcuts(getState())[id]!),
  'other keys': id => {
    // The new combination itself never counts as an effect: visibleState() reads only the
    // filmstrip, ratings and grid parts of the preferences.
    dispatch(preferencesActions.setCustomKeyboardShortcut({ id, combo: newKeys }))
    press(newKeys)
  },
  'the menu': id => {
    // The template is built anew for each run, because which items are enabled depends on the
    // state that the preparations have just made.
    const item = itemsOf(
      buildSystemMenuTemplate({
        platform: 'windows',
        values: menuValuesOf(getState()),
        t: String as never,
        isProvided,
      }),
    ).find(({ shortcut }) => shortcut === id)
    // A missing or disabled item does nothing, as in a real menu. The effect is then empty, and
    // the comparison with the keys fails.
    if (item?.enabled) chooseInMenu(null, item as MenuAction)
  },
}
type Item = ReturnType<typeof buildSystemMenuTemplate>[number]
/**
 * Lists each item before those of its submenu, at any depth, so that find() also reaches nested
 * items.
 */
const itemsOf = (items: Item[]): Item[] => items.flatMap(item => [item, ...itemsOf(item.submenu ?? [])])

/**
 * Returns the parts of the visible state that the command changed, with their new values; an empty
 * object means that it did nothing. The first finishNow() completes the work left by the
 * preparations before the state is recorded, so that it is not mistaken for an effect of the
 * command. The second completes what the command itself put off.
 */
function effectOf(way: string, id: CommandId) {
  begin()
  before[id]?.()
  finishNow()
  const former = visibleState(getState())
  ways[way]!(id)
  finishNow()
  const now = visibleState(getState())
  return Object.fromEntries(Object.entries(now).filter(([part, value]) => value !== former[part as keyof typeof now]))
}
/**
 * Turns each part into a JSON string, so that parts are compared by content and not by identity.
 * The selected ids are spread into an array first, because JSON.stringify writes a Set as {}
 * whatever it contains.
 */
const visibleState = (state: RootState) => {
  const { viewer, zoom, modals, tabBar, preferences, projects, images, preEdit } = state
  const left = projects.openProjects.p
  // The active tab goes in front of the list. Moving from p to q thus turns p,o,p,q into q,o,p,q,
  // although the tabs themselves stay the same.
  const active = tabBar.tabs.find(tab => tab.id === tabBar.activeTabId)?.entityId
  return Object.fromEntries(
    Object.entries({
      images: Array.from(selectAllImages(state), ({ rating, color, tag, rotation }) => [rating, color, tag, rotation]),
      viewer: { ...viewer, selectedImageIds: [...viewer.selectedImageIds] },
      zoom,
      filters: images.filters,
      preEdit,
      modal: modals.activeModal?.type,
      tabs: [active, ...tabBar.tabs.map(tab => tab.entityId)],
      preferences: [preferences.filmstrip, preferences.ratings, preferences.grid],
      view: left && 'lastView' in left ? left.lastView : '',
    }).map(([part, value]) => [part, JSON.stringify(value)]),
  )
}

const rows = Object.entries<ShortcutDefinition>(defaultKeyboardShortcuts) as [CommandId, ShortcutDefinition][]
/**
 * Leaves out commands without a handler and those registered for the menu alone, which no key
 * would run.
 */
const withKeys = rows.filter(([, { action, registration }]) => isProvided(action) && registration !== 'menu')

test.each(withKeys)('%s', (id, { registration }) => {
  // Some default combinations cannot be reached on Windows. Those commands get the substitute keys
  // here too.
  const byKey = effectOf(isReachable(id, defaultShortcutCombos, 'windows') ? 'its keys' : 'other keys', id)
  // Without this, a command that does nothing in any of the ways would pass, as empty effects are
  // equal.
  expect(Object.keys(byKey)).not.toEqual([])
  expect(effectOf('other keys', id)).toEqual(byKey)
  if (registration.startsWith('menu')) expect(effectOf('the menu', id)).toEqual(byKey)
})

test('no two rooms have the same command', () => {
  const actions = roomCommands.flatMap(commands => Object.keys(commands))
  // Keeps an action whose first position is before its own: in A, B, A the last one has index 2
  // but is first found at 0.
  expect(actions.filter((action, at) => actions.indexOf(action) < at)).toEqual([])
})

test('the conditions of commands and menu items contain no unknown names', () => {
  const rows = JSON.stringify([defaultKeyboardShortcuts, systemMenuDefinitions])
  // Searching the JSON text finds the conditions at every depth of the menus without walking
  // through them.
  const conditions = Array.from(rows.matchAll(/"(?:when|visible)":"(.*?)"/g), ([, condition]) => condition!)
  const names = conditions.flatMap(condition => condition.match(/\w+/g) ?? [])
  // Shows that the search found something. An empty list of names would pass the check below.
  expect(names).toContain('projectFocused')
  const known = whenExpressionTokenValues(getState(), null)
  expect(names.filter(name => !(name in known))).toEqual([])
})

// The second value is the type of the dialog that remains: rating leaves full screen open,
// preferences take its place, and the other commands close it.
test.each([
  ['rate-3-star', 'zen-mode'],
  ['select-all-images', undefined],
  ['show-preferences', 'preferences'],
  ['grid-view', undefined],
  ['toggle-crop-panel', undefined],
] as const)('full screen, then %s: %s', (id, expected) => {
  begin()
  press('F')
  press(selectEffectiveShortcuts(getState())[id]!)
  expect(getState().modals.activeModal?.type).toBe(expected)
})

test('in full screen over the grid, no key skips a photograph, and zooming works', () => {
  begin()
  inGrid()
  press('F')
  press('Down')
  finishNow()
  // The order is a, b, c, d, e, and c is active. A step of one grid row, with two columns, would
  // land on e and skip d.
  expect(getState().viewer.activeImageId).toBe('d')
  press('Z')
  finishNow()
  expect(getState().zoom.zoomActive).toBe(true)
})

test.each(['new-project', 'close-tab', 'next-tab', 'show-preferences'] as const)('%s waits for an open dialog', id => {
  begin()
  dispatch(showModal({ type: 'update-ready' }))
  const { modals, tabBar } = getState()
  press(selectEffectiveShortcuts(getState())[id]!)
  expect([getState().modals, getState().tabBar]).toEqual([modals, tabBar])
})

test.each([undefined, { type: 'zen-mode' }, { type: 'survey-mode', viewType: 'images' }] as const)(
  'no key rates photographs that are covered: %o',
  dialog => {
    // Position 2 is photograph c, which starts with 4 stars. It must still have 4 after the first
    // press, and 3 once it is uncovered.
    begin()
    if (dialog) dispatch(showModal(dialog))
    const rating = () => selectAllImages(getState()).at(2)?.rating
    const uncover = coverPhotographs()
    press('3')
    expect(rating()).toBe(4)
    uncover()
    press('3')
    expect(rating()).toBe(3)
  },
)

test('nothing can be zoomed while the filters hide all photographs', () => {
  begin()
  // The photographs have 2, 4, 1 or no stars, so a filter for 5 hides them all.
  dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 5 }))
  press('Z')
  finishNow()
  expect(getState().zoom.zoomActive).toBe(false)
})
