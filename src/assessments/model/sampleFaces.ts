import type { PlainMessageId } from '../../ui/locales/messages.ts'

export interface AssessedFace {
  id: string
  /** In a picture of 1 × 1. */
  box: { x: number; y: number; width: number; height: number }
  eyes: { score: number; label: PlainMessageId }
  focus: { colorScore: number; label: PlainMessageId }
}

/** Those on the picture in the preferences. Scores from 0 to 1. */
export const sampleFaces: readonly AssessedFace[] = [
  {
    id: '1',
    box: { x: 0.091, y: 0.138, width: 0.132, height: 0.088 },
    eyes: { score: 0.081, label: 'assessments.eye.eyesClosed' },
    focus: { colorScore: 1, label: 'assessments.focus.perfect' },
  },
  {
    id: '2',
    box: { x: 0.442, y: 0.345, width: 0.121, height: 0.101 },
    eyes: { score: 0.877, label: 'assessments.eye.eyesFullyOpen' },
    focus: { colorScore: 0.7, label: 'assessments.focus.good' },
  },
  {
    id: '3',
    box: { x: 0.745, y: 0.164, width: 0.107, height: 0.091 },
    eyes: { score: 0.221, label: 'assessments.eye.eyesBarelyOpen' },
    focus: { colorScore: 0.3, label: 'assessments.focus.verySoft' },
  },
]
