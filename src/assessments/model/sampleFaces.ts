import { assessFocus, type EyeAssessment } from './faceAssessments.ts'
import type { Face } from './faces.ts'

/** The properties of a face that its assessments need. */
export type AssessedFace = Pick<Face, 'id' | 'x' | 'y' | 'width' | 'height' | 'eyes' | 'focus'>

const eyes = (score: number, description: string, descriptionKey: string): EyeAssessment => ({
  score,
  description,
  descriptionKey,
})

/** The faces in the sample picture of the preferences. */
export const sampleFaces: readonly AssessedFace[] = [
  {
    ...{ id: '1', x: 0.091, y: 0.138, width: 0.132, height: 0.088 },
    eyes: eyes(0.081, 'Eyes Closed', 'eyes_closed'),
    focus: assessFocus(10),
  },
  {
    ...{ id: '2', x: 0.442, y: 0.345, width: 0.121, height: 0.101 },
    eyes: eyes(0.877, 'Eyes Fully Open', 'eyes_fully_open'),
    focus: assessFocus(7),
  },
  {
    ...{ id: '3', x: 0.745, y: 0.164, width: 0.107, height: 0.091 },
    eyes: eyes(0.221, 'Eyes Barely Open', 'eyes_barely_open'),
    focus: assessFocus(3),
  },
]
