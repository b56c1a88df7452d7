import { classIcon } from '../../../assessments/model/classes.ts'
import {
  effectiveFirstPassPlusAssessment,
  type HighlightSets,
  isInHighlightScene,
} from '../../../assessments/model/highlights.ts'
import type { Asset } from '../../../images/model/image.ts'
import { cn } from '../../../ui/cn.ts'
import { firstPassAssessmentColour } from '../../../ui/ratings/firstPassAssessment.tsx'
import { useExplainerToggle } from '../VerdictIndicator.tsx'

interface SceneRankIndicatorProps {
  image: Asset
  highlights: HighlightSets
  onBottom: boolean
  isActive: boolean
  /** Else the colour is an edge, until the pointer is there. */
  isFilled: boolean
}

/** The place of an image in its scene, on the colour of its verdict, which a click explains. */
export function SceneRankIndicator({ image, highlights, onBottom, isActive, isFilled }: SceneRankIndicatorProps) {
  const type = effectiveFirstPassPlusAssessment(image, highlights)
  const rank = image.firstPassPlusResult?.sceneRank ?? image.sceneRank
  const colour = type && firstPassAssessmentColour(classIcon(type), isInHighlightScene(image, highlights))
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-hidden // the same stands in the side navigation, where keys reach it
      data-testid="scene-rank"
      {...useExplainerToggle(image.id)}
      style={{ backgroundColor: isFilled ? colour : undefined, borderColor: colour ?? 'transparent' }}
      className={cn(
        'flex shrink-0 items-center justify-center font-semibold text-10 tabular-nums',
        onBottom ? 'h-[18px] border-b-2' : 'w-[18px] border-l-2',
        isFilled && colour ? 'text-white' : !isActive && 'bg-caspar text-shadyLady dark:bg-kahu dark:text-tyranus',
      )}
    >
      {rank !== undefined && rank + 1}
    </button>
  )
}
