import { ImageStatus } from '../../../platform/engine/contract.ts'
import { request } from '../../clients/engine/request.ts'
import { log } from '../../core/log.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import { normalizeAssetAttributes } from '../../images/model/assets.ts'
import { hasMetadataRead, selectActiveImageId, selectImage } from '../../images/select.ts'
import { unsavedEdits } from '../../images/unsaved.ts'
import { selectAreScenesReady } from '../../projects/select.ts'
import { imageUpdates } from './engineFindings.ts'

/** Around the active image, nearest first. */
const metadataPrefetchOffsets = [0, 1, -1, 2, -2, 3, -3, 4, -4, 5, -5]
/** Images that a held key passes are not asked for. */
const REST_MS = 150

/**
 * While the engine still reads a new project: it reads first what the photographer looks at, so that its stars can be
 * seen and changed. One image at a time, always the nearest.
 */
export function metadataReadAheadWorkflow(store: AppStore): void {
  let rest: ReturnType<typeof setTimeout> | undefined
  let isReading = false
  const asked = new Set<string>()
  observe(store, selectActiveImageIndex, index => {
    clearTimeout(rest)
    if (selectAreScenesReady(store.getState())) asked.clear()
    else if (index !== null) rest = setTimeout(readOn, REST_MS)
  })

  async function readOn(): Promise<void> {
    if (isReading) return
    isReading = true
    for (let id = nextUnread(); id; id = nextUnread()) await read(id)
    isReading = false
  }

  function nextUnread(): string | undefined {
    const state = store.getState()
    const active = selectActiveImageIndex(state)
    if (active === null) return undefined
    const images = selectDisplayedImages(state)
    const around = metadataPrefetchOffsets.map(offset => images.at(active + offset))
    return around.find(image => image && !hasMetadataRead(image) && !asked.has(image.id))?.id
  }

  async function read(asset: string): Promise<void> {
    asked.add(asset)
    const askedAt = performance.now()
    const { data, error } = await request('getMetadata', { params: { asset } })
    if (error) return log.warn('The metadata of an image could not be read ahead', JSON.stringify(error))
    const image = selectImage(store.getState(), asset)
    if (!image) return
    // what else is known of it stays: its faces may have been found meanwhile
    const status = image.status | (imageUpdates.pending.get(asset)?.status ?? 0) | ImageStatus.MetadataRead
    const found = { ...normalizeAssetAttributes(data.data.attributes), status }
    const update = { id: asset, attributesToUpdate: unsavedEdits.keep(asset, found, askedAt) }
    if (asset === selectActiveImageId(store.getState())) imageUpdates.applyNow([update])
    else imageUpdates.queue(update)
  }
}
