import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'

/** All code of a folder but its tests. */
export function filesOf(house: string): string[] {
  return readdirSync(house, { recursive: true, encoding: 'utf8' })
    .map(file => file.replaceAll('\\', '/'))
    .filter(file => /\.tsx?$/.test(file) && !file.includes('.test.'))
}

/**
 * `lines`: folders and files from the roof to the ground. A room knows only those below its line: rooms of one line do not
 * know each other.
 */
export function inspect(house: string, files: string[], lines: string[][]) {
  /** `panels/crop` before `panels`, which holds only what lies in none of its rooms. */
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
