import { classIcon } from '../../assessments/model/classes.ts'
import {
  effectiveFirstPassPlusAssessment,
  type HighlightSets,
  isInHighlightScene,
} from '../../assessments/model/highlights.ts'
import type { Asset } from '../../images/model/image.ts'
import { firstPassAssessmentColour } from '../../ui/ratings/firstPassAssessment.tsx'
import { resultColours } from './badges.tsx'

/** Returns the colour of the verdict on an image, or undefined if there is none yet. */
export function verdictColour(image: Asset, highlights: HighlightSets): string | undefined {
  if (!image.firstPassResult) return
  const type = image.firstPassPlusResult && effectiveFirstPassPlusAssessment(image, highlights)
  return type
    ? firstPassAssessmentColour(classIcon(type), isInHighlightScene(image, highlights))
    : resultColours[image.firstPassResult]
}
