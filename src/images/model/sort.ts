import { allPlaces } from '../../core/columns.ts'
import type { Asset } from './image.ts'

const sortKeys = [
  'sceneRank',
  'captureTime',
  'captureTimeReverse',
  'pseudoCaptureTime',
  'pseudoCaptureTimeReverse',
  'filename',
] as const
export type SortKey = (typeof sortKeys)[number]
export const isSortKey = (key: string): key is SortKey => (sortKeys as readonly string[]).includes(key)

/** The values by which images are sorted. A missing number is Infinity, so that it sorts last and equals itself. */
export const sortValueOf = {
  sceneRank: (image: Asset) => numberOr(image.firstPassPlusResult?.sceneRank ?? image.sceneRank),
  captureTime: (image: Asset) => numberOr(image.captureTimestamp),
  pseudoCaptureTime: (image: Asset) => numberOr(image.pseudoCaptureIndex),
} as const

function numberOr(value: number | null | undefined): number {
  return Number.isFinite(value) ? value! : Number.POSITIVE_INFINITY
}

/** One collator serves all names, because `localeCompare` with options makes a new one each time. */
const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })
export const compareFilenames = (a = '', b = ''): number => (a === b ? 0 : (byNumber(a, b) ?? collator.compare(a, b)))

/**
 * Compares names that differ only in their number, as those of one camera do; undefined for others. This sorts 50,000
 * names ten times faster than the collator.
 */
function byNumber(a: string, b: string): number | undefined {
  if (a.length !== b.length) return undefined
  let at = 0
  while (a.charCodeAt(at) === b.charCodeAt(at)) at++
  let end = at
  while (isDigit(a, end) && isDigit(b, end)) end++
  const isWholeNumber = end > at && !isDigit(a, end) && !isDigit(b, end)
  return isWholeNumber ? a.charCodeAt(at) - b.charCodeAt(at) : undefined
}

function isDigit(text: string, at: number): boolean {
  const code = text.charCodeAt(at)
  return code >= 48 && code <= 57
}

/** Sorts places by value, then by file name. Equal names stay in the engine's order. */
export function orderByValue(values: Float64Array, names: readonly string[]): Uint32Array {
  return sortedPlaces(values.length, (a, b) => {
    const x = values[a]!
    const y = values[b]!
    return x < y ? -1 : x > y ? 1 : compareFilenames(names[a], names[b])
  })
}

export function orderByName(names: readonly string[]): Uint32Array {
  return sortedPlaces(names.length, (a, b) => compareFilenames(names[a], names[b]))
}

function sortedPlaces(length: number, compare: (a: number, b: number) => number): Uint32Array {
  return new Uint32Array([...allPlaces(length)].sort(compare))
}

/** Returns the sort key without its direction. */
export function directionless(key: SortKey): 'filename' | keyof typeof sortValueOf {
  if (key === 'captureTimeReverse') return 'captureTime'
  return key === 'pseudoCaptureTimeReverse' ? 'pseudoCaptureTime' : key
}
