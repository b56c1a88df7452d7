import { expect, test } from 'vitest'
import type { FilterValue } from '../../../images/model/filter.ts'
import type { Translate } from '../../../ui/locales/useTranslation.ts'
import { focusScorePhrase } from './focusScorePhrase.ts'

/**
 * Returns the last part of the message id, followed by any values: the id ending in scoreOf with
 * the value 10 gives "scoreOf 10".
 */
const t = ((message: string | { id: string; values: object }) =>
  typeof message === 'string'
    ? message.split('.').at(-1)
    : `${message.id.split('.').at(-1)} ${Object.values(message.values)}`) as unknown as Translate

// The rows with 10 and above and with 1 and below expect no addition, because the scale ends
// there.
test.each<[FilterValue[], string]>([
  [['all', 'no-score'], 'allImages'],
  [['no-score'], 'withoutScores'],
  [['no-score', '10', 'filter-above'], 'scoreOf 10 andWithoutScores'],
  [['1', 'filter-below'], 'scoreOf 1'],
  [['7', 'filter-above'], 'scoreOf 7andAbove'],
  [['3', '5', 'filter-exact'], 'scoresOf 3/5'],
])('%j is described as "%s"', (values, expected) => {
  expect(focusScorePhrase(values, t, words => words.join('/'))).toBe(expected)
})
