import {
  type FirstPassPlusConfig,
  type Zudav2OvivBucketing,
  zudav2OvivDefaults,
} from '../../../assessments/model/settings.ts'

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
const isNumber = (value: unknown) => Number.isFinite(value)
const isFactors = (value: unknown) => isObject(value) && isNumber(value.stdFactorGrey) && isNumber(value.stdFactorRed)

const fields: Record<keyof FirstPassPlusConfig, (value: unknown) => boolean> = {
  hardRejectRedThreshold: isNumber,
  twoImageStdThresholdRedBase: isNumber,
  twoImageStdThresholdGreyBase: isNumber,
  minStdThreshold: isNumber,
  redStrictnessFactor: isNumber,
  greyStrictnessFactor: isNumber,
  multiImageStdThresholds: isFactors,
  unknownStdThresholds: isFactors,
}

/** Whether a pasted value is valid. It may contain only the fields that it changes. */
export const isFirstPassPlusConfig = (value: unknown): value is Partial<FirstPassPlusConfig> =>
  isObject(value) &&
  Object.entries(fields).every(([field, isValid]) => value[field] === undefined || isValid(value[field]))

export const isZudav2OvivBucketing = (value: unknown): value is Zudav2OvivBucketing =>
  isObject(value) && Object.keys(zudav2OvivDefaults).every(knob => isNumber(value[knob]))
