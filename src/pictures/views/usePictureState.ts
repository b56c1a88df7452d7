import { useCallback, useSyncExternalStore } from 'react'
import { initialPreviewState, type StyledPreviewState } from '../../ui/pictures/previewState.ts'
import type { Picture } from '../decode.worker.ts'
import type { PictureOf } from '../imageCacheKey.ts'
import type { Pictures } from '../pictures.ts'

/** Returns the state of a photograph's picture. The best picture so far stays until a better one is ready. */
export function usePictureState(pictures: Pictures, image: PictureOf): StyledPreviewState {
  const picture = usePictures(pictures, image, () => pictures.get(image) ?? pictures.getAny(image.id))
  const hasFailed = useHasNoPicture(pictures, image)
  if (!picture) return hasFailed ? { kind: 'unavailable' } : initialPreviewState
  const shown = { frame: { image: picture.bitmap, rotation: 0 }, frameFor: image.id } // it has been turned already
  return hasFailed || picture === pictures.get(image)
    ? { kind: 'settled', ...shown }
    : { kind: 'standin', awaiting: pictures.hasStyleOf(image) ? 'unstyled' : 'styled', ...shown }
}

/** Returns the picture exactly as requested, or null until it is ready. */
export const usePicture = (pictures: Pictures, image: PictureOf): Picture | null =>
  usePictures(pictures, image, () => pictures.get(image))

/** Whether the engine could not read the file, so that the view has to say so. */
export function useHasNoPicture(pictures: Pictures, image: PictureOf): boolean {
  return usePictures(pictures, image, () => pictures.hasFailed(image))
}

function usePictures<Value>(pictures: Pictures, { id }: PictureOf, read: () => Value): Value {
  const subscribe = useCallback(
    (changed: () => void) => pictures.onChange(imageId => imageId === id && changed()),
    [pictures, id],
  )
  return useSyncExternalStore(subscribe, read)
}
