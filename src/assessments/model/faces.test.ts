/*
 * Checks that assessments from the engine's flat list reach the right face, and how that face then
 * describes its eyes, focus and main subject. The helpers build faces that differ in id alone and
 * assessments that all point at face 0, so a case can change the number of faces without changing
 * what the first one is given.
 */
import { expect, test } from 'vitest'
import type { FaceResource, Resource } from '../../../platform/engine/contract.ts'
import { parseFaceList } from './faces.ts'

const attributes = { xmin: 0.1, xmax: 0.3, ymin: 0.2, ymax: 0.5, background: false }
const faces = (count: number) =>
  Array.from({ length: count }, (_, n): FaceResource => ({ type: 'face', id: `${n}`, attributes }))
const of = (type: string, values: Record<string, number>): Resource => ({
  type: `${type}_assessment`,
  id: type,
  attributes: values,
  relationships: { face: { data: { type: 'face', id: '0' } } },
})

test.each([
  ['open eyes', 1, [of('eye', { open_eye: 0.7, partially_open_eye: 0.2, closed_eye: 0.1 })], 'Eyes Fully Open', 0.8],
  ['a blink', 1, [of('eye', { mid_blink: 0.9, open_eye: 0.1 })], 'Mid Blink', 0],
  ['eyes half open', 1, [of('eye', { partially_open_eye: 0.5 })], 'Eyes Partially Open', 0.25],
  [
    'a kiss',
    1,
    [of('eye', { closed_eye: 1 }), of('mouth', { kissing: 0.9, smiling: 0.1 })],
    'Kissing + Eyes Closed',
    0.85,
  ],
  [
    'a look down',
    2,
    [of('eye', { open_eye: 0.6 }), of('looking_down', { looking_down: 0.9 })],
    'Looking Down / Posing',
    0.8,
  ],
  [
    'a look down in a group',
    3,
    [of('eye', { open_eye: 0.6 }), of('looking_down', { looking_down: 0.9 })],
    'Eyes Fully Open',
    0.6,
  ],
])('%s', (_, count, included, description, score) => {
  // A second face exists in the cases with two or three faces. It must have no eyes, because no
  // assessment relates to its id.
  const [face, other] = parseFaceList('image', { data: faces(count), included })
  expect(face!.eyes).toMatchObject({ description })
  expect(face!.eyes!.score).toBeCloseTo(score)
  expect(other?.eyes).toBeUndefined()
})

test('a face has its sharpness and the chance that it is the main subject', () => {
  // The hyphenated key has to come back as notImportant, since the keys of this assessment are
  // converted to camel case.
  const included = [of('focus', { user_facing_score: 7 }), of('main_subject', { main: 0.9, 'not-important': 0.1 })]
  expect(parseFaceList('image', { data: faces(1), included })[0]).toMatchObject({
    imageId: 'image',
    focus: { description: 'Good Focus', colorScore: 0.7 },
    mainSubjectScores: { main: 0.9, notImportant: 0.1 },
  })
})
