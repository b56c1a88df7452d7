import { basename, isAbsolute, normalize, sep } from 'node:path'
import { text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'

/** Where a page wants an image to be, without extension. */
export function fullPathOf(given: unknown): string {
  const path = text(given, 'path')
  if (!isAbsolute(path) || path.split(/[/\\]/).includes('..'))
    throw new Refusal(400, 'This is not the full path of an image', { detail: path })
  // Hidden files are no photographs: the next scan would miss it.
  const name = path.endsWith('/') || path.endsWith(sep) ? '' : basename(path)
  if (!name.trim() || name.startsWith('.')) throw new Refusal(400, 'Images cannot get this name', { detail: path })
  return normalize(path)
}
