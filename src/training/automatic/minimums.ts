import { getFlagVariant } from '../../clients/flags/flags.ts'
import { parseFlagPayload, styleTrainingThresholdsSchema } from '../../clients/flags/payloads.ts'
import { automaticCreationMinImages, automaticCreationMinImagesBw } from '../../styles/remembered.ts'
import type { Minimums } from '../model/sufficiency.ts'

const FLAG = 'bwPresetTraining'

/** Returns the numbers of edited images that automatic styles need. */
export function minimumImages(): Minimums {
  const { minClusterStartAssets } = parseFlagPayload(styleTrainingThresholdsSchema, getFlagVariant(FLAG).payload)
  return { colour: automaticCreationMinImages.get(), bw: minClusterStartAssets ?? automaticCreationMinImagesBw.get() }
}
