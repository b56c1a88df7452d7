/*
 * Compares the store before and after an undo or redo and passes the fields that really differ to
 * the given save function. The edits are gathered first and saved together in one call, and the
 * same list then feeds the key signal and the toast. A separate listener asks the newest history
 * entry for its changes after an ordinary change.
 */
import { isAnyOf } from '@reduxjs/toolkit'
import { afterPaint } from '../../core/afterPaint.ts'
import { listen } from '../../core/listeners.ts'
import { recordOf } from '../../core/records.ts'
import { decisionsAhead, redo, undo } from '../../images/history.ts'
import { imagesMetadataChanged } from '../../images/images.ts'
import { isSameDecision } from '../../images/model/changes.ts'
import { undoableFields } from '../../images/model/image.ts'
import { editOf } from '../../images/model/metadataPatch.ts'
import type { Edit } from '../../images/unsavedEdits.ts'
import { decidedWithKey } from '../navigation.ts'
import { showUndoToast } from '../viewerToast.ts'

/** Sends what undo and redo have changed to the engine, like any other change. */
export function undoWriteBackWorkflow(save: (projectId: string, edits: Edit[]) => unknown): void {
  listen({
    actionCreator: imagesMetadataChanged,
    // The result is dropped; the call comes after the paint, so its work does not hold up the
    // change on the screen.
    effect: (_, { getState }) => afterPaint(() => getState().history.past.at(-1)?.changes()),
  })
  listen({
    matcher: isAnyOf(undo, redo),
    effect(action, { getOriginalState, getState }) {
      // Redux Toolkit gives the original state only while the effect runs synchronously, so this
      // comes before anything that waits.
      const before = getOriginalState()
      const now = getState()
      const { projectId, images } = now.images
      // An unchanged history object means that there was nothing to undo or redo.
      if (!projectId || now.history === before.history) return
      const edits: Edit[] = []
      for (const decided of decisionsAhead(action, before)) {
        const old = recordOf(before.images.images, decided.id)
        const image = recordOf(images, decided.id)
        if (!old || !image) continue
        // A field that already held the restored value, for example after an update from the
        // engine, is left out.
        const changed = undoableFields.filter(field => field in decided && !isSameDecision(field, old, image))
        const decision = Object.fromEntries(changed.map(field => [field, image[field]]))
        if (changed.length) edits.push(editOf(image.id, decision, edits.at(-1)))
      }
      if (!edits.length) return
      save(projectId, edits)
      if (edits.length === 1) decidedWithKey.send(edits[0]!.id)
      showUndoToast(edits.map(({ decision }) => decision))
    },
  })
}
