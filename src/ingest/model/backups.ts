import { separatorOf } from '../../core/fileNames.ts'

export const MOST_BACKUPS = 3

/** Whether the paths are equal, or one is inside the other. */
export function pathsOverlap(one: string, other: string): boolean {
  const [a, b] = [one, other].map(path => path.split(separatorOf(path)).filter(Boolean)) as [string[], string[]]
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a]
  return shorter.every((part, at) => part === longer[at])
}
