import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, symlinkSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, dirname, extname, join } from 'node:path'

/** Stands in a name for what is no text. */
const UNKNOWN = '\uFFFD'

/**
 * A path by which the file can be read. Old systems and archives leave names on Linux that are no text: no program that
 * gets them as one finds the file. For those there is a link with a name of its own.
 */
export function readable(path: string): string {
  if (process.platform !== 'linux' || !path.includes(UNKNOWN)) return path
  try {
    const file = findInBytes(path)
    const links = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'orvelle-quorrin', 'names')
    const link = join(links, createHash('sha256').update(file).digest('hex').slice(0, 32) + extname(path))
    mkdirSync(links, { recursive: true, mode: 0o700 })
    try {
      symlinkSync(file, link)
    } catch {} // it is there
    return link
  } catch {
    return path // it has gone
  }
}

function findInBytes(path: string): Buffer {
  if (!path.includes(UNKNOWN)) return Buffer.from(path)
  const folder = findInBytes(dirname(path))
  const name = readdirSync(folder, { encoding: 'buffer' }).find(name => name.toString() === basename(path))
  if (!name) throw new Error(`There is no ${path}`)
  return Buffer.concat([folder, Buffer.from('/'), name])
}
