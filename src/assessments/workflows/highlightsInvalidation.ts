/*
 * Watches for actions that make the highlights outdated and marks them so after a quiet period. A
 * predicate compares each action with the state before it, and the effect then waits, with each
 * new match cancelling the wait before it. Small scene changes get a short wait, everything else a
 * long one. Whether highlights apply at all is decided only after the wait.
 */
import { isAnyOf, type UnknownAction } from '@reduxjs/toolkit'
import { imagesDeleted } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { recordOf } from '../../core/records.ts'
import type { RootState } from '../../core/store.ts'
import { decisionsAhead, redo, undo } from '../../images/history.ts'
import { imageAttributesUpdated, imagesMetadataChanged } from '../../images/images.ts'
import type { ImageDecision, ImageUpdate } from '../../images/model/image.ts'
import {
  collapseDuplicateGroup,
  expandDuplicateGroup,
  stackAllDuplicates,
  unstackAllDuplicates,
} from '../../projects/state.ts'
import { shootHighlightsInvalidated } from '../state.ts'

const LARGE_MS = 3000
const SMALL_MS = 300
/** If at most this many images change their scene, the photographer is waiting for the result. */
const SMALL_CHANGE = 20

/**
 * These actions count without a look at their content.
 */
const otherImagesOrStacks = isAnyOf(
  imagesDeleted,
  stackAllDuplicates,
  unstackAllDuplicates,
  expandDuplicateGroup,
  collapseDuplicateGroup,
)

/** Requests new highlights when a shoot's scenes, stacks or turned pictures change: once for a series of changes. */
export function shootHighlightsInvalidationListener(appliesTo: (state: RootState, projectId: string) => boolean): void {
  listen({
    predicate: (action, _, before) => changesHighlights(action, before),
    async effect(action, { cancelActiveListeners, delay, dispatch, getOriginalState, getState }) {
      // Ends the waits of earlier matches, so a series gives one request, timed from its last
      // action.
      cancelActiveListeners()
      // The original state can only be read before the first `await`; Redux Toolkit throws if it
      // is asked for later.
      const moved = imageAttributesUpdated.match(action) ? countMoved(action.payload, getOriginalState()) : 0
      // Between 1 and 20 moved images wait 300 ms, while 21 wait 3000. So does 0, which stands for
      // turned pictures, stacks and updates that move nothing.
      await delay(moved > 0 && moved <= SMALL_CHANGE ? SMALL_MS : LARGE_MS)
      // Read after the wait, since another project may have been opened in the meantime.
      const state = getState()
      const { activeProjectId } = state.projects
      if (activeProjectId && appliesTo(state, activeProjectId)) dispatch(shootHighlightsInvalidated())
    },
  })
}

function changesHighlights(action: UnknownAction, before: RootState): boolean {
  // A rotation equal to the present one is no turn, so setting 90 on a picture already at 90 asks
  // for nothing.
  const turns = ({ id, rotation }: ImageDecision) =>
    rotation !== undefined && recordOf(before.images.images, id)?.rotation !== rotation
  // The presence of either attribute is enough here, even if its value stays the same.
  if (imageAttributesUpdated.match(action))
    return action.payload.some(
      ({ attributesToUpdate }) => 'sceneId' in attributesToUpdate || 'isDuplicatePrimary' in attributesToUpdate,
    )
  if (imagesMetadataChanged.match(action)) return action.payload.update.some(turns)
  // An undo or redo carries no images itself, so its decisions are looked up in the state from
  // before it ran.
  if (undo.match(action) || redo.match(action)) return decisionsAhead(action, before).some(turns)
  return otherImagesOrStacks(action)
}

/**
 * Counts only real moves: of 25 updates where 22 name the scene the image is already in, 3 count.
 * An image not in the state counts as moved if it is given a scene.
 */
function countMoved(updates: readonly ImageUpdate[], before: RootState): number {
  const moves = ({ id, attributesToUpdate }: ImageUpdate) =>
    'sceneId' in attributesToUpdate && recordOf(before.images.images, id)?.sceneId !== attributesToUpdate.sceneId
  return updates.filter(moves).length
}
