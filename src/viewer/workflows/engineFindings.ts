import { isAnyOf } from '@reduxjs/toolkit'
import type { AssetResource, AssetsDocument } from '../../../platform/engine/contract.ts'
import { listen } from '../../core/listeners.ts'
import { persistedFlag } from '../../core/persistedValue.ts'
import { appStore } from '../../core/store.ts'
import { derivedSceneUpdates } from '../../filters/rerank.ts'
import { decisionsAhead, redo, undo } from '../../images/history.ts'
import {
  fetchImagesRequest,
  imageAttributesUpdated,
  imagesFetched,
  imagesFetchFailed,
  imagesMetadataChanged,
  projectAssetsAdded,
} from '../../images/images.ts'
import { createImageUpdates } from '../../images/imageUpdates.ts'
import { type ImageDecision, undoableFields } from '../../images/model/image.ts'
import { setActiveImageId } from '../../images/viewer.ts'

const lowEndMachine = persistedFlag('is-25th-percentile-machine')

/** Changes that the engine has found in the images of this window and that are not in the store yet. */
export const imageUpdates = createImageUpdates(updates => appStore.dispatch(imageAttributesUpdated(updates)), {
  isSlowMachine: () => navigator.platform.startsWith('Win') || lowEndMachine.get(),
})

const FRAME_MS = 16
interface Added {
  projectId: string
  assets: AssetResource[]
  included: NonNullable<AssetsDocument['included']>
}
let added: Added | undefined
/** Images that were found while all images were being read. That reading may not include them. */
const addedMeanwhile: Added[] = []

/**
 * Adds an image that the engine has found. Images that come one by one are added together, since each change rebuilds
 * the order.
 */
export function addFoundImage(
  projectId: string,
  asset: AssetResource,
  included: AssetsDocument['included'] = [],
): void {
  if (added && added.projectId !== projectId) flushAddedImages()
  if (!added) setTimeout(flushAddedImages, FRAME_MS)
  added ??= { projectId, assets: [], included: [] }
  added.assets.push(asset)
  added.included.push(...included)
}

function flushAddedImages(): void {
  if (!added) return
  const { dispatch, getState } = appStore
  if (getState().images.imagesLoading) addedMeanwhile.push(added)
  dispatch(projectAssetsAdded(added))
  added = undefined
}

/** Keeps the engine's findings from slowing down quick moves, and from overwriting ratings. */
export function imageUpdatesWorkflow(): void {
  listen({ actionCreator: setActiveImageId, effect: () => imageUpdates.markFastNavigation(500) })
  listen({ actionCreator: imagesMetadataChanged, effect: ({ payload }) => forget(payload.update) })
  listen({
    matcher: isAnyOf(undo, redo),
    effect: (action, { getOriginalState }) => forget(decisionsAhead(action, getOriginalState())),
  })
  listen({ actionCreator: fetchImagesRequest, effect: () => imageUpdates.reread(true) })
  listen({
    matcher: isAnyOf(imagesFetched, imagesFetchFailed),
    effect(_, { dispatch, getState }) {
      for (const found of addedMeanwhile.splice(0)) dispatch(projectAssetsAdded(found))
      // the images were ranked without the updates that are still pending
      const ranks = derivedSceneUpdates(getState(), imageUpdates.pending, imageUpdates)
      for (const update of ranks) imageUpdates.queue(update)
      imageUpdates.reread(false)
    },
  })
}

function forget(decided: readonly ImageDecision[]): void {
  if (!imageUpdates.pending.size) return
  for (const decision of decided)
    imageUpdates.forget(
      decision.id,
      undoableFields.filter(field => field in decision),
    )
}
