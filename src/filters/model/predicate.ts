import type { Asset } from '../../viewer/model/image.ts'
import type { Filters } from './filter.ts'

export type ImagePredicate = (image: Asset) => boolean
export function buildFilterPredicate(filters: Filters): ImagePredicate {
  const ratings = filters.SHOW_BY_RATING?.param
  return image => !ratings?.length || ratings.includes(image.rating)
}
