/*
 * Lists the workflows of the viewer in the order in which they are to be started. Entries that
 * need nothing but the store stand as they are; the others are wrapped in a function that hands
 * them what they work with, such as showImage, the shared imageUpdates queue or the request to the
 * engine. That way a workflow can ask for a photograph to be shown or for edits to be saved
 * without importing the code that does it. The ranking gets the same queue that
 * imageUpdatesWorkflow looks after, so both see the same pending changes.
 */
import { activeImageFacesWorkflow } from '../assessments/faces.ts'
import { request } from '../clients/engine/request.ts'
import type { Workflow } from '../core/listeners.ts'
import { rankingWorkflow } from '../filters/workflows.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { providePostOpenActions } from '../projects/postOpenActions.ts'
import { goToView } from './goToView.ts'
import { showImage } from './moves.ts'
import { type ActiveAsset, activeAssetListener } from './workflows/activeAsset.ts'
import { drawingWorkflow } from './workflows/drawing.ts'
import { imageUpdates, imageUpdatesWorkflow } from './workflows/engineFindings.ts'
import { firstPhotographWorkflow } from './workflows/firstPhotograph.ts'
import { followZoomWorkflow } from './workflows/followZoom.ts'
import { findingsWhileViewedWorkflow, imageViewedWorkflow } from './workflows/imageViewed.ts'
import { keepOrderWorkflow } from './workflows/keepOrder.ts'
import { keepShownWorkflow } from './workflows/keepShown.ts'
import { metadataReadAheadWorkflow } from './workflows/metadataReadAhead.ts'
import { preEditRenderToastWorkflow } from './workflows/preEditRenderToast.ts'
import { viewerPromptsWorkflow } from './workflows/prompts.ts'
import { refusalsWorkflow } from './workflows/refusals.ts'
import { undoWriteBackWorkflow } from './workflows/undo.ts'
import { viewedImagesWorkflow } from './workflows/viewedImages.ts'
import { zoomKeysWorkflow } from './workflows/zoomKeys.ts'
import { selectNearbyImages } from './zoomView.ts'

/** The order matters: the engine's findings must reach the store before the other workflows react to them. */
export const viewerWorkflows: readonly Workflow[] = [
  imageUpdatesWorkflow,
  store => rankingWorkflow(store, imageUpdates),
  keepOrderWorkflow,
  store => keepShownWorkflow(store, (image, selection) => showImage(image, 'adhoc', 'adhoc', selection)),
  store => firstPhotographWorkflow(store, image => showImage(image, 'adhoc')),
  imageViewedWorkflow,
  findingsWhileViewedWorkflow,
  drawingWorkflow,
  preEditRenderToastWorkflow,
  () => undoWriteBackWorkflow((projectId, edits) => unsavedEdits.save(projectId, edits)),
  refusalsWorkflow,
  () => activeAssetListener(pushActiveAssetToEngine),
  metadataReadAheadWorkflow,
  viewedImagesWorkflow,
  store => activeImageFacesWorkflow(store, selectNearbyImages),
  followZoomWorkflow,
  zoomKeysWorkflow,
  viewerPromptsWorkflow,
  () => void providePostOpenActions({ 'open-scenes-view': () => goToView('scenes') }),
]

/** Tells the engine which photographs are needed next. It is only a hint, so the answer does not matter. */
function pushActiveAssetToEngine({ projectId, assetId, windowAssetIds, seq }: ActiveAsset): void {
  // The window keeps its order, nearest image first, and seq rises with each update, so that a
  // request that arrives late can be told from the latest one.
  const attributes = { asset_id: assetId, window: windowAssetIds, seq }
  // Nothing waits for the promise, so moving on to the next photograph is not held up by the
  // engine.
  void request('putActiveAsset', {
    params: { project: projectId },
    body: { data: { id: projectId, type: 'project', attributes } },
  })
}
