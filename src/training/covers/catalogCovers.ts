/*
 * Turns a folder or collection into a request for a cover and leaves the fetching and drawing to a
 * single worker. The loader queues the items, `make` posts a numbered job, and the worker's answer
 * with the same number resolves the promise.
 */
import { packs } from '../../../platform/engine/contract.ts'
import { quorrinPreviewUrl } from '../../clients/engine/address.ts'
import { createKeyedRequestQueue } from '../../core/keyedRequestQueue.ts'
import type { ItemId } from '../model/selections.ts'
import type { Cover, CoverJob } from './cover.worker.ts'

/** A folder or a collection of a catalog. */
export type CatalogItemRef = { catalogPath: string } & ({ folderId: ItemId } | { collectionId: ItemId })

/** Loads a picture of a few edited photographs. Failed requests are repeated the next time. */
export const catalogCoverLoader = createKeyedRequestQueue(
  (item: CatalogItemRef) =>
    'folderId' in item
      ? make(packs.catalogFolders, { lrcat_path: item.catalogPath, folder_ids: [item.folderId] })
      : make(packs.catalogCollection, { lrcat_path: item.catalogPath, collection_id: item.collectionId }),
  { atOnce: 8, remembered: 100 },
)

/**
 * Started by the first request and then shared by all later ones.
 */
let worker: Worker | undefined
let lastId = 0
/**
 * Keyed by job number, because the worker handles jobs side by side and may answer them in another
 * order.
 */
const waiting = new Map<number, (bitmap: ImageBitmap | null) => void>()

function make(path: string, body: object): Promise<ImageBitmap | null> {
  worker ??= startWorker()
  const { promise, resolve } = Promise.withResolvers<ImageBitmap | null>()
  const id = ++lastId
  waiting.set(id, resolve)
  // The pixel ratio travels with the job, because a worker has no `devicePixelRatio`. A ratio of 2
  // gives a cover of 768 by 384 pixels.
  worker.postMessage({ id, url: quorrinPreviewUrl + path, body, scale: devicePixelRatio } satisfies CoverJob)
  return promise
}

function startWorker(): Worker {
  const started = new Worker(new URL('./cover.worker.ts', import.meta.url), { type: 'module' })
  started.addEventListener('message', ({ data: { id, bitmap } }: MessageEvent<Cover>) => {
    waiting.get(id)?.(bitmap)
    waiting.delete(id)
  })
  return started
}
