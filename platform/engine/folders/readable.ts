import { createHash } from 'node:crypto'
import { mkdirSync, symlinkSync } from 'node:fs'
import { homedir } from 'node:os'
import { extname, join } from 'node:path'
import { bytesOf } from '../../disk.ts'

/** Returns a path for programs and libraries that take only text: a link, if the file's own name is not valid text. */
export function readable(path: string): string {
  const file = bytesOf(path)
  if (typeof file === 'string') return path
  const links = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'orvelle-quorrin', 'names')
  const link = join(links, createHash('sha256').update(file).digest('hex').slice(0, 32) + extname(path))
  try {
    mkdirSync(links, { recursive: true, mode: 0o700 })
    symlinkSync(file, link)
  } catch {} // the link exists already
  return link
}
