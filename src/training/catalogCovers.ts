import { packs } from '../../platform/engine/contract.ts'
import { fetchThumbnailPack } from '../clients/engine/thumbnailPack.ts'
import { createKeyedRequestQueue } from '../core/keyedRequestQueue.ts'
import type { ItemId } from './model/selections.ts'

/** A folder or a collection of a catalog. */
export type CatalogItemRef = { catalogPath: string } & ({ folderId: ItemId } | { collectionId: ItemId })

/** A few of its photographs, as they were edited: one or six. What failed is asked for again the next time. */
export const catalogThumbnailPackLoader = createKeyedRequestQueue(
  async (item: CatalogItemRef) => {
    const lrcat_path = item.catalogPath
    const pictures =
      'folderId' in item
        ? await fetchThumbnailPack(packs.catalogFolders, { lrcat_path, folder_ids: [item.folderId] })
        : await fetchThumbnailPack(packs.catalogCollection, { lrcat_path, collection_id: item.collectionId })
    return pictures.length ? pictures : null
  },
  { atOnce: 8, remembered: 100 },
)
