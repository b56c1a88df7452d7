/*
 * Turns the images in the state into the lines of the folder menu. Images are grouped by folder
 * key, the groups are counted, and the counts go through a tree into lines. Both exported
 * selectors start from the same counts.
 */
import { type Groups, groupColumn } from '../core/columns.ts'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { selectImagesById } from '../images/select.ts'
import { selectImagesProject } from '../projects/select.ts'
import { folderKeyOf } from './model/folder.ts'
import { folderLines, folderTree } from './model/folderTree.ts'

const folders = groupColumn((image: Asset, projectPath: string | undefined) => folderKeyOf(image.path, projectPath))

const counts = memoize(({ of, names }: Groups): ReadonlyMap<string, number> => {
  const counts = new Uint32Array(names.length)
  // A negative number stands for no folder, so it must not be used as an index.
  for (const folder of of) if (folder >= 0) counts[folder]!++
  return new Map(names.map((name, folder) => [name, counts[folder]!] as const).filter(([, count]) => count))
})
/** Returns how many photographs are directly in each folder, keyed as in the folder filter. */
const selectFolderCounts = (state: RootState): ReadonlyMap<string, number> =>
  counts(folders(selectImagesById(state), selectImagesProject(state)?.path))
/**
 * Folders without photographs of their own are not in the map, so a shoot whose photographs all
 * lie in '/W/a' gives false.
 */
export const selectHasSubfolders = (state: RootState): boolean => selectFolderCounts(state).size > 1

const lines = memoize((counts: ReadonlyMap<string, number>) => folderLines(folderTree(counts)))
export const selectFolderLines = (state: RootState) => lines(selectFolderCounts(state))
