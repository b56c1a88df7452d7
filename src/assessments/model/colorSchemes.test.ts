import { expect, test } from 'vitest'
import { AssessmentColorType as Type } from '../../preferences/model/preferences.ts'
import { assessmentColorSchemes, assessmentGradient, getAssessmentColors, translucentClear } from './colorSchemes.ts'

test.each([
  [Type.redYellowClear, { 0.249: '#E42F2C', 0.25: '#EFD915', 0.53: translucentClear }],
  [Type.redOrangeYellowClear, { 0.149: '#E42F2C', 0.15: '#F98419' }],
  [
    Type.totalGradient,
    { '-1': 'rgb(228,47,44)', 0: 'rgb(228,47,44)', 0.32: 'rgb(240,201,21)', 1: 'rgb(41,163,10)', 2: 'rgb(41,163,10)' },
  ],
])('scheme %i colours scores', (type, expected) => {
  const { valueToColor } = assessmentColorSchemes[type]
  expect(Object.fromEntries(Object.keys(expected).map(score => [score, valueToColor(Number(score))]))).toEqual(expected)
})

test("every scheme has colours for the engine's classes", () => {
  const colours = (type: Type) =>
    ['score_red', 'score_orange', 'score_green', 'score_dark_green', 'other'].map(assessmentColorSchemes[type].mapColor)
  expect(colours(Type.redYellowGreen)).toEqual(['#E42F2C', '#EFD915', '#86CD12', '#86CD12', undefined])
  expect(colours(Type.totalGradient)).toEqual(['#E42F2C', '#EFD915', '#86CD12', '#29A30A', undefined])
  expect(colours(Type.redYellowClear)[3]).toBe('#E0E0E0')
})

test('eyes get the colour of their class, or else of their score', () => {
  const colours = (face: Parameters<typeof getAssessmentColors>[1]) => getAssessmentColors(Type.redYellowGreen, face)
  expect(colours({ eyes: { score: 0.1, colorScore: 'score_green' } })).toEqual({ eyesHex: '#86CD12' })
  expect(colours({ eyes: { score: 0.1 }, focus: { colorScore: 0.3 } })).toEqual({
    eyesHex: '#E42F2C',
    focusHex: '#EFD915',
  })
})

test('the gradient runs from good to bad', () => {
  expect(assessmentGradient).toMatch(/^linear-gradient\(to left, #29A30A 12.5%, #86CD12 36.5%, .* #E42F2C 93%\)$/)
})
