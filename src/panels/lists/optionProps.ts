import type { Asset } from '../../images/model/image.ts'

interface ListedImage {
  image: Asset
  /** The position, starting at 1. */
  place: number
  count: number
  isActive: boolean
  isSelected: boolean
}

/** Returns the properties that tell screen readers about a photograph in a list. */
export const optionProps = ({ image, place, count, isActive, isSelected }: ListedImage) =>
  ({
    'aria-selected': isSelected,
    'aria-current': isActive,
    'aria-label': image.filename,
    'aria-posinset': place,
    'aria-setsize': count,
    'data-thumbnail-scene-id': image.sceneId,
  }) as const
