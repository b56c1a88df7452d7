import type { MessageId } from '../../ui/locales/messages.ts'

/** The classes of an image, as stored, filtered by and sent. */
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

export const firstPassPlusLabelIds = {
  [FirstPassPlusAssessmentType.shootHighlight]: 'toolbar.filters.firstPassPlus.shootHighlight',
  [FirstPassPlusAssessmentType.best]: 'toolbar.filters.firstPassPlus.best',
  [FirstPassPlusAssessmentType.aboveAverage]: 'toolbar.filters.firstPassPlus.aboveAverage',
  [FirstPassPlusAssessmentType.average]: 'toolbar.filters.firstPassPlus.average',
  [FirstPassPlusAssessmentType.belowAverage]: 'toolbar.filters.firstPassPlus.belowAverage',
  [FirstPassPlusAssessmentType.undesirable]: 'toolbar.filters.firstPassPlus.undesirable',
  [FirstPassPlusAssessmentType.unableToAssess]: 'toolbar.filters.firstPassPlus.unableToAssess',
} as const satisfies Record<FirstPassPlusAssessmentType, MessageId>

/** Best first, as menus list them. */
export const firstPassPlusClassOrder = Object.values(FirstPassPlusAssessmentType)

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
