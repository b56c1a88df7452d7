import { shippingFilePath } from '../core/fileNames.ts'
import type { RootState } from '../core/store.ts'
import { isRawImage } from '../images/model/image.ts'
import { selectImage } from '../images/select.ts'
import type { ShipFile } from './model/operations.ts'

/** Returns the file to ship for each of these images of the open project. */
export const shipImageList = (state: RootState, imageIds: readonly string[]): ShipFile[] =>
  imageIds.flatMap(id => {
    const image = selectImage(state, id)
    const path = image && shippingFilePath(image)
    return path ? [{ id, path, isRaw: isRawImage(image) }] : []
  })

/** Counts the images directly in the folder. Returns null when there are none or there is no folder. */
export function countTopLevelImages(paths: readonly string[], folder: string | undefined): number | null {
  if (!folder) return null
  const { dirname, relative } = tessaryApi.fileHelper.path
  return paths.filter(path => relative(folder, dirname(path)) === '').length || null
}
