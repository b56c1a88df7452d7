/*
 * Shows how the eyes and the focus of a face were assessed, either as badges with labels or only
 * as colours. Both forms take their colours from the scheme in the preferences, and show nothing
 * unless both assessments are there. The badges are in a stack that finds out, when the pointer
 * enters, on which side their labels have room. It passes the answer to its children through a
 * function, so that all labels open to the same side.
 */
import { Star } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { getAssessmentColors, strongerPillColour } from '../../assessments/model/colorSchemes.ts'
import type { Face } from '../../assessments/model/faces.ts'
import { EyeIcon } from '../../assessments/views/EyeIcon.tsx'
import { EyeDescriptionLabel, FocusLabel } from '../../assessments/views/FaceLabels.tsx'
import { selectAssessmentColorType, selectShownInCloseUps } from '../../preferences/select.ts'
import { cn } from '../../ui/cn.ts'
import { colours } from '../../ui/colours.ts'
import { Badge } from './Badge.tsx'

interface DetailedAssessmentsProps {
  face: Face
  /** The name, if the person is one of the key people. */
  keyPerson?: string
}

export function DetailedAssessments({ face, keyPerson }: DetailedAssessmentsProps) {
  const { eyes, focus } = face
  const { eyesHex, focusHex } = getAssessmentColors(useSelector(selectAssessmentColorType), face)
  const shown = useSelector(selectShownInCloseUps)
  // Without both assessments even the star of a key person is left out. The hooks come before this
  // return, because React needs them in the same order at each render.
  if (!eyes || !focus) return null
  return (
    <BadgeStack>
      {isLabelLeft => (
        <>
          {keyPerson !== undefined && (
            <Badge
              testId="key-person"
              color={colours.squirtle}
              indicator={<Star size={13} fill="currentColor" />}
              label={<span data-private>{keyPerson}</span>}
              isLabelLeft={isLabelLeft}
            />
          )}
          {shown.eyes && (
            <Badge
              testId="close-up-eyes"
              color={strongerPillColour(eyesHex!)}
              indicator={<EyeIcon eyes={eyes} size={18} />}
              label={<EyeDescriptionLabel eyes={eyes} />}
              isLabelLeft={isLabelLeft}
            />
          )}
          {shown.focus && (
            <Badge
              testId="close-up-focus"
              color={strongerPillColour(focusHex!)}
              indicator={Math.round(focus.userFacingScore)}
              label={<FocusLabel focus={focus} />}
              isLabelLeft={isLabelLeft}
            />
          )}
        </>
      )}
    </BadgeStack>
  )
}

/** A stack of badges. If their labels do not fit at the right edge of the window, they open to the left. */
function BadgeStack({ children }: { children: (isLabelLeft: boolean) => ReactNode }) {
  const stack = useRef<HTMLDivElement>(null)
  const [isLabelLeft, setLabelLeft] = useState(false)
  // The labels are hidden only by clipping, so they already have their full width when the pointer
  // arrives.
  function measure(): void {
    // The parent must be the tile itself, so nothing may be put between the tile and the stack.
    const tile = stack.current!.parentElement!.getBoundingClientRect()
    // The 0 is for a stack without labels, where Math.max would otherwise return -Infinity.
    const widest = Math.max(
      0,
      ...Array.from(stack.current!.querySelectorAll('[data-label]'), label => label.clientWidth),
    )
    // This starts from the left edge of the tile, not of the stack, which moves to the right when
    // the labels open to the left. The result thus does not depend on the present side. With a
    // tile at 1200, a stack of 24 and a label of 120, the sum is 1348: too much for a window of
    // 1300, but not for one of 1400.
    setLabelLeft(tile.left + stack.current!.offsetWidth + 4 + widest > innerWidth)
  }
  return (
    <div
      ref={stack}
      className={cn('absolute bottom-1 overflow-visible rounded-sm', isLabelLeft ? 'right-1' : 'left-1')}
      onPointerEnter={measure}
    >
      {children(isLabelLeft)}
    </div>
  )
}

/** Shows the assessments only as colours: a bar for focus and an eye for the eyes. */
export function SimpleAssessments({ face }: { face: Face }) {
  const { eyesHex, focusHex } = getAssessmentColors(useSelector(selectAssessmentColorType), face)
  if (!face.eyes || !face.focus) return null
  // The overlay lets the pointer through, so a click on the bar or the eye still reaches the
  // button beneath.
  return (
    <div className="pointer-events-none absolute inset-x-0 bottom-0">
      <svg width="20" height="12" viewBox="0 0 20 12" aria-hidden="true" className="mb-1 ml-1 drop-shadow-sm">
        <path fill={eyesHex} stroke="#fff" strokeWidth=".75" d="M1 6Q10-4 19 6 10 16 1 6Z" />
        <circle cx="10" cy="6" r="2.200" fill="#fff" />
      </svg>
      <div className="h-[5px]" style={{ backgroundColor: focusHex }} />
    </div>
  )
}
