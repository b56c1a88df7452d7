import { trackInProject } from '../analytics/events/track.ts'
import { getFilesByAssetList } from '../clients/engine/files.ts'
import { shippingFilePath } from '../core/fileNames.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectedAndShown } from '../filters/selection.ts'
import { renamesFinished } from '../images/runningRenames.ts'
import { selectImage } from '../images/select.ts'
import { writeSideFiles } from '../images/sideFiles.ts'
import { dragPicture } from '../ui/pictures/dragPicture.ts'

/** Nobody who drags waits for an engine that is busy, or has many to write and list; a few are worth a moment. */
const answersWithin = (count: number) => (count > 100 ? 500 : 3000)

/** The drag of a thumbnail takes to another program the files of all that is selected and shown, or of this image alone. */
export async function dragImagesOut(id: string, thumbnail: Element): Promise<void> {
  const state = appStore.getState()
  const selected = selectedAndShown(state).map(image => image.id)
  const ids = selected.includes(id) ? selected : [id]
  trackInProject('drag_images_out', { image_ids: ids, image_count: ids.length })
  const picture = dragPicture(thumbnail, ids.length)
  const known = new Promise<string[]>(late => setTimeout(() => late(knownPathsOf(ids)), answersWithin(ids.length)))
  const asked = askForPaths(ids)
  // While photographs get new names, others lie under those that the page knows.
  tessaryApi.messages.send('ondragstart', await (renamesFinished() ? asked : Promise.race([asked, known])), picture)
}

/** What the shoot knows of them lacks only what other programs have laid beside. */
function knownPathsOf(ids: readonly string[]): string[] {
  const state = appStore.getState()
  return ids.flatMap(id => {
    const image = selectImage(state, id)
    return image ? image.fileTypes.map(type => `${image.path}.${type}`) : []
  })
}

/** What was decided goes along. Where it cannot be written, the photographs go without. */
async function askForPaths(ids: readonly string[]): Promise<string[]> {
  const state = appStore.getState()
  const images = ids.flatMap(id => selectImage(state, id) ?? [])
  await writeSideFiles(images.map(image => ({ id: image.id, path: shippingFilePath(image) ?? image.path })))
  const { data, error } = await getFilesByAssetList(ids)
  if (error) log.error('The files to drag could not be listed', JSON.stringify(error))
  return data?.map(({ path }) => path) ?? []
}
