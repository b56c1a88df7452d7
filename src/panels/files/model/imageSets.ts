import type { Asset } from '../../../images/model/image.ts'

/** A set of images that a dialog offers. */
export interface ImageSetOption {
  /** "all", "filtered", "selected", or the serial number of a camera. */
  value: string
  type: 'all' | 'filtered' | 'selected' | 'camera'
  model?: string
  count: number
}

interface Counts {
  all: number
  filtered: number
  selected: number
  cameras: readonly { serial: string; model: string; count: number }[]
}

export function buildImageSetOptions({ all, filtered, selected, cameras }: Counts): ImageSetOption[] {
  const options: ImageSetOption[] = [
    { value: 'all', type: 'all', count: all },
    { value: 'filtered', type: 'filtered', count: filtered },
    { value: 'selected', type: 'selected', count: selected },
  ]
  if (cameras.length < 2) return options
  return [
    ...options,
    ...cameras.map(({ serial, ...camera }) => ({ value: serial, type: 'camera' as const, ...camera })),
  ]
}

/**
 * Returns the set that a dialog starts with: the selection if it has several photographs but not all, or else the whole
 * shoot.
 */
export const initialImageSet = ({ filtered, selected }: Counts, isForSelection = false): 'selected' | 'all' =>
  isForSelection || (selected > 1 && selected < filtered) ? 'selected' : 'all'

/** Sorts images by capture time. Those without a time come last. */
export const inCaptureOrder = (images: Iterable<Asset>): Asset[] =>
  [...images].sort((a, b) => timeOf(a) - timeOf(b) || 0)
const timeOf = ({ captureTimestamp }: Asset) => captureTimestamp ?? Number.MAX_SAFE_INTEGER
