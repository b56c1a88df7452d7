import type { ProgressEstimate } from '../../../projects/workflows/progress.ts'
import type { Translate } from '../../../ui/locales/useTranslation.ts'

/** For tooltips: how much the engine has found yet of what a filter goes by. */
export const processingValues = ({ percentComplete, timeRemaining }: ProgressEstimate, t: Translate) => ({
  state: percentComplete < 100 ? 'loading' : 'null',
  percentComplete,
  timeRemaining: timeRemaining ? t(timeRemaining) : 'null',
})
