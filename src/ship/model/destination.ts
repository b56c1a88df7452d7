import { separatorOf } from '../../core/fileNames.ts'
import type { DestinationRelationship } from './formValues.ts'

/** Returns where a folder is in relation to the folder of the shoot. */
export function computeDestinationRelationship(destination: string, source: string): DestinationRelationship {
  const to = foldersOf(destination)
  const from = foldersOf(source)
  const isBelow = (folder: readonly string[], other: readonly string[]) =>
    other.length <= folder.length && other.every((name, depth) => name === folder[depth])
  if (isBelow(to, from)) return to.length === from.length ? 'self' : 'child'
  if (to.length === from.length - 1 && isBelow(from, to)) return 'parent'
  return to.length === from.length && isBelow(to, from.slice(0, -1)) ? 'sibling' : 'none'
}

const foldersOf = (path: string) => path.split(separatorOf(path)).filter(Boolean)
