import { dequal } from 'dequal/lite'
import type { MetadataPatch } from '../../../platform/engine/contract.ts'
import type { Edit } from '../unsavedEdits.ts'
import type { ImageDecision } from './image.ts'
import { degreesToExifOrientation } from './rotation.ts'

/** Converts a decision for the engine, with only the fields that it holds. */
function metadataPatch({ rating, color, tag, rotation, crop }: Omit<ImageDecision, 'id'>): MetadataPatch {
  return {
    ...(rating !== undefined && { rating: String(rating ?? 0) }),
    ...(color !== undefined && { color: color ?? '' }),
    ...(tag !== undefined && { tagged: tag === 'tagged', hide: tag === 'rejected' }),
    ...(rotation !== undefined && { rotation: degreesToExifOrientation(rotation) }),
    ...(crop !== undefined && { crop }),
  }
}

/**
 * Makes an edit. Thousands of images mostly get the same decision as the one before, so equal edits share their data.
 */
export function editOf(id: string, decision: Edit['decision'], former: Edit | undefined): Edit {
  if (former && dequal(former.decision, decision)) return { ...former, id }
  return { id, decision, attributes: metadataPatch(decision) }
}
