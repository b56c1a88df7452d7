/*
 * Shows the translated text where an assessment has a text id, and otherwise the description that
 * came with the assessment itself.
 */
import { Message } from '../../ui/locales/Message.tsx'
import { type EyeAssessment, eyeTextId, type FocusAssessment, focusTextId } from '../model/faceAssessments.ts'

export function EyeDescriptionLabel({ eyes }: { eyes: EyeAssessment }) {
  const id = eyeTextId(eyes)
  return id ? <Message id={id} /> : eyes.description
}

export function FocusLabel({ focus }: { focus: FocusAssessment }) {
  const id = focusTextId(focus)
  return id ? <Message id={id} /> : focus.description
}
