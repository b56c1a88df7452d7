/*
 * Listens for undo and redo, works out which images they really changed, and passes those to
 * `save` as edits. It compares the state before the action with the state after it.
 */
import { isAnyOf } from '@reduxjs/toolkit'
import { decisionsAhead, redo, undo } from '../core/history.ts'
import { listen } from '../core/listeners.ts'
import { recordOf } from '../core/records.ts'
import type { Decided } from './model/image.ts'
import { metadataPatch } from './model/metadataPatch.ts'
import type { Edit } from './unsavedEdits.ts'

/** The engine learns what undo and redo have changed, like any other decision. */
export function undoWriteBackWorkflow(save: (projectId: string, edits: Edit[]) => unknown): void {
  listen({
    matcher: isAnyOf(undo, redo),
    effect(action, { getOriginalState, getState }) {
      const before = getOriginalState()
      const now = getState()
      const { projectId, images } = now.images
      // An unchanged history object means that there was nothing to undo or redo.
      if (!projectId || now.history === before.history) return
      // The decisions are looked up in the earlier history, where they still lie ahead. One that
      // sets rating 3 on an image that already had 3 is dropped.
      const changed = decisionsAhead(action, before.history).filter(decision =>
        differs(decision, recordOf(before.images.images, decision.id)),
      )
      // Images that the project no longer holds are left out.
      const held = changed.filter(({ id }) => recordOf(images, id))
      const edits = held.map(({ id, ...decision }) => ({ id, decision, attributes: metadataPatch(decision) }))
      if (edits.length) save(projectId, edits)
    },
  })
}

/**
 * An image that is not found counts as different.
 */
const differs = (decision: Decided, image: Decided | undefined) =>
  Object.entries(decision).some(([field, value]) => image?.[field as keyof Decided] !== value)
