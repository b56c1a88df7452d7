import { expect, test } from 'vitest'
import type { ThumbnailPress } from './clickSelection.ts'
import { sceneClickSelection } from './sceneClickSelection.ts'

const scenes = ['ab', 'cde', 'f', 'gh']
const all = scenes.join('')
const spanOf = (scene: string) => ({ first: all.indexOf(scene), last: all.indexOf(scene) + scene.length })
const displayed = {
  length: all.length,
  idAt: (position: number) => all[position],
  indexOf: (id: string) => all.indexOf(id),
  sceneAt: (position: number) => spanOf(scenes.find(scene => scene.includes(all[position]!))!),
}

const ctrl = { ctrl: true }
const shift = { shift: true }
const menu = { isContextMenu: true }

test.each<[string, string, ThumbnailPress, string, string | null]>([
  ['a click goes to the first image', 'a a', {}, 'cde', 'c c'],
  ['a click changes nothing if the first image of the scene is active', 'c cd', {}, 'cde', null],
  ['Ctrl adds a scene before all others', 'a ad', ctrl, 'cde', 'a cdea'],
  ['Ctrl takes a whole scene away', 'a abcde', ctrl, 'cde', 'a ab'],
  ['Ctrl takes the active image away, and the next selected one becomes active', 'd cdeg', ctrl, 'cde', 'g g'],
  ['Ctrl keeps the only selected scene', 'c cde', ctrl, 'cde', null],
  ['Shift selects the whole scenes in between', 'd d', shift, 'gh', 'd cdefgh'],
  ['Shift keeps scenes on the other side', 'g g', shift, 'ab', 'g abcdefgh'],
  ['Shift selects one scene if nothing is selected', 'a ', shift, 'f', 'a f'],
  ['the context menu of a selected scene keeps the selection', 'a abcde', menu, 'cde', null],
  ['the context menu of another scene selects its first image', 'a abc', menu, 'cde', 'c c'],
])('%s', (_, before, press, scene, expected) => {
  const [activeId, selected = ''] = before.split(' ') as [string, string]
  const next = sceneClickSelection(spanOf(scene), press, displayed, { activeId, selectedIds: [...selected] })
  expect(next && `${next.activeId} ${next.selectedIds.join('')}`).toBe(expected)
})
