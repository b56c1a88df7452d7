import { HEIF_EXTENSIONS, JPEG_EXTENSIONS, RAW_EXTENSIONS } from '../../platform/engine/contract.ts'

/** Raw files first, then what cameras write beside them, then side files. */
export const KNOWN_FILE_TYPE_ORDER = [...RAW_EXTENSIONS, ...JPEG_EXTENSIONS, ...HEIF_EXTENSIONS, 'XMP']

/** Paths come from the machine that the files lie on: its separator shows in how an absolute path begins. */
export function separatorOf(path: string): '/' | '\\' {
  return path.startsWith('/') || !path.includes('\\') ? '/' : '\\'
}

export function lastSegment(path: string): string {
  const separator = separatorOf(path)
  let end = path.length
  while (end > 0 && path[end - 1] === separator) end--
  return path.slice(path.lastIndexOf(separator, end - 1) + 1, end)
}

/** What the photographer reads below an image: "IMG_0001.CR3+JPG". */
export function displayFilename(path: string, fileTypes: readonly string[], excluded = SIDE_FILES): string {
  return `${lastSegment(path)}.${shownTypes(fileTypes, excluded)}`
}
const SIDE_FILES: readonly string[] = ['SIDECAR', 'XMP']

function shownTypes(fileTypes: readonly string[], excluded: readonly string[]): string {
  const shown = fileTypes.filter(type => !excluded.includes(type.toUpperCase()))
  if (shown.length > 1) shown.sort((a, b) => typeOrder(a) - typeOrder(b))
  return shown.join('+')
}

function typeOrder(type: string): number {
  const order = KNOWN_FILE_TYPE_ORDER.indexOf(type.toUpperCase())
  return order < 0 ? KNOWN_FILE_TYPE_ORDER.length : order
}

/** Views shorten the start of a long name and always show its end. */
export function splitFilenameForDisplay(
  name: string,
  tail = 14,
): { filenameStart: string; filenameEnd: string | null } {
  return name.length <= tail
    ? { filenameStart: name, filenameEnd: null }
    : { filenameStart: name.slice(0, -tail), filenameEnd: name.slice(-tail) }
}
