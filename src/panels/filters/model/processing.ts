import type { ProgressEstimate } from '../../../projects/workflows/progress.ts'
import type { Translate } from '../../../ui/locales/useTranslation.ts'

/** Returns values for tooltips: how much of the data for a filter the engine has found. */
export const processingValues = ({ percentComplete, timeRemaining }: ProgressEstimate, t: Translate) => ({
  state: percentComplete < 100 ? 'loading' : 'null',
  percentComplete,
  timeRemaining: timeRemaining ? t(timeRemaining) : 'null',
})
