import type { ApcProgressStep } from './progress.ts'

const texts = {
  analyzing: 'miniApc.timeRemaining.analyzing',
  preprocessing: 'miniApc.timeRemaining.preprocessing',
  uploading: 'miniApc.timeRemaining.preprocessing',
  training: 'miniApc.timeRemaining.training',
} as const

/** The text that tells how long a run usually takes from this step on. */
export const apcTimeRemainingText = (step: ApcProgressStep) => texts[step]
