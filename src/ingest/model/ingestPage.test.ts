/*
 * Runs real actions through the ingest reducer and checks what the selectors and the payload make
 * of the resulting state. Origins are requested and then listed, folders are chosen, and
 * photographs are marked by their index in a shared array of marks. Two small tests at the end
 * cover overlapping paths and replaced drives, which need no state.
 */
import { expect, test } from 'vitest'
import type { Drive } from '../../clients/engine/drives.ts'
import {
  addBackupDestination,
  folderChosen,
  type ingestInitialState,
  ingestReducer,
  marksChanged,
  originDeleted,
  originListed,
  originRequested,
  toggleIncludeSubFolders,
  updateDestination,
} from '../state.ts'
import { pathsOverlap } from './backups.ts'
import { ingestPayload } from './payload.ts'
import { activeImages, countMarked, marksAfterClick, onlyMarked, sortedImages } from './selection.ts'
import { compareDrives } from './volumes.ts'

const image = (path: string) => ({ path, filename: path.slice(path.lastIndexOf('/') + 1), types: ['JPG'] })
type Action = Parameters<typeof ingestReducer>[1]
/**
 * Starts with an undefined state, so the reducer supplies its initial one.
 */
const after = (...actions: Action[]) => actions.reduce<ReturnType<typeof ingestReducer>>(ingestReducer, undefined!)
/**
 * The request has to come first, because a listing for an origin that is not in the state is
 * ignored.
 */
const added = (path: string, ...files: string[]) => [
  originRequested({ path }),
  originListed({ path, images: files.map(file => image(`${path}/${file}`)) }),
]
const card = added('/media/EOS', 'top', 'DCIM/100/a', 'DCIM/100/b', 'DCIM/101/c')
const names = ({ origins }: typeof ingestInitialState) => activeImages(origins).map(({ filename }) => filename)
const choose = (path: string, isOneMore = false) => folderChosen({ origin: '/media/EOS', path, isOneMore })

// "/media/EOS/" with its final slash is the folder for photographs at the top level of the card.
// It has no subfolders, so choosing it adds only "top". The results follow the order of the tree,
// not of the clicks. In the last case DCIM contributes nothing, because its photographs are all
// one level deeper.
test.each([
  ['all at first, including those at the top level of the card', [], ['top', 'a', 'b', 'c']],
  ['one folder', [choose('/media/EOS/DCIM/101')], ['c']],
  ['another folder in addition', [choose('/media/EOS/DCIM/101'), choose('/media/EOS/', true)], ['top', 'c']],
  [
    'a folder replaces those inside it',
    [choose('/media/EOS/DCIM/101'), choose('/media/EOS/DCIM', true)],
    ['a', 'b', 'c'],
  ],
  ['without those in subfolders', [toggleIncludeSubFolders('/media/EOS')], ['top']],
])('the photographs of the chosen folders: %s', (_, actions, shown) => {
  expect(names(after(...card, ...actions))).toEqual(shown)
})

test('a folder and one inside it can both be chosen if subfolders are not included', () => {
  const folder = added('/shoots', 'a', 'best/b', 'best/web/c')
  const alone = toggleIncludeSubFolders('/shoots')
  // The file c is two levels down, so it is missing until its own folder is chosen.
  expect(names(after(...folder, alone))).toEqual(['a', 'b'])
  // The parent folder stays chosen: a folder replaces those inside it only while subfolders are
  // included.
  const oneMore = folderChosen({ origin: '/shoots', path: '/shoots/best/web', isOneMore: true })
  expect(names(after(...folder, alone, oneMore))).toEqual(['a', 'b', 'c'])
})

test('a folder on a card that is also listed adds no photographs twice, and removes none when it is removed', () => {
  const both = after(...card, ...added('/media/EOS/DCIM', '100/a', '100/b', '101/c'))
  expect(names(both)).toEqual(['top', 'a', 'b', 'c'])
  // Position 1 is "a", which both origins contain.
  const one = activeImages(both.origins).slice(1, 2)
  const chosen = ingestReducer(both, marksChanged(onlyMarked(one, both.marks)))
  const settings = { destination: '/shoots/ana', dontIncludeDuplicates: false, renameFiles: false }
  // There is one order for each origin, but the shared photograph may be in only one of them, or
  // it would be copied twice.
  expect(ingestPayload(chosen, settings).orders.map(({ paths }) => paths)).toEqual([['/media/EOS/DCIM/100/a'], []])
  // The mark has to survive, because the remaining origin still contains the photograph.
  const left = ingestReducer(chosen, originDeleted('/media/EOS'))
  expect([names(left), countMarked(activeImages(left.origins), left.marks)]).toEqual([['a', 'b', 'c'], 1])
})

test('a listing that arrives after its card was removed is ignored, and another destination resets the backups', () => {
  const [requested, listed] = card
  const gone = after(requested!, originDeleted('/media/EOS'))
  // Compares by identity: the late listing must leave the very same state object.
  expect(ingestReducer(gone, listed!)).toBe(gone)
  expect(after(addBackupDestination('/b'), addBackupDestination('/b')).backups).toEqual(['/b'])
  expect(after(addBackupDestination('/b'), updateDestination('/c')).backups).toEqual([])
})

// In the third case 2 and 8 are equally far from 5, so the range goes to the earlier one and fills
// 2 to 5, while 8 keeps its mark.
test.each([
  ['one more', [], 3, false, [3]],
  ['one less', [1, 3], 3, false, [1]],
  ['everything up to the nearest one, and the earlier one of two', [2, 8], 5, true, [2, 3, 4, 5, 8]],
  ['only itself if nothing is marked', [], 4, true, [4]],
])('a click marks %s', (_, marked, position, isRange, expected) => {
  // Spreading the string gives ten files named 0 to 9, so names and positions agree.
  const { origins, marks } = after(...added('/a', ...'0123456789'))
  const images = sortedImages(activeImages(origins), 'asc')
  const before = onlyMarked(
    images.all.filter((_, at) => marked.includes(at)),
    marks,
  )
  const next = marksAfterClick(before, position, images, isRange)
  // Marks are stored by the `mark` of a photograph, not by its position on the page, so they are
  // translated back to positions here.
  expect(images.all.flatMap(({ mark }, at) => (next[mark] ? at : []))).toEqual(expected)
})

// Paths are compared by whole segments: a slash at the end makes no difference, and "bc" is not
// inside "b".
test.each([
  ['/a/b', '/a/b/c', true],
  ['/a/b/', '/a/b', true],
  ['/a/b', '/a/bc', false],
])('%s and %s overlap: %s', (one, other, expected) => expect(pathsOverlap(one, other)).toBe(expected))

test('a card that replaces another one with the same name is a new card', () => {
  const drive = (mountPoint: string, driveVolumeUuid: string) => ({ mountPoint, driveVolumeUuid }) as Drive
  const [disk, first, second] = [drive('/disk', 'd'), drive('/EOS', '1'), drive('/EOS', '2')]
  // Both cards are mounted at /EOS, so only the volume's UUID tells them apart. The unchanged disk
  // is in neither list.
  expect(compareDrives([disk, first], [disk, second])).toEqual({ gone: [first], come: [second] })
})
