import { trackInProject } from '../analytics/events/track.ts'
import { getFilesByAssetList } from '../clients/engine/files.ts'
import { shippingFilePath } from '../core/fileNames.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { visibleSelectedImages } from '../filters/selection.ts'
import { renamesFinished } from '../images/runningRenames.ts'
import { selectImage } from '../images/select.ts'
import { writeSideFiles } from '../images/sideFiles.ts'
import { dragPicture } from '../ui/pictures/dragPicture.ts'

/**
 * Returns how many milliseconds a drag may wait for the engine's list of files. With many images, the engine needs
 * longer than anybody would wait.
 */
const longestWaitFor = (count: number) => (count > 100 ? 500 : 3000)

/**
 * Drags the files of the selected and visible images into another program, or only those of this image if it is not one
 * of them.
 */
export async function dragImagesOut(id: string, thumbnail: Element): Promise<void> {
  const state = appStore.getState()
  const selected = visibleSelectedImages(state).map(image => image.id)
  const ids = selected.includes(id) ? selected : [id]
  trackInProject('drag_images_out', { image_ids: ids, image_count: ids.length })
  const picture = dragPicture(thumbnail, ids.length)
  const known = new Promise<string[]>(late => setTimeout(() => late(knownPathsOf(ids)), longestWaitFor(ids.length)))
  const asked = askForPaths(ids)
  // While photographs are being renamed, the paths that the page knows may belong to other photographs.
  tessaryApi.messages.send('ondragstart', await (renamesFinished() ? asked : Promise.race([asked, known])), picture)
}

/**
 * Returns the paths that the page knows. Only files that other programs have put beside the photographs are missing.
 */
function knownPathsOf(ids: readonly string[]): string[] {
  const state = appStore.getState()
  return ids.flatMap(id => {
    const image = selectImage(state, id)
    return image ? image.fileTypes.map(type => `${image.path}.${type}`) : []
  })
}

/**
 * Writes side files with the ratings, so that they go along, and returns all files. If a side file cannot be written,
 * its photograph goes without.
 */
async function askForPaths(ids: readonly string[]): Promise<string[]> {
  const state = appStore.getState()
  const images = ids.flatMap(id => selectImage(state, id) ?? [])
  await writeSideFiles(images.map(image => ({ id: image.id, path: shippingFilePath(image) ?? image.path })))
  const { data, error } = await getFilesByAssetList(ids)
  if (error) log.error('The files to drag could not be listed', JSON.stringify(error))
  return data?.map(({ path }) => path) ?? []
}
