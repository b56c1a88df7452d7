import { trackInProject } from '../analytics/events/told.ts'
import { getFilesByAssetList } from '../clients/engine/files.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectedAndShown } from '../filters/selection.ts'
import { selectImage } from '../images/select.ts'
import { dragPicture } from '../ui/pictures/dragPicture.ts'

/** Nobody who drags waits for an engine that is busy, or has thousands to list. */
const ANSWERS_WITHIN_MS = 100

/** The drag of a thumbnail takes to another program the files of all that is selected and shown, or of this image alone. */
export async function dragImagesOut(id: string, thumbnail: Element): Promise<void> {
  const state = appStore.getState()
  const selected = selectedAndShown(state).map(image => image.id)
  const ids = selected.includes(id) ? selected : [id]
  trackInProject('drag_images_out', { image_ids: ids, image_count: ids.length })
  const picture = dragPicture(thumbnail, ids.length)
  const known = new Promise<string[]>(late => setTimeout(() => late(knownPathsOf(ids)), ANSWERS_WITHIN_MS))
  tessaryApi.messages.send('ondragstart', await Promise.race([askForPaths(ids), known]), picture)
}

/** What the shoot knows of them lacks only what other programs have laid beside. */
function knownPathsOf(ids: readonly string[]): string[] {
  const state = appStore.getState()
  return ids.flatMap(id => {
    const image = selectImage(state, id)
    return image ? image.fileTypes.map(type => `${image.path}.${type}`) : []
  })
}

async function askForPaths(ids: readonly string[]): Promise<string[]> {
  const { data, error } = await getFilesByAssetList(ids)
  if (error) log.error('The files to drag could not be listed', JSON.stringify(error))
  return data?.map(({ path }) => path) ?? []
}
