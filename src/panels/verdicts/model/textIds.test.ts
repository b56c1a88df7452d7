/*
 * Checks which message ids are picked for special cases, and how a rank is turned into a position
 * in the scene.
 */
import { expect, test } from 'vitest'
import { placeInScene, verdictTextIds } from './textIds.ts'

// Only the explainer is compared. The scene size decides between the texts for one image and for
// several, and `isUnableToAssess` takes precedence over both for 'bestInScene'.
test.each([
  ['the best of several', 'bestInScene', {}, 5, 'firstPassPlus.explainerText.explainer.best'],
  ['the only one', 'bestInScene', {}, 1, 'firstPassPlus.explainerText.best.singleImage'],
  [
    'the only one, not assessed',
    'bestInScene',
    { isUnableToAssess: true },
    1,
    'firstPassPlus.explainerText.best.unableToAssess.singleImage',
  ],
  [
    'one without a verdict',
    'average',
    { isUnableToAssess: true },
    4,
    'firstPassPlus.explainerText.average.unableToAssess',
  ],
  ['a single bad one', 'undesirable', {}, 1, 'firstPassPlus.explainerText.undesirable.singleImage'],
] as const)('%s has its own explanation', (_, type, result, sceneSize, explainer) => {
  expect(verdictTextIds(type, result, sceneSize).explainer).toBe(explainer)
})

test('without any faces, no text mentions blinking', () => {
  expect(verdictTextIds('belowAverage', { isFaceless: true }, 3).description).toMatch('noFaces')
})

// An unknown rank falls through to 'midScene', and a lone image is 'onlyInScene' although it is
// also the last.
test.each([
  [0, 1, 'onlyInScene'],
  [0, 5, 'firstInScene'],
  [4, 5, 'lastInScene'],
  [2, 5, 'midScene'],
  [undefined, 5, 'midScene'],
])('rank %s of %i is described as "%s"', (rank, size, expected) => expect(placeInScene(rank, size)).toBe(expected))
