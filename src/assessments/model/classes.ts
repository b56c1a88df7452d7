import { FirstPassPlusAssessmentType } from '../../images/model/verdict.ts'
import type { MessageId } from '../../ui/locales/messages.ts'

export const firstPassPlusLabelIds = {
  [FirstPassPlusAssessmentType.shootHighlight]: 'toolbar.filters.firstPassPlus.shootHighlight',
  [FirstPassPlusAssessmentType.best]: 'toolbar.filters.firstPassPlus.best',
  [FirstPassPlusAssessmentType.aboveAverage]: 'toolbar.filters.firstPassPlus.aboveAverage',
  [FirstPassPlusAssessmentType.average]: 'toolbar.filters.firstPassPlus.average',
  [FirstPassPlusAssessmentType.belowAverage]: 'toolbar.filters.firstPassPlus.belowAverage',
  [FirstPassPlusAssessmentType.undesirable]: 'toolbar.filters.firstPassPlus.undesirable',
  [FirstPassPlusAssessmentType.unableToAssess]: 'toolbar.filters.firstPassPlus.unableToAssess',
} as const satisfies Record<FirstPassPlusAssessmentType, MessageId>

/** The classes from best to worst, as menus list them. */
export const firstPassPlusClassOrder = Object.values(FirstPassPlusAssessmentType)

/** Returns the icon of a class. The interface kit has another name for the best one. */
export const classIcon = (type: FirstPassPlusAssessmentType) => (type === 'bestInScene' ? 'best' : type)
