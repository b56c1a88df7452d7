import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'

/** Returns all code files of a folder, except for tests. */
export function filesOf(house: string): string[] {
  return readdirSync(house, { recursive: true, encoding: 'utf8' })
    .map(file => file.replaceAll('\\', '/'))
    .filter(file => /\.tsx?$/.test(file) && !file.includes('.test.'))
}

/**
 * Finds files without a room, and imports that are not allowed. `lines` lists the rooms from top to bottom. A room may
 * import only from the lines below its own.
 */
export function inspect(house: string, files: string[], lines: string[][]) {
  /** Longer paths come first, because `panels` contains only the files that are not in `panels/crop` and the like. */
  const rooms = lines.flat().sort((one, other) => other.length - one.length)
  const roomOf = (path: string) => rooms.find(room => path === room || path.startsWith(`${room}/`))
  const lineOf = (path: string) => lines.findIndex(line => line.includes(roomOf(path)!))
  const isAllowed = (from: string, to: string) =>
    to.startsWith('..') || roomOf(from) === roomOf(to) || lineOf(from) < lineOf(to)
  const importsOf = (file: string) =>
    [...readFileSync(join(house, file), 'utf8').matchAll(/(?:from |import |import\()'(\.[^']+)'/g)].map(([, path]) =>
      normalize(join(dirname(file), path!)).replaceAll('\\', '/'),
    )
  return {
    withoutRoom: files.filter(file => !roomOf(file)),
    notBelow: files.flatMap(file =>
      importsOf(file)
        .filter(path => !isAllowed(file, path))
        .map(path => `${file} → ${path}`),
    ),
  }
}
