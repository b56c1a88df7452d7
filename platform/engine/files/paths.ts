import { basename, isAbsolute, normalize, sep } from 'node:path'
import { text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'

/** Checks the path that a page wants an image to have, without extension, and returns it. */
export function fullPathOf(given: unknown): string {
  const path = text(given, 'path')
  if (!isAbsolute(path) || path.split(/[/\\]/).includes('..'))
    throw new Refusal(400, 'This is not the full path of an image', { detail: path })
  // Scans skip hidden files, so the image would disappear.
  const name = path.endsWith('/') || path.endsWith(sep) ? '' : basename(path)
  if (!name.trim() || name.startsWith('.')) throw new Refusal(400, 'Images cannot get this name', { detail: path })
  return normalize(path)
}
