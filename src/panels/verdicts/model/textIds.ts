/*
 * Chooses the message ids that explain a verdict, without translating anything. `verdictTextIds`
 * starts from the class and then looks at the flags and the scene size; most ids follow one of two
 * naming patterns, and the exceptions are written out. `placeInScene` serves the engine's own
 * verdicts, whose ids are composed by the caller.
 */
import type { FirstPassPlusAssessmentType, FirstPassPlusResult } from '../../../images/model/verdict.ts'
import type { MessageId } from '../../../ui/locales/messages.ts'

interface VerdictTextIds {
  /** The text around the description. */
  explainer: MessageId
  description: MessageId
  /**
   * Missing for 'unableToAssess', so callers must be ready to show nothing.
   */
  tooltip?: MessageId
}

/**
 * Returns the texts for a class. There are special ones for a scene with one image, for images that could not be
 * assessed, and for images without faces.
 */
export function verdictTextIds(
  type: FirstPassPlusAssessmentType,
  { isUnableToAssess, isFaceless }: Pick<FirstPassPlusResult, 'isUnableToAssess' | 'isFaceless'>,
  sceneSize: number,
): VerdictTextIds {
  const isSingle = sceneSize === 1
  switch (type) {
    case 'bestInScene':
      // Comes before the check for a single image, because an unassessed image needs its own texts
      // in a scene of any size. Its tooltip is the same for both sizes.
      if (isUnableToAssess)
        return {
          explainer: isSingle
            ? 'firstPassPlus.explainerText.best.unableToAssess.singleImage'
            : 'firstPassPlus.explainerText.best.unableToAssess',
          description: isSingle
            ? 'firstPassPlus.description.best.unableToAssess.singleImage'
            : 'firstPassPlus.description.best.unableToAssess',
          tooltip: 'firstPassPlus.tooltipText.tooltip.best.unableToAssess',
        }
      return isSingle ? alone('best') : usual('best')
    case 'undesirable':
      return isSingle ? alone(type) : usual(type)
    case 'average':
      if (!isUnableToAssess) return usual(type)
      return {
        explainer: 'firstPassPlus.explainerText.average.unableToAssess',
        description: 'firstPassPlus.description.average.unableToAssess',
        tooltip: 'firstPassPlus.tooltipText.tooltip.average.unableToAssess',
      }
    case 'belowAverage':
      // Only the description changes for an image without faces; explainer and tooltip stay as
      // usual.
      if (!isFaceless) return usual(type)
      return { ...usual(type), description: 'firstPassPlus.description.belowAverage.noFaces' }
    case 'unableToAssess':
      return {
        explainer: 'firstPassPlus.explainerText.explainer.unableToAssess',
        description: 'firstPassPlus.description.unableToAssess',
      }
    // Reached by classes whose texts depend on neither flags nor scene size. Their names must be
    // in `Usual`, or this does not compile.
    default:
      return usual(type)
  }
}

type Usual = 'shootHighlight' | 'best' | 'aboveAverage' | 'average' | 'belowAverage' | 'undesirable'
/**
 * For example, 'average' gives the description 'firstPassPlus.description.average'.
 */
const usual = (name: Usual): VerdictTextIds => ({
  explainer: `firstPassPlus.explainerText.explainer.${name}`,
  description: `firstPassPlus.description.${name}`,
  tooltip: `firstPassPlus.tooltipText.tooltip.${name}`,
})
/**
 * The ids for an image that is alone in its scene. In the explainer's id the class name replaces
 * the part 'explainer' used above.
 */
const alone = (name: 'best' | 'undesirable'): VerdictTextIds => ({
  explainer: `firstPassPlus.explainerText.${name}.singleImage`,
  description: `firstPassPlus.description.${name}.singleImage`,
  tooltip: `firstPassPlus.tooltipText.tooltip.${name}.singleImage`,
})

/** Returns the position of an image in its scene for the texts of the engine's own verdicts. `rank` starts at 0. */
export function placeInScene(rank: number | undefined, sceneSize: number) {
  // Rank 0 is tested first, because in a scene of one it is also the last rank.
  if (rank === 0) return sceneSize === 1 ? 'onlyInScene' : 'firstInScene'
  return rank === sceneSize - 1 ? 'lastInScene' : 'midScene'
}
