import { lastPathSegment, separatorOf } from '../../core/fileNames.ts'
import type { MarkedImage } from './cardImages.ts'

/** A folder on a card, as shown in the tree. */
export interface CardFolder {
  path: string
  name: string
  folders: readonly CardFolder[]
  /** The photographs directly in the folder. */
  images: readonly MarkedImage[]
  /** The number of photographs, including those in subfolders. */
  count: number
}

const folderOf = (path: string) => path.slice(0, path.lastIndexOf(separatorOf(path)))

/**
 * Builds the tree of folders that contain photographs, starting with those directly in the origin. Photographs at the
 * top level of a card get a folder of their own, whose path ends with a separator and which has no subfolders.
 */
export function buildOriginFolderTree(origin: string, images: readonly MarkedImage[]): CardFolder[] {
  const separator = separatorOf(origin)
  const top = origin.endsWith(separator) ? origin.slice(0, -1) : origin
  const inFolders = Map.groupBy(images, ({ path }) => folderOf(path))
  const below = new Map<string, Set<string>>()
  for (let folder of inFolders.keys())
    for (; folder.length > top.length; folder = folderOf(folder)) {
      const above = folderOf(folder)
      const siblings = below.get(above)
      if (siblings?.has(folder)) break
      if (siblings) siblings.add(folder)
      else below.set(above, new Set([folder]))
    }
  const describe = (path: string): CardFolder => {
    const folders = [...(below.get(path) ?? [])].map(describe)
    const images = inFolders.get(path) ?? []
    const count = folders.reduce((sum, { count }) => sum + count, images.length)
    return { path, name: lastPathSegment(path), folders, images, count }
  }
  const atTop = inFolders.get(top)
  const own = atTop && {
    path: top + separator,
    name: lastPathSegment(top) || top + separator,
    folders: [],
    images: atTop,
    count: atTop.length,
  }
  return [...(own ? [own] : []), ...[...(below.get(top) ?? [])].map(describe)]
}

const isAbove = (folder: string, other: string) => other.startsWith(folder + separatorOf(folder))

/**
 * Returns the chosen folders after a click. If a folder includes its subfolders, none of these is chosen separately.
 */
export function chooseFolder(
  chosen: ReadonlySet<string>,
  path: string,
  { isOneMore, includeSubfolders }: { isOneMore: boolean; includeSubfolders: boolean },
): ReadonlySet<string> {
  if (!isOneMore) return new Set([path])
  const others = [...chosen].filter(other => other !== path)
  if (chosen.has(path)) return new Set(others)
  const isCovered = (other: string) => includeSubfolders && (isAbove(other, path) || isAbove(path, other))
  return new Set([...others.filter(other => !isCovered(other)), path])
}

export const isInChosenFolder = (chosen: ReadonlySet<string>, path: string) =>
  [...chosen].some(folder => isAbove(folder, path))

/** Returns the photographs of the chosen folders, with those of their subfolders if requested. */
export function imagesOfFolders(
  folders: readonly CardFolder[],
  chosen: ReadonlySet<string>,
  includeSubfolders: boolean,
): MarkedImage[] {
  return folders.flatMap(folder => {
    const isChosen = chosen.has(folder.path)
    if (isChosen && includeSubfolders) return allImages(folder)
    return [...(isChosen ? folder.images : []), ...imagesOfFolders(folder.folders, chosen, includeSubfolders)]
  })
}

const allImages = ({ images, folders }: CardFolder): MarkedImage[] => [...images, ...folders.flatMap(allImages)]
