import { expect, test } from 'vitest'
import { clickSelection, type ThumbnailPress } from './clickSelection.ts'

const displayed = {
  length: 8,
  idAt: (index: number) => 'ABCDEFGH'[index],
  indexOf: (id: string) => 'ABCDEFGH'.indexOf(id),
}
const scene = (id: string) => ('BCD'.includes(id) ? ['D', 'B', 'C'] : undefined)

const none = {}
const ctrl = { ctrl: true }
const shift = { shift: true }
const both = { ctrl: true, shift: true }
const menu = { isContextMenu: true }

test.each<[string, string, ThumbnailPress, string, string, string | null]>([
  ['a click selects one', 'A ABC', none, 'D', 'scenes', 'D D'],
  ['a click on the active image keeps the others', 'A ABC', none, 'A', 'scenes', null],
  ['the context menu keeps the selection', 'A ABC', menu, 'B', 'scenes', null],
  ['the context menu of another image selects that one', 'A ABC', menu, 'D', 'scenes', 'D D'],
  ['Ctrl adds at the end', 'C CB', ctrl, 'A', 'scenes', 'C CBA'],
  ['Ctrl takes away', 'A ABC', ctrl, 'B', 'scenes', 'A AC'],
  ['Ctrl on the active image makes the next selected one active', 'B BCA', ctrl, 'B', 'scenes', 'C CA'],
  ['Ctrl on the last one makes the one before it active', 'C ABC', ctrl, 'C', 'scenes', 'B AB'],
  ['Ctrl keeps the only selected image', 'A A', ctrl, 'A', 'scenes', null],
  ['Shift selects from the first selected image', 'F HF', shift, 'C', 'scenes', 'F CDEF'],
  ['Shift selects up to an image', 'B BD', shift, 'E', 'scenes', 'B BCDE'],
  ['Shift selects one image if the selected ones are hidden', 'Z Z', shift, 'C', 'scenes', 'Z C'],
  ['Ctrl and Shift select the scene in its order', 'A A', both, 'B', 'scenes', 'B DBC'],
  ['Ctrl and Shift do nothing on an image without a scene', 'A A', both, 'F', 'scenes', null],
  ['Ctrl and Shift add one image in the scenes view', 'A A', both, 'B', 'no scenes', 'A AB'],
])('%s', (_, before, keys, id, scenes, expected) => {
  const [activeId, selected] = before.split(' ') as [string, string]
  const now = { activeId, selectedIds: [...selected] }
  const next = clickSelection(id, keys, displayed, now, scenes === 'scenes' ? scene : undefined)
  expect(next && `${next.activeId} ${next.selectedIds.join('')}`).toBe(expected)
})
