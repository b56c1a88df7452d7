import { createNextState } from '@reduxjs/toolkit'
import { expect, test } from 'vitest'
import type { Tab, TabBarState } from '../tabs.ts'
import { createTabManager, type TabEntityHandler, type TabManager } from './tabManager.ts'

const meta = { trigger: 'test' }

/** Tabs named after their entities: "draft" is one, "hidden" is archived, "gone" does not exist. */
function bar(names: string, active: string | null = null) {
  const tab = (name: string): Tab => ({
    id: name,
    type: name === 'draft' ? 'draft' : 'entity',
    entityType: name === 'draft' ? 'draft-project' : 'project',
    entityId: name,
    route: null,
  })
  let state: TabBarState = { tabs: names.split(' ').filter(Boolean).map(tab), activeTabId: active }
  const told: string[] = []
  const tell = (what: string) => (entity: unknown) => void told.push(`${what} ${entity}`)
  const handler: TabEntityHandler = {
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
      state = createNextState(state, change)
    },
    handlers: { project: handler, 'draft-project': handler },
    home: { onBlur: () => void told.push('home') },
    showRoute: route => void told.push(route),
    track() {},
  })
  const find = (name: string) => state.tabs.find(({ entityId }) => entityId === name) ?? tab(name)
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
const openDraft =
  (options = {}): Act =>
  manager =>
    manager.open({ type: 'draft', entityType: 'draft-project', entityId: 'draft', ...options }, meta)

test.each<[string, string, string | null, Act, string, string[]]>([
  ['opens a shoot at the end', 'a b', 'a', open('c'), 'a b c!', ['open c']],
  ['goes to the tab of a shoot that has one', 'a b', 'a', open('b'), 'a b!', ['blur a', 'focus b']],
  ['opens nothing for a shoot that is gone', 'a', 'a', open('gone'), 'a!', []],
  ['leaves the active tab alone that is opened again', 'a', 'a', open('a'), 'a!', []],
  ['opens behind the photographer', 'a', 'a', open('b', { activate: false, index: 0 }), 'b a!', ['open b']],
  ['keeps one new project', 'a draft', 'draft', openDraft(), 'a draft!', []],
  [
    'begins a new project anew',
    'a draft',
    'draft',
    openDraft({ replaceIfExists: true }),
    'a draft!',
    ['replaced draft', 'replace draft'],
  ],
  [
    'forgets a new project that is left',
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
    'goes to the last tab when the active one is closed',
    'a b c gone',
    'b',
    m => m.closeActive(meta),
    'a c! gone',
    ['close active b', 'focus c'],
  ],
  ['stays when another tab is closed', 'a b c', 'b', (m, f) => m.close(f('c'), meta), 'a b!', ['close c']],
  ['goes home from the only tab', 'a', 'a', m => m.closeActive(meta), '', ['close active a', 'home']],
  ['closes all others', 'a b c', 'a', (m, f) => m.closeOthers(f('b'), meta), 'b!', ['blur a', 'focus b']],
  ['closes all', 'a b c', 'b', m => m.closeAll(meta), '', ['close active b', 'home']],
  ['goes home', 'a b draft', 'b', m => m.blur(meta), 'a b', ['blur b', 'home']],
  ['goes round, past what is hidden', 'a b hidden', 'b', m => m.focusNext(meta), 'a! b hidden', ['blur b', 'focus a']],
  ['goes round backwards', 'a b', 'a', m => m.focusPrevious(meta), 'a b!', ['blur a', 'focus b']],
  ['goes from home to the first', 'a b c', null, m => m.focusNext(meta), 'a! b c', ['focus a']],
  ['goes from home backwards', 'a b c', null, m => m.focusPrevious(meta), 'a b c!', ['focus c']],
  ['marks what changed unseen', 'a b', 'a', m => m.notifyEntityHasUpdates('project', 'b'), 'a! b*', []],
  ['keeps hidden tabs in any order', 'a hidden b', null, (m, f) => m.reorderTabs([f('b'), f('a')]), 'b a hidden', []],
  [
    'drops tabs of what was deleted, and goes home from one',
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
  expect(heard).toEqual(told)
})

test.each<[string, Act, string]>([
  ['clicked', (manager, find) => manager.focus(find('b'), meta), 'a b!'],
  ['next when the active one is closed', manager => manager.closeActive(meta), 'b!'],
])('the dot of a tab goes when it is looked at: %s', (_, act, expected) => {
  const { manager, find, shown } = bar('a b', 'a')
  manager.notifyEntityHasUpdates('project', 'b')
  act(manager, find)
  expect(shown()).toBe(expected)
})
