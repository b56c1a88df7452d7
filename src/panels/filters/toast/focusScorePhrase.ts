/*
 * Puts a focus score filter into words. The special tokens are dealt with first, then a list of
 * exact scores, and last a single score with an optional "and above" or "and below".
 */
import { type FilterValue, parseFocusScoreFilter } from '../../../images/model/filter.ts'
import type { Translate } from '../../../ui/locales/useTranslation.ts'

export function focusScorePhrase(
  values: readonly FilterValue[],
  t: Translate,
  or: (words: readonly string[]) => string,
): string {
  const { tokens, scores, mode } = parseFocusScoreFilter(values)
  const withoutScores = tokens.includes('no-score')
  if (tokens.includes('all'))
    return t(
      withoutScores ? 'toolbar.filters.toast.focusScore.allImages' : 'toolbar.filters.toast.focusScore.allWithScores',
    )
  // Neither all nor a score was given, so there is no number to name.
  if (!scores.length) return t('toolbar.filters.toast.focusScore.withoutScores')

  // Carries its own leading space and is empty when not needed, so it can be added to either
  // sentence below.
  const and = withoutScores ? ` ${t('toolbar.filters.toast.focusScore.andWithoutScores')}` : ''
  if (mode === 'filter-exact' && scores.length > 1)
    return t({ id: 'toolbar.filters.toast.focusScore.scoresOf', values: { scores: or(scores.map(String)) } }) + and

  // Only the first score counts here. At the ends of the scale the direction adds nothing: 10 and
  // above is just 10, and 1 and below is just 1, while 7 and above keeps its addition.
  const score = Number(scores[0])
  const beyond =
    mode === 'filter-above' && score !== 10
      ? t('toolbar.filters.toast.focusScore.andAbove')
      : mode === 'filter-below' && score !== 1
        ? t('toolbar.filters.toast.focusScore.andBelow')
        : ''
  return t({ id: 'toolbar.filters.toast.focusScore.scoreOf', values: { value: score } }) + beyond + and
}
