import { ImageStatus } from '../../../platform/engine/contract.ts'
import { request } from '../../clients/engine/request.ts'
import { onceReleased } from '../../core/heldKey.ts'
import { createKeyedRequestQueue } from '../../core/keyedRequestQueue.ts'
import { log } from '../../core/log.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import { fieldsFromAttributes } from '../../images/model/assets.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImageId, selectImage } from '../../images/select.ts'
import { unsavedEdits } from '../../images/unsaved.ts'
import { selectAreScenesReady } from '../../projects/select.ts'
import { imageUpdates } from './engineFindings.ts'

/** Distances from the active image, nearest first. */
const metadataPrefetchOffsets = [0, 1, -1, 2, -2, 3, -3, 4, -4, 5, -5]

const queue = createKeyedRequestQueue(readMetadata, { atOnce: 1, remembered: 1 })
/** Reads the metadata of one image after the other, each only once. */
export const fetchImageMetadataQueued = queue.request

async function readMetadata(asset: string) {
  const askedAt = performance.now()
  const { data, error } = await request('getMetadata', { params: { asset } })
  if (!error) return { attributes: data.data.attributes, askedAt }
  log.warn('The metadata of an image could not be read ahead', JSON.stringify(error))
}

/**
 * While the engine still reads a new project, this reads the images around the active one first, so that their ratings
 * can be seen and changed.
 */
export function metadataReadAheadWorkflow(store: AppStore): void {
  observe(store, selectActiveImageIndex, () => {
    queue.cancel(() => true)
    onceReleased(readAround)
  })

  function readAround(): void {
    const active = selectActiveImageIndex(store.getState())
    if (active === null || selectAreScenesReady(store.getState())) return
    const images = selectDisplayedImages(store.getState())
    for (const offset of metadataPrefetchOffsets) {
      const image = images.at(active + offset)
      if (image && !(statusOf(image) & ImageStatus.MetadataRead)) void read(image.id)
    }
  }

  async function read(id: string): Promise<void> {
    const metadata = await fetchImageMetadataQueued(id)
    const image = selectImage(store.getState(), id)
    if (!image || !metadata) return
    // the other parts of the status stay: the faces may have been found meanwhile
    const status = statusOf(image) | ImageStatus.MetadataRead
    const found = { ...fieldsFromAttributes(metadata.attributes), status }
    const update = { id, attributesToUpdate: unsavedEdits.keep(id, found, metadata.askedAt) }
    if (id === selectActiveImageId(store.getState())) imageUpdates.applyNow([update])
    else imageUpdates.queue(update)
  }
}

/** Returns the status, including updates that are not in the store yet. */
const statusOf = ({ id, status }: Asset) => status | (imageUpdates.pending.get(id)?.status ?? 0)
