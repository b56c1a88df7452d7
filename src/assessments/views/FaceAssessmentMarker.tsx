/*
 * Draws a small marker whose upper shape has the colour of the eyes and whose lower band has the
 * colour of the focus, with a tooltip of two rows that appears on hover. The preferences decide
 * the colours and which of the two parts are shown. A part that is switched off loses its colour,
 * and the missing colour is what hides both its shape and its tooltip row. The size follows the
 * width of the face on the screen.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectAssessmentColorType, selectShownInCloseUps, selectShownInPhotograph } from '../../preferences/select.ts'
import { cn } from '../../ui/cn.ts'
import { colours } from '../../ui/colours.ts'
import { contrastTextColour } from '../../ui/contrastTextColour.ts'
import { getAssessmentColors, translucentClear } from '../model/colorSchemes.ts'
import type { AssessedFace } from '../model/sampleFaces.ts'
import { EyeIcon } from './EyeIcon.tsx'
import { EyeDescriptionLabel, FocusLabel } from './FaceLabels.tsx'

interface FaceAssessmentMarkerProps {
  /**
   * Either assessment may be missing, and then no marker is drawn.
   */
  face: Pick<AssessedFace, 'eyes' | 'focus'>
  /** The width of the face on the screen. */
  faceWidth: number
  /**
   * Puts the tooltip on the left of the marker, for faces with too little room on their right.
   */
  isTooltipLeft?: boolean
  /**
   * Chooses which pair of visibility preferences applies: the one for close-ups or the one for the
   * photograph.
   */
  isCloseUpsPanel?: boolean
  onPointerEnter?: () => void
}

/**
 * A marker centred below a face: an eye and a band in the colours of its eyes and its focus. A tooltip explains them.
 */
export function FaceAssessmentMarker(props: FaceAssessmentMarkerProps) {
  const { face, faceWidth, isTooltipLeft, isCloseUpsPanel, onPointerEnter } = props
  const { eyes, focus } = face
  const { eyesHex, focusHex } = getAssessmentColors(useSelector(selectAssessmentColorType), face)
  // The selector varies but the hook is called on each render. The early return has to stay below
  // the hooks, because React needs the same hooks in the same order every time.
  const shown = useSelector(isCloseUpsPanel ? selectShownInCloseUps : selectShownInPhotograph)
  // Both assessments are required even if only one is shown, since the tooltip builds both of its
  // rows from them.
  if (!eyes || !focus || !(shown.eyes || shown.focus)) return null
  const eyeColor = shown.eyes ? eyesHex : undefined
  const focusColor = shown.focus ? focusHex : undefined
  // A face 220 pixels wide gives 24 / 19, about 1.26, and wider faces stay at that. As the width
  // nears zero the scale nears 17 / 19, about 0.89. The drawing is 19 units wide, so the marker
  // measures between 17 and 24 pixels.
  const scale = faceMarkerScale(faceWidth)
  return (
    <div
      data-testid="face-marker"
      className="group pointer-events-auto absolute -translate-x-1/2 cursor-default px-1 pb-2 hover:z-10"
      onPointerEnter={onPointerEnter}
    >
      <AssessmentIndicator scale={scale} eyeColor={eyeColor} focusColor={focusColor} />
      <div
        style={{ top: 9 + 4 * scale, [isTooltipLeft ? 'right' : 'left']: `calc(100% + ${9 * scale}px)` }}
        className={cn(
          'pointer-events-none invisible absolute z-10 -translate-y-1/2 scale-75 text-11 text-arcticFox opacity-0 transition-all delay-50 duration-100 ease-out',
          'group-hover:visible group-hover:scale-100 group-hover:opacity-100 motion-reduce:transition-none',
          isTooltipLeft ? 'origin-right' : 'origin-left',
        )}
      >
        <AssessmentTooltipRow
          color={eyeColor}
          indicator={<EyeIcon eyes={eyes} />}
          description={<EyeDescriptionLabel eyes={eyes} />}
          left={isTooltipLeft}
          top
        />
        <AssessmentTooltipRow
          color={focusColor}
          indicator={Math.round(focus.userFacingScore)}
          description={<FocusLabel focus={focus} />}
          left={isTooltipLeft}
        />
      </div>
    </div>
  )
}

/** Returns the scale of the marker: larger below larger faces, within limits. */
const faceMarkerScale = (faceWidth: number) => Math.min(24, 17 + (faceWidth * 7) / 220) / 19

/**
 * Both shapes share one 19 by 13 coordinate system, so they keep their places when one of them is
 * left out. The white pupil is drawn after the eye, as later SVG elements cover earlier ones.
 */
function AssessmentIndicator(props: { scale: number; eyeColor?: string; focusColor?: string }) {
  const { scale, eyeColor, focusColor } = props
  return (
    <svg
      width={19 * scale}
      height={13 * scale}
      viewBox="0 0 19 13"
      aria-hidden="true"
      stroke="#fff"
      strokeWidth="0.75"
      strokeLinejoin="round"
      className="block overflow-visible drop-shadow-[0_0_1px_rgb(0_0_0/60%)] *:transition-[fill] *:duration-100 *:ease-out"
    >
      {eyeColor && <path fill={eyeColor} d="M1.5 3.4Q9.5-3.4 17.5 3.4 9.5 10.2 1.5 3.4Z" />}
      {eyeColor && <circle cx="9.5" cy="3.4" r="1.5" fill="#fff" />}
      {focusColor && <path fill={focusColor} d="M0 7.2Q9.5 18.4 19 7.2l-1.3-2Q9.5 11 1.3 5.2Z" />}
    </svg>
  )
}

interface AssessmentTooltipRowProps {
  /** Without a colour, the row is empty but still takes up space. */
  color?: string
  indicator: ReactNode
  description: ReactNode
  /** Whether the tooltip is to the left of its marker. */
  left?: boolean
  /**
   * Marks the upper row, which decides the rounded corners and which half of the arrow is drawn.
   */
  top?: boolean
}

/**
 * A row without a colour is made invisible instead of being removed. The tooltip is centred on its
 * own height, so a missing row would shift the seam, and with it the arrow's tip, away from the
 * marker.
 */
function AssessmentTooltipRow({ color, indicator, description, left, top }: AssessmentTooltipRowProps) {
  // The translucent colour is swapped for a solid one before the contrast is computed, so that the
  // text colour is chosen for the ground that is really painted.
  const ground = color === translucentClear ? colours.cinderBlock : color
  const isDarkText = ground && contrastTextColour(ground) === 'stealthBomber'
  return (
    <div
      className={cn(
        'relative flex h-7 overflow-visible whitespace-nowrap bg-tui',
        left && 'flex-row-reverse',
        top ? 'rounded-t-3' : 'rounded-b-3',
        !color && 'invisible',
      )}
    >
      <span
        style={{ backgroundColor: ground }}
        className={cn('flex w-7 items-center justify-center font-bold', isDarkText && 'text-stealthBomber')}
      >
        {indicator}
      </span>
      <span className="flex grow items-center px-3">{description}</span>
      <span
        style={{ backgroundColor: ground, clipPath: arrowShape(left, top) }}
        className={cn('absolute h-2 w-3', left ? '-right-3' : '-left-3', top ? 'bottom-0' : 'top-0')}
      />
    </div>
  )
}

/** Returns half of an arrow. Each of the two rows has one half, and they meet where the rows touch. */
function arrowShape(left?: boolean, top?: boolean): string {
  // `near` is the side that touches the row and `far` is the tip. For a tooltip on the left, the
  // upper row gets the corners (0, 0), (0, 100%) and (100%, 100%): its tip points right, at the
  // bottom edge, where the lower row's half continues.
  const [near, far] = left ? ['0', '100%'] : ['100%', '0']
  return top ? `polygon(${near} 0, ${near} 100%, ${far} 100%)` : `polygon(${near} 0, ${far} 0, ${near} 100%)`
}
