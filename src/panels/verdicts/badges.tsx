/*
 * Draws the verdict badges, which are small hexagons with an optional rank. The two exported
 * badges differ only in how they find the colour; both pass rank and size on to the same drawing.
 */
import { classIcon } from '../../assessments/model/classes.ts'
import type { FirstPassResult } from '../../images/model/image.ts'
import type { FirstPassPlusAssessmentType } from '../../images/model/verdict.ts'
import { colours } from '../../ui/colours.ts'
import { firstPassAssessmentColour } from '../../ui/ratings/firstPassAssessment.tsx'

interface BadgeProps {
  /** The rank, starting at 0. */
  rank?: number
  /**
   * The height in pixels; the width is 0.9 of it, as in the 18 by 20 view box.
   */
  size?: number
}

export const FirstPassPlusBadge = ({
  type,
  isInHighlightScene,
  ...badge
}: BadgeProps & { type: FirstPassPlusAssessmentType; isInHighlightScene: boolean }) => (
  <Hexagon colour={firstPassAssessmentColour(classIcon(type), isInHighlightScene)} {...badge} />
)

export const resultColours: Record<FirstPassResult, string> = {
  potential: colours.squirtle,
  unlikely: colours.robotFriend,
  undesirable: colours.parasect,
}
export const FirstPassResultBadge = ({ result, ...badge }: BadgeProps & { result: FirstPassResult }) => (
  <Hexagon colour={resultColours[result]} {...badge} />
)

/**
 * Rank 0 is drawn too, as only undefined hides the number. Rank 8 shows "9" in size 12, while rank
 * 9 shows "10" in size 10 to fit two digits.
 */
const Hexagon = ({ colour, rank, size = 18 }: BadgeProps & { colour: string }) => (
  <svg width={0.9 * size} height={size} viewBox="0 0 18 20" aria-hidden="true" className="shrink-0">
    <path d="M9 0l9 5v10l-9 5-9-5V5z" fill={colour} />
    {rank !== undefined && (
      <text
        x="9"
        y="14"
        textAnchor="middle"
        fill={colours.arcticFox}
        fontSize={rank < 9 ? 12 : 10}
        className="font-semibold tabular-nums"
      >
        {rank + 1}
      </text>
    )}
  </svg>
)
