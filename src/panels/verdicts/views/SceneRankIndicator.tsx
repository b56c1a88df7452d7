import type { ReactNode } from 'react'
import type { HighlightSets } from '../../../assessments/model/highlights.ts'
import type { Asset } from '../../../images/model/image.ts'
import { cn } from '../../../ui/cn.ts'
import { PulsingEllipsis } from '../../../ui/progress/PulsingEllipsis.tsx'
import { useExplainerToggle, VerdictBadge } from '../FirstPassIndicator.tsx'
import { VerdictTooltip } from '../VerdictTooltip.tsx'
import { verdictColour } from '../verdictColour.ts'

interface SceneRankIndicatorProps {
  image: Asset
  highlights: HighlightSets
  onBottom: boolean
  isActive: boolean
  /** Whether the image is in the active scene. Otherwise only its edge is coloured until the pointer is on it. */
  isFilled: boolean
  /** Whether the engine has not analysed the image yet. */
  isAwaited: boolean
  isPointedAt: boolean
}

/** Shows the rank of an image in its scene, on the colour of its verdict. A click explains the verdict. */
export function SceneRankIndicator(props: SceneRankIndicatorProps) {
  const { image, highlights, onBottom, isActive, isFilled, isAwaited, isPointedAt } = props
  const rank = image.firstPassPlusResult?.sceneRank ?? image.sceneRank
  const colour = verdictColour(image, highlights)
  const strip = (
    <span
      data-testid="scene-rank"
      style={{ '--verdict': colour } as object}
      className={cn(
        'flex shrink-0 items-center justify-center border-(--verdict) font-semibold text-10 tabular-nums',
        onBottom ? 'h-[18px] w-full' : 'h-full w-[18px]',
        colour && isFilled && 'bg-(--verdict) text-arcticFox',
        colour && !isFilled && 'hover:border-0 hover:bg-(--verdict) hover:text-arcticFox',
        colour && !isFilled && (onBottom ? 'border-b-2' : 'border-l-2'),
        !(colour && isFilled) &&
          (isActive && colour
            ? 'bg-satansHeart text-arcticFox'
            : 'bg-caspar text-shadyLady dark:bg-kahu dark:text-tyranus'),
      )}
    >
      {isAwaited ? <PulsingEllipsis /> : rank !== undefined && rank + 1}
    </span>
  )
  if (!isPointedAt || !image.firstPassResult) return strip
  return (
    <VerdictTooltip
      image={image}
      badge={<VerdictBadge image={image} />}
      orientation={onBottom ? 'above' : 'right'}
      className={cn('shrink-0', onBottom ? 'w-full' : 'h-full')}
    >
      <Explaining image={image}>{strip}</Explaining>
    </VerdictTooltip>
  )
}

const Explaining = ({ image, children }: { image: Asset; children: ReactNode }) => (
  // hidden from screen readers, because the side navigation has the same button and can be reached with keys
  <button type="button" tabIndex={-1} aria-hidden className="grow" {...useExplainerToggle(image.id)}>
    {children}
  </button>
)
