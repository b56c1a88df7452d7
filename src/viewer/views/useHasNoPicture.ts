import { useSyncExternalStore } from 'react'
import type { PictureOf, Pictures } from '../pictures/pictures.ts'

/** The engine could not read the file: its place is marked. */
export function useHasNoPicture(pictures: Pictures, image: PictureOf): boolean {
  return useSyncExternalStore(pictures.onChange, () => pictures.hasFailed(image))
}
