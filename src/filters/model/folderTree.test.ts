/*
 * Checks the folder menu from counts to lines, with depth, order and the keys that a click
 * affects, and the short labels of buttons.
 */
import { expect, test } from 'vitest'
import { folderLabel, folderLines, folderTree } from './folderTree.ts'

const linesOf = (counts: Record<string, number>) => folderLines(folderTree(new Map(Object.entries(counts))))

test('a folder on the third level includes everything below it, and folders without photographs lead to others', () => {
  // 'Camera A' has 2 photographs and 'raw' below it has 5, which gives 7 and one subfolder.
  expect(
    linesOf({ '/Wedding/Day1/Camera A/raw': 5, '/Wedding/Day1/Camera A': 2 }).map(
      ({ name, depth, fileCount, subFolderCount }) => [name, depth, fileCount, subFolderCount],
    ),
  ).toEqual([
    ['Wedding', 0, 0, 0],
    ['Day1', 1, 0, 0],
    ['Camera A', 2, 7, 1],
  ])
  // A folder's own key follows the keys below it.
  expect(linesOf({ '/W/a/b/c': 1, '/W/a/b': 1 }).at(-1)!.keys).toEqual(['/W/a/b/c', '/W/a/b'])
})

test('numbered folders are sorted by number and come before the others', () => {
  // Compared as text, '12' would come before '7'.
  const names = linesOf({ '/W/Extras': 1, '/W/12': 1, '/W/7': 1 }).map(({ name }) => name)
  expect(names).toEqual(['W', '7', '12', 'Extras'])
})

test('a button shows the folder without the name of the shoot, or the shoot itself', () => {
  expect(['/Wedding/Day1/Camera A', '/Wedding', '\\Wedding\\Day1'].map(folderLabel)).toEqual([
    'Day1/Camera A',
    'Wedding',
    'Day1',
  ])
})
