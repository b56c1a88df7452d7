import type { Asset } from '../../../images/model/image.ts'

/** The images that a dialog is about. */
export interface ImageSetOption {
  /** "all", "filtered", "selected", or the serial of a camera. */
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

/** Of several photographs that are selected somebody means those; of one, or of all, the whole shoot. */
export const initialImageSet = ({ filtered, selected }: Counts, isForSelection = false): 'selected' | 'all' =>
  isForSelection || (selected > 1 && selected < filtered) ? 'selected' : 'all'

/** In the order in which they were taken; those without a time last. */
export const inCaptureOrder = (images: Iterable<Asset>): Asset[] =>
  [...images].sort((a, b) => timeOf(a) - timeOf(b) || 0)
const timeOf = ({ captureTimestamp }: Asset) => captureTimestamp ?? Number.MAX_SAFE_INTEGER
