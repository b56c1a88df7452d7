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
import { type Decided, undoableFields } from '../../images/model/image.ts'
import { setActiveImageId } from '../../images/viewer.ts'

const lowEndMachine = persistedFlag('is-25th-percentile-machine')

/** What the engine finds in the images of this window, on its way to the store. */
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
/** Came while the images were read, and may be missing in that reading. */
const addedMeanwhile: Added[] = []

/** The engine names new images one by one. They are laid down together, since each time the order is built anew. */
export function addFoundImage(
  projectId: string,
  asset: AssetResource,
  included: AssetsDocument['included'] = [],
): void {
  if (added && added.projectId !== projectId) layDownAdded()
  if (!added) setTimeout(layDownAdded, FRAME_MS)
  added ??= { projectId, assets: [], included: [] }
  added.assets.push(asset)
  added.included.push(...included)
}

function layDownAdded(): void {
  if (!added) return
  const { dispatch, getState } = appStore
  if (getState().images.imagesLoading) addedMeanwhile.push(added)
  dispatch(projectAssetsAdded(added))
  added = undefined
}

/** Keeps it out of the photographer's way, and from overriding what they decide. */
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
      // the reading was ranked without what is laid over it
      const ranks = derivedSceneUpdates(getState(), imageUpdates.pending, imageUpdates)
      for (const update of ranks) imageUpdates.queue(update)
      imageUpdates.reread(false)
    },
  })
}

function forget(decided: readonly Decided[]): void {
  if (!imageUpdates.pending.size) return
  for (const decision of decided)
    imageUpdates.forget(
      decision.id,
      undoableFields.filter(field => field in decision),
    )
}
