import { numberColumn, textColumn } from '../core/columns.ts'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { directionless, isSortKey, orderByName, orderByValue, type SortKey, sortValueOf } from '../images/model/sort.ts'
import { selectImagesById } from '../images/select.ts'
import { selectDefaultSortOrder } from '../preferences/select.ts'
import { ProjectStatus } from '../projects/model/project.ts'
import { selectImagesProject } from '../projects/select.ts'

/**
 * Returns the project's own sort option, or else the preference. A later version may have stored an option that this
 * one does not know.
 */
export function selectSortOption({ images, preferences }: RootState): SortKey {
  const chosen = images.sortOption
  if (chosen && isSortKey(chosen)) return chosen
  const usual = selectDefaultSortOrder({ preferences })
  return isSortKey(usual) ? usual : 'sceneRank'
}

/**
 * Returns the field that orders images by time. Until all capture times are read, this is the order that the engine
 * guessed, or else the file name.
 */
export function selectCaptureTimeSortField(state: RootState): 'captureTimestamp' | 'pseudoCaptureIndex' | 'filename' {
  if ((selectImagesProject(state)?.status ?? 0) & ProjectStatus.MetadataRead) return 'captureTimestamp'
  const first = selectImagesById(state).buckets[0]?.[0]
  return first?.pseudoCaptureIndex == null ? 'filename' : 'pseudoCaptureIndex'
}
export const selectEffectiveSortOption = (state: RootState): SortKey => effective(state, selectSortOption(state))

function effective(state: RootState, key: SortKey): SortKey {
  if (directionless(key) !== 'captureTime') return key
  const field = selectCaptureTimeSortField(state)
  if (field === 'captureTimestamp') return key
  if (field === 'filename') return field
  return key === 'captureTime' ? 'pseudoCaptureTime' : 'pseudoCaptureTimeReverse'
}

const filenames = textColumn((image: Asset) => image.filename)
const ranks = numberColumn<Asset, undefined, Float64Array>(Float64Array, sortValueOf.sceneRank)
const captureTimes = numberColumn<Asset, undefined, Float64Array>(Float64Array, sortValueOf.captureTime)
const pseudoCaptureTimes = numberColumn<Asset, undefined, Float64Array>(Float64Array, sortValueOf.pseudoCaptureTime)
const values = { sceneRank: ranks, captureTime: captureTimes, pseudoCaptureTime: pseudoCaptureTimes }
const orders = {
  filename: memoize(orderByName),
  sceneRank: memoize(orderByValue),
  captureTime: memoize(orderByValue),
  pseudoCaptureTime: memoize(orderByValue),
}
const reversed = memoize((order: Uint32Array) => order.toReversed())

/**
 * Returns the places of all images in order, without filters and scenes. Images do not move with each capture time that
 * is read: until all are read, the substitute is used.
 */
export function selectOrderOfAll(state: RootState, sortKey: SortKey): Uint32Array {
  const images = selectImagesById(state)
  const key = effective(state, sortKey)
  const direct = directionless(key)
  const names = filenames(images, undefined)
  const order =
    direct === 'filename' ? orders.filename(names) : orders[direct](values[direct](images, undefined), names)
  return key === direct ? order : reversed(order)
}

/** Returns the rank of each image within its scene, indexed by place. */
export const selectSceneRanks = (state: RootState): Float64Array => ranks(selectImagesById(state), undefined)
