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

/** Best first, as menus list them. */
export const firstPassPlusClassOrder = Object.values(FirstPassPlusAssessmentType)

/** The interface kit names the best one differently. */
export const classIcon = (type: FirstPassPlusAssessmentType) => (type === 'bestInScene' ? 'best' : type)
