/*
 * Runs the tab manager against a small in-memory tab bar and compares two strings of evidence: how
 * the bar looks afterwards, and which handler functions were called in which order. Each row of
 * the tables names the starting tabs, the active one and an action. The action receives the
 * manager and a lookup by name, because the tabs exist only once the test has built its bar. State
 * is replaced on each change, so it is read through functions.
 */
import { createNextState } from '@reduxjs/toolkit'
import { expect, test } from 'vitest'
import type { Tab, TabBarState } from '../tabs.ts'
import { createTabManager, type TabEntityHandler, type TabManager } from './tabManager.ts'

const meta = { trigger: 'test' }

/** Creates tabs named after their entities: "draft" is a draft, "hidden" is archived, "gone" does not exist. */
function bar(names: string, active: string | null = null) {
  // The id equals the name here, so a row can give the active tab by name. Tabs that the manager
  // opens get a random id instead.
  const tab = (name: string): Tab => ({
    id: name,
    type: name === 'draft' ? 'draft' : 'entity',
    entityType: name === 'draft' ? 'draft-project' : 'project',
    entityId: name,
    route: null,
  })
  let state: TabBarState = { tabs: names.split(' ').filter(Boolean).map(tab), activeTabId: active }
  const told: string[] = []
  // `void` discards the new length that `push` returns.
  const tell = (what: string) => (entity: unknown) => void told.push(`${what} ${entity}`)
  const handler: TabEntityHandler = {
    // The id doubles as the entity, so the log can print it. "hidden" is found only when hidden
    // entities are asked for, "gone" never.
    getEntityById: (id, includeHidden) => (id === 'gone' || (id === 'hidden' && !includeHidden) ? undefined : id),
    onOpen: tell('open'),
    onFocus: tell('focus'),
    onBlur: tell('blur'),
    onClose: (entity, wasActive) => void told.push(`close ${wasActive ? 'active ' : ''}${entity}`),
    onReplace: tell('replace'),
    onReplaced: tell('replaced'),
  }
  const manager = createTabManager({
    getState: () => state,
    setState: change => {
      // Produces a new state from the draft, so `getState` must read the variable afresh each
      // time.
      state = createNextState(state, change)
    },
    handlers: { project: handler, 'draft-project': handler },
    home: { onBlur: () => void told.push('home') },
    showRoute: route => void told.push(route),
    track() {},
  })
  // Searches by entity, since ids can be random. A name without a tab yields a tab that the bar
  // does not hold.
  const find = (name: string) => state.tabs.find(({ entityId }) => entityId === name) ?? tab(name)
  // Writes the bar as text: "*" marks an update and "!" the active tab, as in "a! b*".
  const shown = () =>
    state.tabs
      .map(
        ({ id, entityId, hasUpdates }) => `${entityId}${hasUpdates ? '*' : ''}${id === state.activeTabId ? '!' : ''}`,
      )
      .join(' ')
  return { manager, find, shown, told }
}

type Act = (manager: TabManager, find: (name: string) => Tab) => unknown
const open =
  (entityId: string, options = {}): Act =>
  manager =>
    manager.open({ entityType: 'project', entityId, ...options }, meta)
/**
 * The entity id is the same each time, so a second call finds the existing draft.
 */
const openDraft =
  (options = {}): Act =>
  manager =>
    manager.open({ type: 'draft', entityType: 'draft-project', entityId: 'draft', ...options }, meta)

// Columns: title, tabs, active tab, action, expected bar, expected calls. Stepping skips "hidden":
// from b, the second of two visible tabs, (1 + 1) % 2 = 0 leads to a. Restarting a draft logs no
// focus, because the replaced tab is already the active one. Closing the others logs no "close"
// either, as `closeOthers` filters the tabs without calling `onClose`.
test.each<[string, string, string | null, Act, string, string[]]>([
  ['opens a shoot at the end', 'a b', 'a', open('c'), 'a b c!', ['open c']],
  ['focuses the tab of a shoot that already has one', 'a b', 'a', open('b'), 'a b!', ['blur a', 'focus b']],
  ['opens nothing for a shoot that is gone', 'a', 'a', open('gone'), 'a!', []],
  ['does nothing when the active tab is opened again', 'a', 'a', open('a'), 'a!', []],
  ['opens a tab in the background', 'a', 'a', open('b', { activate: false, index: 0 }), 'b a!', ['open b']],
  ['keeps only one new project', 'a draft', 'draft', openDraft(), 'a draft!', []],
  [
    'starts a new project again',
    'a draft',
    'draft',
    openDraft({ replaceIfExists: true }),
    'a draft!',
    ['replaced draft', 'replace draft'],
  ],
  [
    'discards a new project when the photographer leaves it',
    'a draft',
    'draft',
    (m, f) => m.focus(f('a'), meta),
    'a!',
    ['blur draft', 'focus a'],
  ],
  [
    'turns a new project into its shoot',
    'a draft b',
    'draft',
    m => m.replaceByEntity('draft-project', 'draft', { type: 'entity', entityType: 'project', entityId: 'c' }, meta),
    'a c! b',
    ['replaced draft', 'replace c'],
  ],
  [
    'focuses the last tab when the active one is closed',
    'a b c gone',
    'b',
    m => m.closeActive(meta),
    'a c! gone',
    ['close active b', 'focus c'],
  ],
  [
    'keeps the active tab when another one is closed',
    'a b c',
    'b',
    (m, f) => m.close(f('c'), meta),
    'a b!',
    ['close c'],
  ],
  ['goes home when the only tab is closed', 'a', 'a', m => m.closeActive(meta), '', ['close active a', 'home']],
  ['closes all others', 'a b c', 'a', (m, f) => m.closeOthers(f('b'), meta), 'b!', ['blur a', 'focus b']],
  ['closes all', 'a b c', 'b', m => m.closeAll(meta), '', ['close active b', 'home']],
  ['goes home', 'a b draft', 'b', m => m.blur(meta), 'a b', ['blur b', 'home']],
  [
    'steps to the next tab in a circle, past hidden ones',
    'a b hidden',
    'b',
    m => m.focusNext(meta),
    'a! b hidden',
    ['blur b', 'focus a'],
  ],
  ['steps backwards in a circle', 'a b', 'a', m => m.focusPrevious(meta), 'a b!', ['blur a', 'focus b']],
  ['steps from home to the first tab', 'a b c', null, m => m.focusNext(meta), 'a! b c', ['focus a']],
  ['steps backwards from home to the last tab', 'a b c', null, m => m.focusPrevious(meta), 'a b c!', ['focus c']],
  [
    'marks a tab in the background that has changed',
    'a b',
    'a',
    m => m.notifyEntityHasUpdates('project', 'b'),
    'a! b*',
    [],
  ],
  [
    'keeps hidden tabs when the others are reordered',
    'a hidden b',
    null,
    (m, f) => m.reorderTabs([f('b'), f('a')]),
    'b a hidden',
    [],
  ],
  [
    'removes tabs of deleted entities, and goes home if one was active',
    'a gone hidden',
    'gone',
    m => m.syncEntityExistence('project'),
    'a hidden',
    ['home'],
  ],
])('%s', (_, tabs, active, act, expected, told) => {
  const { manager, find, shown, told: heard } = bar(tabs, active)
  act(manager, find)
  expect(shown()).toBe(expected)
  // Compares the whole log, so an extra call or a different order fails too.
  expect(heard).toEqual(told)
})

// Both ways need a row: closing the active tab does not go through `focus` but clears the mark of
// the next tab itself.
test.each<[string, Act, string]>([
  ['clicked', (manager, find) => manager.focus(find('b'), meta), 'a b!'],
  ['focused because the active one was closed', manager => manager.closeActive(meta), 'b!'],
])('a tab loses its update mark when it is %s', (_, act, expected) => {
  const { manager, find, shown } = bar('a b', 'a')
  // The mark is set only on a tab in the background, which is why the bar starts with a active.
  manager.notifyEntityHasUpdates('project', 'b')
  act(manager, find)
  expect(shown()).toBe(expected)
})
