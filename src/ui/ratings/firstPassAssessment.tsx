/*
 * Gives each assessment a colour, used by both a hexagonal icon and a text label. The keys of the
 * colour table define the type, so a new assessment starts there. Icon and label both ask
 * `firstPassAssessmentColour`, which makes one exception to the table, for `aboveAverage` in a
 * highlight scene.
 */
import type { ComponentProps } from 'react'
import { cn } from '../cn.ts'
import { colours } from '../colours.ts'
import { AllAssessmentsIcon } from '../icons/AllAssessmentsIcon.tsx'

/**
 * `average` and `unableToAssess` share a colour, so the colour alone does not tell them apart.
 */
const firstPassAssessmentColours = {
  shootHighlight: colours.firstPassShootHighlight,
  best: colours.squirtle,
  aboveAverage: colours.firstPassAboveAverage,
  average: colours.robotFriend,
  belowAverage: colours.firstPassBelowAverage,
  undesirable: colours.parasect,
  unableToAssess: colours.robotFriend,
}
export type FirstPassPlusAssessmentType = keyof typeof firstPassAssessmentColours

export function firstPassAssessmentColour(type: FirstPassPlusAssessmentType, inHighlightScene = false): string {
  if (inHighlightScene && type === 'aboveAverage') return colours.firstPassHighlightSceneAboveAverage
  return firstPassAssessmentColours[type]
}

interface FirstPassAssessmentIconProps {
  value: FirstPassPlusAssessmentType | 'all'
  isHighlightsMode?: boolean
}

export function FirstPassAssessmentIcon({ value, isHighlightsMode }: FirstPassAssessmentIconProps) {
  // `all` has no entry in the colour table, so it has to leave before the lookup.
  if (value === 'all') return <AllAssessmentsIcon />
  return (
    <svg
      width="16"
      height="18"
      viewBox="0 0 16 18"
      fill={firstPassAssessmentColour(value, isHighlightsMode)}
      aria-hidden="true"
    >
      <path d="m8 0 8 4.5v9L8 18l-8-4.5v-9z" />
    </svg>
  )
}

interface FirstPassAssessmentLabelProps extends ComponentProps<'span'> {
  assessmentType: FirstPassPlusAssessmentType
  inHighlightScene?: boolean
}

export function FirstPassAssessmentLabel({
  assessmentType,
  inHighlightScene,
  style,
  className,
  ...props
}: FirstPassAssessmentLabelProps) {
  // `style` is spread after the colour, so a caller can replace it.
  return (
    <span
      {...props}
      className={cn('font-bold', className)}
      style={{ color: firstPassAssessmentColour(assessmentType, inHighlightScene), ...style }}
    />
  )
}
