import { expect, test } from 'vitest'
import type { Face } from '../../assessments/model/faces.ts'
import type { ZoomState } from '../../images/viewer.ts'
import { followTarget } from './followTarget.ts'

const faceAt = (id: string, x: number, more: Partial<Face> = {}) =>
  ({ id, x, y: 0.4, width: 0.1, height: 0.1, raw: { xmin: x, xmax: x + 0.1, ymin: 0.4, ymax: 0.5 }, ...more }) as Face
const to = (faceId: string): ZoomState => ({ type: 'face', faceId })

const before = [faceAt('ana', 0.1), faceAt('ben', 0.8)]
const after = [
  faceAt('main', 0.45, { mainSubjectScores: { main: 1 } }),
  faceAt('ana again', 0.2),
  faceAt('ben again', 0.7),
]
const hotPoint: ZoomState = { type: 'hotPoint' }
const noTarget: ZoomState = { type: 'noTarget' }
const manual: ZoomState = { type: 'manual', x: 0.3, y: 0.9 }

test.each<[string, ZoomState, Partial<Parameters<typeof followTarget>[0]>, ZoomState]>([
  ['stays with the same person', to('ben'), {}, to('ben again')],
  ['goes to the face in the middle if the former one is unknown', to('ben'), { lastKnown: [] }, to('main')],
  ['stays until the faces are found', to('ben'), { faces: null }, to('ben')],
  ['goes to the hot point if there are no faces', to('ben'), { faces: [], hasHotPoint: true }, hotPoint],
  ['goes to the middle if there is nothing else', to('ben'), { faces: [] }, noTarget],
  ['ignores faces in the background', to('ben'), { faces: [faceAt('x', 0.8, { isBackground: true })] }, noTarget],
  ['returns to faces', noTarget, {}, to('main')],
  ['keeps the hot point that was chosen', hotPoint, { isLocked: true }, hotPoint],
  ['leaves the hot point of another photograph', hotPoint, {}, to('main')],
  ['stays where the photographer moved it', manual, {}, manual],
])('the zoomed view %s', (_, target, given, expected) => {
  const situation = { target, faces: after, lastKnown: before, hasHotPoint: false, isLocked: false, ...given }
  expect(followTarget(situation)).toEqual(expected)
})
