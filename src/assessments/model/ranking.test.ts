/*
 * Checks the three ways in which a scene can be ranked: by the ranking score, by sharpness alone
 * and by the two assessment scores. Which one runs depends on the scores that the images carry, so
 * the cases steer it by the fields they fill in or leave out. A small helper turns each result
 * into a short string in the order of the input, which lets a case state rank and class together.
 * The last test compares the built-in presets with each other instead of fixing exact classes.
 */
import { describe, expect, test } from 'vitest'
import { bucketZudav2OvivScores, type FirstPassPlusInput, groupByRelativeSharpness, rankScene } from './ranking.ts'
import { builtInFirstPassPlusPresets, builtInZudav2OvivPresets } from './settings.ts'

/** Returns the rank and the class of each image: "1 bestInScene" is second in rank. */
function ranked(images: Partial<FirstPassPlusInput>[], zudav2OvivEnabled = false): string[] {
  // The image is spread last, so a case can replace the context. Without that, all images count as
  // showing known people, which the rule for five poor images requires.
  const inputs = images.map((image, at) => ({ id: `i${at}`, contextType: 'first', ...image }))
  return rankScene(inputs, undefined, { zudav2OvivEnabled }).map(
    ({ firstPassPlusResult: result }) =>
      `${result.sceneRank} ${result.assessmentType}${result.isUnableToAssess ? ' ?' : ''}`,
  )
}

describe('by the ranking score', () => {
  test.each<[string, number[], string[], Partial<FirstPassPlusInput>?]>([
    ['one image that is out of focus', [-2.3], ['0 undesirable']],
    ['one image exactly at the limit', [-2.25], ['0 bestInScene']],
    ['a wide gap', [0.6, 1], ['1 belowAverage', '0 bestInScene']],
    ['a small gap', [1, 0.75], ['0 bestInScene', '1 average']],
    ['nearly equal', [1, 0.85], ['0 bestInScene', '1 aboveAverage']],
    ['a gap exactly at the limit', [0.5, 0.2], ['0 bestInScene', '1 average']],
    ['equal scores keep their order', [1, 1], ['0 bestInScene', '1 aboveAverage']],
    [
      'closed eyes among otherwise equal photographs',
      [1, 1.02, 0, 1.01],
      ['2 aboveAverage', '0 bestInScene', '3 belowAverage', '1 aboveAverage'],
    ],
    [
      'five images with known people, all poor',
      [-3, -4, -5, -6, -7],
      ['0 bestInScene', '1 undesirable', '2 undesirable', '3 undesirable', '4 undesirable'],
    ],
    ['four such images', [-3, -4, -5, -6], ['0 undesirable', '1 undesirable', '2 undesirable', '3 undesirable']],
    [
      'five images with unknown context',
      [-3, -4, -5, -6, -7],
      ['0 undesirable', '1 undesirable', '2 undesirable', '3 undesirable', '4 undesirable'],
      { contextType: 'unknown' },
    ],
  ])('%s', (_, scores, expected, image) => {
    // The single image at -2.25 and the pair with a gap of 0.3 show that the limits are strict: a
    // score equal to the floor is still acceptable, and a gap equal to the limit still gives the
    // milder class. In the cases with -3 and lower, all images fall under the floor, so the scene
    // size and the context alone decide whether there is a best image.
    expect(
      ranked(
        scores.map(score => ({ ...image, sceneRankingScore: score })),
        true,
      ),
    ).toEqual(expected)
  })

  test('if one image has no ranking score, the scene is ranked by the other scores', () => {
    // The second image lacks a ranking score, which rules that score out for the whole scene.
    // Neither image has an assessment score, so sharpness decides, and the first image goes last
    // despite its ranking score of 1.
    expect(ranked([{ sceneRankingScore: 1 }, { sceneRelativeSharpnessScore: 1 }], true)).toEqual([
      '1 average ?',
      '0 bestInScene',
    ])
  })
})

describe('by sharpness alone', () => {
  const sharp = (...scores: (number | undefined)[]) =>
    ranked(scores.map(score => ({ sceneRelativeSharpnessScore: score })))
  test('a drop in sharpness starts a new tier, and images without a score come last', () => {
    // Relative to the sharpest image the scores are 1, 0.97 and 0.5. The drop of 0.03 keeps the
    // first two together, and the drop of 0.47 starts a new tier.
    expect(sharp(0.5, 1, undefined, 0.97)).toEqual(['2 belowAverage', '0 bestInScene', '3 average ?', '1 aboveAverage'])
    expect(groupByRelativeSharpness([1, 0.97, 0.5])).toEqual(['above_average', 'above_average', 'below_average'])
  })
  test('without any sharpness score no image is the best, but if all are zero the first one is', () => {
    expect(sharp(undefined, undefined)).toEqual(['0 average ?', '1 average ?'])
    // Zero is a score, unlike undefined, so these images count as assessed and the first in rank
    // may become the best.
    expect(sharp(0, 0)).toEqual(['0 bestInScene', '1 average'])
  })
})

describe('by the two assessment scores', () => {
  // Grey follows red unless it is given, so most cases describe an image by one number. An image
  // with red alone still keeps the scene on this path, but cannot be assessed itself.
  const scored = (red: number, grey = red, contextType = 'first') => ({
    imageAssessmentScoreRed: red,
    imageAssessmentScoreGrey: grey,
    contextType,
  })
  test.each<[string, Partial<FirstPassPlusInput>[], string[]]>([
    ['one image below the threshold', [scored(-0.1)], ['0 undesirable']],
    [
      'two images with opposite signs, however close',
      [scored(0.05), scored(-0.05)],
      ['0 bestInScene', '1 undesirable'],
    ],
    ['two poor ones', [scored(-1), scored(-0.1)], ['1 undesirable', '0 bestInScene']],
    [
      'a third one far below',
      [scored(2.3), scored(2.31), scored(1)],
      ['1 aboveAverage', '0 bestInScene', '2 belowAverage'],
    ],
    ['a score missing', [scored(2), { imageAssessmentScoreRed: 2 }], ['0 bestInScene', '1 average ?']],
    [
      'one image that cannot be assessed, and a poor one',
      [scored(-1), { imageAssessmentScoreRed: 2 }],
      ['1 undesirable', '0 bestInScene ?'],
    ],
    [
      'important people come before a higher score',
      [scored(2.4, 2.4, 'unknown'), scored(2.3)],
      ['1 aboveAverage', '0 bestInScene'],
    ],
    ['equal scores are sorted by id', [scored(2), scored(2)], ['0 bestInScene', '1 aboveAverage']],
  ])('%s', (_, images, expected) => expect(ranked(images)).toEqual(expected))
})

test('each strength flags clearly more images than the next one, by either score', () => {
  // Twelve evenly spaced scores from 1.62 down to 0.41, so that a stricter preset has further
  // images to flag at each step.
  const scores = Array.from({ length: 12 }, (_, n) => 1.62 - n * 0.11)
  const isFlagged = (type: string) => type === 'belowAverage' || type === 'undesirable'
  const flagged = (strength: string) => {
    const byScore = bucketZudav2OvivScores(scores, builtInZudav2OvivPresets[strength])
    const byThresholds = rankScene(
      scores.map((score, at) => ({
        id: `i${at}`,
        contextType: 'first',
        imageAssessmentScoreRed: score + 2.25,
        imageAssessmentScoreGrey: score + 2.25,
      })),
      builtInFirstPassPlusPresets[strength],
    )
    return [
      byScore.filter(isFlagged).length,
      byThresholds.filter(({ firstPassPlusResult }) => isFlagged(firstPassPlusResult.assessmentType)).length,
    ]
  }
  const [ruthless, balanced, cautious] = ['Ruthless', 'Balanced', 'Cautious'].map(flagged)
  // Place 0 holds the count by ranking score and place 1 the count by thresholds. The added 1
  // demands a lead of at least two images.
  for (const at of [0, 1]) {
    expect(ruthless![at]).toBeGreaterThan(balanced![at]! + 1)
    expect(balanced![at]).toBeGreaterThan(cautious![at]! + 1)
  }
})
