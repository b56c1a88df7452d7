/*
 * Turns the engine's events about images into changes of the store. Handlers strip the dashes from
 * single image ids, since the store is keyed without them, and drop what does not belong to the
 * open project. Most changes then wait in the shared queue imageUpdates until it is flushed, while
 * some for the active image are applied at once. Scenes and duplicate groups take a longer path,
 * on which the scene ranks that follow from them are queued too.
 */
import { ImageStatus } from '../../platform/engine/contract.ts'
import { imagePreviewGeneratedEvent } from '../analytics/events/engine.ts'
import type { EngineEventHandlers } from '../clients/engine/events.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { heldKey } from '../core/heldKey.ts'
import { stripDashes } from '../core/ids.ts'
import { log } from '../core/log.ts'
import { appStore, type RootState } from '../core/store.ts'
import { derivedSceneUpdates } from '../filters/rerank.ts'
import { overlayPendingUpdates } from '../images/imageUpdates.ts'
import { fieldsFromAttributes } from '../images/model/assets.ts'
import { isValidDuplicateGroupResource } from '../images/model/duplicateGroups.ts'
import { duplicateFindings, type Findings, sceneFindings } from '../images/model/findings.ts'
import type { Asset, ImageUpdate } from '../images/model/image.ts'
import { exifOrientationToDegrees, unrotateHotPoint } from '../images/model/rotation.ts'
import { isFoundWhileRemoving } from '../images/removedImages.ts'
import { selectActiveImageId, selectAllImages, selectImage } from '../images/select.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { notifyAssessmentTick, notifyMetadataTick } from '../projects/workflows/progress.ts'
import { sendDuplicateScanAnalytics } from './workflows/duplicateReport.ts'
import { addFoundImage, imageUpdates } from './workflows/engineFindings.ts'

/** Handles what the engine reports about single images. Changes are collected first, except for the active image. */
export const imageEvents: EngineEventHandlers = {
  asset_preview_generated({ data, meta }) {
    const state = appStore.getState()
    const id = stripDashes(data.id)
    trackAnalyticsEvent(imagePreviewGeneratedEvent, meta?.processing_time_ms, id, id === state.viewer.activeImageId)
    // While images are still loading, an unknown id is let through, because the image may be in
    // the list that is on its way.
    if (!state.images.imagesLoading && !selectImage(state, id)) return // it belongs to another shoot
    const { picture: resolutionKey } = data.attributes
    take({ id, attributesToUpdate: { resolutionKey, previewGeneratedAt: Date.now() } })
  },
  project_asset_added({ data, included }) {
    const id = stripDashes(data.id)
    if (isFoundWhileRemoving(id)) return
    const { projectId } = appStore.getState().images
    const project = data.relationships?.project?.data
    // An image whose event names no project is dropped, as it cannot be matched with the open one.
    if (projectId && project && 'id' in project && stripDashes(project.id) === projectId)
      addFoundImage(projectId, data, included)
  },
  asset_status_changed({ data, meta }) {
    const { attributes } = data
    const id = stripDashes(data.id)
    // Events with a rating carry the full metadata. The others report only status and perhaps
    // faces, and must not overwrite the rest.
    if ('rating' in attributes) {
      const state = appStore.getState()
      const isHeld = !!selectImage(state, id)
      if (isHeld && attributes.status === ImageStatus.MetadataRead) notifyMetadataTick()
      if (!isHeld && !state.images.imagesLoading) return
      // An event that was already on its way has the old ratings. A later one has what other programs changed since.
      const age = Date.now() - (meta?.known_at ?? 0)
      // The event has wall-clock time, but edits are compared on the clock of performance.now(),
      // so the age is carried over: an event known 200 ms ago counts as performance.now() - 200.
      // Without known_at, the age is the whole time since 1970, which makes the event older than
      // any edit of this session.
      const found = unsavedEdits.keep(id, fieldsFromAttributes(attributes), performance.now() - age)
      imageUpdates.queue({ id, attributesToUpdate: found })
      return
    }
    const found: Partial<Asset> = { status: attributes.status }
    // A finished search for faces without a hot point sets it to undefined and so clears an old
    // one. If neither condition holds, the field stays out of the update and the image keeps what
    // it has.
    if ('hot_point' in attributes || attributes.status & ImageStatus.Faces) {
      // The hot point is turned back by the image's EXIF orientation. A missing or unknown
      // orientation counts as 0 degrees.
      const degrees = exifOrientationToDegrees[attributes.rotation ?? 0] ?? 0
      found.hotPoint = attributes.hot_point ? unrotateHotPoint(attributes.hot_point, degrees) : undefined
    }
    if (attributes.status & ImageStatus.Assessments) notifyAssessmentTick()
    take({ id, attributesToUpdate: found })
  },

  scene_ready({ data }) {
    if (!Array.isArray(data)) return
    const found = sceneFindings(data)
    if (found.size < data.length)
      log.warn('Ignoring scene_ready entries with no asset id or scene id', {
        ignored: data.length - found.size,
        received: data.length,
      })
    applyAssetUpdatesWithDerived(found)
    // with a held key, the photographer leaves this scene anyway
    if (found.has(selectActiveImageId(appStore.getState()) ?? '') && !heldKey.isRepeating) imageUpdates.flush()
  },
  duplicate_groups_ready({ included, meta }) {
    if (!Array.isArray(included)) return
    const state = appStore.getState()
    // An event without meta counts as one for another project, so it takes no image out of its
    // group.
    const isOpen = !!meta && stripDashes(meta.project_id) === state.images.projectId
    const groups = included.filter(isValidDuplicateGroupResource)
    // The list replaces all groups: every image now in a group is passed as removed, and those
    // that the new groups name get their new one.
    applyAssetUpdatesWithDerived(duplicateFindings(groups, isOpen ? idsInGroups(state) : []))
  },
  duplicate_group_created({ data }) {
    // A malformed group gives null, which leads to the warning. That returns null as well, so
    // nothing is queued.
    queueDuplicateGroupChanges(
      duplicateFindings([data]) ?? warnMalformedSseEvent('duplicate_group_created', noGroup, data),
    )
  },
  duplicate_group_updated({ data }) {
    // Images that left the group are passed along, since the group's new list of members no longer
    // names them.
    const removed = data.attributes?.removed_asset_ids
    queueDuplicateGroupChanges(
      duplicateFindings([data], removed) ?? warnMalformedSseEvent('duplicate_group_updated', noGroup, data),
    )
  },
  duplicate_group_deleted({ data }) {
    const removed = data.attributes?.asset_ids
    queueDuplicateGroupChanges(
      Array.isArray(removed)
        ? duplicateFindings([], removed)
        : warnMalformedSseEvent('duplicate_group_deleted', 'missing attributes.asset_ids', data),
    )
  },
}

/** Applies an update at once to the active image, and a little later to all others. */
function take(update: ImageUpdate): void {
  if (update.id === selectActiveImageId(appStore.getState())) imageUpdates.applyNow([update])
  else imageUpdates.queue(update)
}

function idsInGroups(state: RootState): string[] {
  const { pending } = imageUpdates
  // Changes still in the queue are laid over the stored images. Otherwise an image whose group is
  // queued but not yet applied would be missed here and keep the old group.
  const held = Array.from(selectAllImages(state), image => overlayPendingUpdates(image, pending.get(image.id)))
  return held.filter(image => image.duplicateGroupId).map(({ id }) => id)
}

const noGroup = 'malformed duplicate_group resource'

/**
 * Used for events about a single group, which are also reported to analytics. The full list in
 * duplicate_groups_ready skips that step.
 */
function queueDuplicateGroupChanges(found: Findings | null): void {
  if (!found?.size) return
  applyAssetUpdatesWithDerived(found)
  sendDuplicateScanAnalytics(found)
}

/** Queues changes of images together with the scene ranks that result from them. */
function applyAssetUpdatesWithDerived(found: Findings | null): void {
  if (!found?.size) return
  // The ranks are worked out before the new changes join the queue, from those changes and from
  // what was already waiting.
  const ranks = derivedSceneUpdates(appStore.getState(), found, imageUpdates)
  for (const [id, attributesToUpdate] of found) imageUpdates.queue({ id, attributesToUpdate })
  for (const update of ranks) imageUpdates.queue(update)
}

/**
 * Returns null so that it can stand after ?? or in a conditional, in place of findings.
 */
function warnMalformedSseEvent(event: string, reason: string, data: unknown): null {
  log.warn(`Ignoring malformed ${event} SSE event: ${reason}`, data)
  return null
}
