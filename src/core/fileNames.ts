import {
  HEIF_EXTENSIONS,
  JPEG_EXTENSIONS,
  RAW_EXTENSIONS,
  SIDE_FILE_EXTENSIONS,
} from '../../platform/engine/contract.ts'

/** RAW files first, then the other pictures that cameras write, then side files. */
export const KNOWN_FILE_TYPE_ORDER = [
  ...RAW_EXTENSIONS,
  ...JPEG_EXTENSIONS,
  ...HEIF_EXTENSIONS,
  ...SIDE_FILE_EXTENSIONS,
]

/**
 * Returns the separator of a path. Paths come from the machine that holds the files: the start of an absolute path
 * shows which kind it is.
 */
export function separatorOf(path: string): '/' | '\\' {
  return path.startsWith('/') || !path.includes('\\') ? '/' : '\\'
}

export function lastPathSegment(path: string): string {
  const separator = separatorOf(path)
  let end = path.length
  while (end > 0 && path[end - 1] === separator) end--
  return path.slice(path.lastIndexOf(separator, end - 1) + 1, end)
}

/** Returns the card or disk that a path lies on, as far as the path shows it. */
export function volumeRootOfPath(path: string): string {
  return path.match(/^([a-z]:\\|\/Volumes\/[^/]+(?=\/))/i)?.[0] ?? path
}

/** Shortens a folder's path so that it fits into a toast: "Backup/…/2024". */
export function shortenFolderPath(path: string): string {
  const [separator, root] = [separatorOf(path), volumeRootOfPath(path)]
  const [volume, name] = [lastPathSegment(root), lastPathSegment(path)]
  if (!volume || volume === name) return name
  const isBelowOthers = path.slice(root.length).split(separator).filter(Boolean).length > 1
  return [volume, ...(isBelowOthers ? ['…'] : []), name].join(separator)
}

/** Returns the file name that is shown below an image: "IMG_0001.CR3+JPG". */
export function displayFilename(path: string, fileTypes: readonly string[], excluded = SIDE_FILES): string {
  return `${lastPathSegment(path)}.${shownTypes(fileTypes, excluded)}`
}
const SIDE_FILES: readonly string[] = ['SIDECAR', ...SIDE_FILE_EXTENSIONS]

function shownTypes(fileTypes: readonly string[], excluded: readonly string[]): string {
  if (fileTypes.length === 1 && !excluded.includes(fileTypes[0]!.toUpperCase())) return fileTypes[0]!
  const shown = fileTypes.filter(type => !excluded.includes(type.toUpperCase()))
  if (shown.length > 1) shown.sort((a, b) => typeOrder(a) - typeOrder(b))
  return shown.join('+')
}

function typeOrder(type: string): number {
  const order = KNOWN_FILE_TYPE_ORDER.indexOf(type.toUpperCase())
  return order < 0 ? KNOWN_FILE_TYPE_ORDER.length : order
}

/** Splits a name in two: views shorten the start of a long name and always show its end. */
export function splitFilenameForDisplay(
  name: string,
  tail = 14,
): { filenameStart: string; filenameEnd: string | null } {
  const signs = signsOf(name)
  return signs.length <= tail
    ? { filenameStart: name, filenameEnd: null }
    : { filenameStart: join(signs.slice(0, -tail)), filenameEnd: join(signs.slice(-tail)) }
}

/** Cuts out the middle of a text that is longer than `length`. */
export function truncateMiddle(text: string, length = 20, keptEnd = 9): string {
  const signs = signsOf(text)
  if (signs.length <= length) return text
  return `${join(signs.slice(0, Math.max(0, length - keptEnd - 3)))}...${join(signs.slice(signs.length - keptEnd))}`
}

/**
 * Splits a text into the signs that a reader sees. One sign can be several characters: an emoji, or a letter with its
 * accent.
 */
const signsOf = (text: string): string | string[] =>
  /^[ -~]*$/.test(text) ? text : Array.from(segmenter.segment(text), ({ segment }) => segment)
const join = (signs: string | string[]) => (typeof signs === 'string' ? signs : signs.join(''))
const segmenter = new Intl.Segmenter()

/** Whether a path lies on a memory card or on a disk other than the system's. */
export const isExternalVolumePath = (path: string) => /^(\/Volumes|[D-Z]:)/i.test(path)

/** Ranks RAW before JPEG and HEIF. Other types get 0: they are not shipped by themselves. */
function fileTypeRank(type: string): 0 | 1 | 2 {
  const name = type.toUpperCase()
  if (RAW_EXTENSIONS.includes(name)) return 2
  return JPEG_EXTENSIONS.includes(name) || HEIF_EXTENSIONS.includes(name) ? 1 : 0
}

/** Returns the path of the file that stands for an image when it is shipped or copied. */
export function shippingFilePath({
  path,
  fileTypes,
}: {
  path: string
  fileTypes: readonly string[]
}): string | undefined {
  const [type] =
    fileTypes.length === 1
      ? fileTypes
      : fileTypes.filter(fileTypeRank).sort((a, b) => fileTypeRank(b) - fileTypeRank(a))
  return type && `${path}.${type}`
}
