/** Classes of an image within its scene, under the names by which they are stored, filtered and sent. */
export const FirstPassPlusAssessmentType = {
  shootHighlight: 'shootHighlight',
  best: 'bestInScene',
  aboveAverage: 'aboveAverage',
  average: 'average',
  belowAverage: 'belowAverage',
  undesirable: 'undesirable',
  unableToAssess: 'unableToAssess',
} as const
export type FirstPassPlusAssessmentType = (typeof FirstPassPlusAssessmentType)[keyof typeof FirstPassPlusAssessmentType]

/** The ranking's result for one image. */
export interface FirstPassPlusResult {
  assessmentType: FirstPassPlusAssessmentType
  /** 0 is the best of its scene; absent on hidden members of a stack. */
  sceneRank?: number
  isUnableToAssess?: true
  isFaceless?: true
}

export function firstPassPlusResultsEqual(a: FirstPassPlusResult | undefined, b: FirstPassPlusResult | undefined) {
  if (a === b) return true
  return (
    a?.assessmentType === b?.assessmentType &&
    a?.sceneRank === b?.sceneRank &&
    a?.isUnableToAssess === b?.isUnableToAssess &&
    a?.isFaceless === b?.isFaceless
  )
}
