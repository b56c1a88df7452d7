/*
 * Draws the SVG icons of the focus score and first pass filters from their props alone, without
 * state. The focus score icons share a square frame with corner brackets, and the first pass icons
 * share a hexagon. FirstPassFilterIcon chooses between an outline while loading, the colour of a
 * single class, a gradient for all classes, and ResultsIcon for one or two results.
 */
import type { ReactNode } from 'react'
import { classIcon } from '../../assessments/model/classes.ts'
import type { FocusScoreMode } from '../../images/model/filter.ts'
import type { FirstPassPlusAssessmentType } from '../../images/model/verdict.ts'
import { cn } from '../../ui/cn.ts'
import { colours } from '../../ui/colours.ts'
import { firstPassAssessmentColour } from '../../ui/ratings/firstPassAssessment.tsx'

// ------------------------------------------------------------------------------------------- focus scores

const darkText = colours.stealthBomber
const white = colours.arcticFox
/**
 * The index is the score itself, from 0 to 10, so 6 gets '#86CD12'. Inserting or removing a row
 * would shift the colours of the scores after it.
 */
const scoreColours: readonly [background: string, content: string][] = [
  [colours.parasect, white],
  [colours.parasect, white],
  ['#F88F19', white],
  [colours.jolteon, darkText],
  [colours.jolteon, darkText],
  [colours.jolteon, darkText],
  ['#86CD12', darkText],
  ['#86CD12', darkText],
  ['#29A30A', white],
  ['#29A30A', white],
  ['#29A30A', white],
]

const Brackets = ({ className }: { className: string }) => (
  <path
    d="M1 4.5V1h3.5M13.5 1H17v3.5M17 13.5V17h-3.5M4.5 17H1v-3.5"
    fill="none"
    strokeWidth="1.2"
    className={className}
  />
)
const frameProps = { width: 18, height: 18, viewBox: '0 0 18 18' } as const

/**
 * Drawn clockwise from the top. The colours are also the React keys of the sectors, so they have
 * to differ.
 */
const sectors = ['#29A30A', '#86CD12', '#EDD314', '#F88F19', '#E02927']
const sectorPath = (index: number) => {
  const point = (turn: number) => {
    // `turn` counts sectors, here 72 degrees each. The quarter turn taken off moves the start from
    // the right to the top: point(0) is '9.00 3.00'.
    const angle = (turn / sectors.length) * 2 * Math.PI - Math.PI / 2
    return `${(9 + 6 * Math.cos(angle)).toFixed(2)} ${(9 + 6 * Math.sin(angle)).toFixed(2)}`
  }
  // From the centre to the edge, along an arc of radius 6 and back. The arc flags '0 1' mean the
  // short way, clockwise, which is right as long as a sector is less than half the circle.
  return `M9 9L${point(index)}A6 6 0 0 1 ${point(index + 1)}z`
}
/** An icon with the colours of all scores. */
export const FocusWheelIcon = () => (
  <svg {...frameProps} aria-hidden="true">
    <Brackets className="stroke-robotFriend" />
    {sectors.map((colour, index) => (
      <path key={colour} d={sectorPath(index)} fill={colour} />
    ))}
  </svg>
)

/** A viewfinder with a ring: no score, any score, or a score that is not known yet. */
export const FocusRingIcon = ({ kind }: { kind: 'none' | 'any' | 'loading' }) => (
  <svg
    {...frameProps}
    aria-hidden="true"
    className={cn('stroke-robotFriend dark:stroke-tyranus', kind === 'loading' && 'animate-pulse')}
  >
    <Brackets className="stroke-current" />
    <circle cx="9" cy="9" r="5" fill="none" />
    {kind === 'none' && <path d="M5.5 12.5l7-7" />}
    {kind === 'any' && <path d="M7.5 7.5h3v3h-3z" fill="none" />}
  </svg>
)

interface FocusScoreIconProps {
  /** The score, or nothing for several scores together. */
  score?: number
  /**
   * Adds a small arrow at the top for 'filter-above' or at the bottom for 'filter-below', and none
   * for 'filter-exact'.
   */
  mode?: FocusScoreMode
  /** Whether this is the sharpest photograph of its scene. */
  isBest?: boolean
}

export function FocusScoreFilterIcon({ score, mode = 'filter-exact', isBest }: FocusScoreIconProps) {
  // The best photograph has its own colour whatever its score, though the number is still drawn.
  // Several scores get a neutral dark. A score without a row in the table, such as 11, takes the
  // colours of 1.
  const [background, content] = isBest
    ? [colours.squirtle, white]
    : score === undefined
      ? [darkText, white]
      : (scoreColours[score] ?? scoreColours[1]!)
  return (
    <svg {...frameProps} aria-hidden="true">
      <path d="M1 4.5V1h3.5M13.5 1H17v3.5M17 13.5V17h-3.5M4.5 17H1v-3.5" fill="none" stroke={background} />
      <circle cx="9" cy="9" r="6.5" fill={background} />
      {score === undefined ? (
        <path d="M7 7h4v4H7z" fill="none" stroke={content} />
      ) : (
        <text x="9" y="12" textAnchor="middle" fill={content} className="font-bold text-[8px]">
          {score}
        </text>
      )}
      {mode !== 'filter-exact' && (
        <path
          d={mode === 'filter-above' ? 'M7.6 3.9L9 2.9l1.4 1' : 'M7.6 14.1L9 15.1l1.4-1'}
          fill="none"
          stroke={content}
          strokeWidth=".8"
        />
      )}
    </svg>
  )
}

// ------------------------------------------------------------------------------------------- first pass

const hexagon = 'M6 0l6 3.5v7L6 14l-6-3.5v-7z'
/**
 * The view box has the exact size of the `hexagon` path, so the shape fills it from edge to edge.
 */
const Hexagon = ({ children }: { children: ReactNode }) => (
  <svg width="12" height="14" viewBox="0 0 12 14" aria-hidden="true">
    {children}
  </svg>
)

interface FirstPassFilterIconProps {
  /**
   * Read as assessment classes if isFirstPassPlus is set, and otherwise as the results that
   * ResultsIcon knows.
   */
  selection: readonly string[]
  isLoading: boolean
  isFirstPassPlus?: boolean
  isHighlightsMode?: boolean
}

export function FirstPassFilterIcon({
  selection,
  isLoading,
  isFirstPassPlus = false,
  isHighlightsMode,
}: FirstPassFilterIconProps) {
  // Checked first, so no choice is shown while loading. This outline is drawn slightly inside the
  // hexagon to keep its stroke from being cut off.
  if (isLoading)
    return (
      <Hexagon>
        <path d="M6 .6l5.4 3.2v6.4L6 13.4.6 10.2V3.8z" fill="none" className="stroke-robotFriend dark:stroke-tyranus" />
      </Hexagon>
    )
  // One class has a colour of its own. The cast is not checked at run time, so callers must pass a
  // valid class here.
  if (isFirstPassPlus && selection.length === 1)
    return (
      <Hexagon>
        <path
          d={hexagon}
          fill={firstPassAssessmentColour(classIcon(selection[0] as FirstPassPlusAssessmentType), isHighlightsMode)}
        />
      </Hexagon>
    )
  // Several classes, no choice at all, or all three results share one icon. What gets past this
  // line is one or two results, as ResultsIcon expects.
  if (isFirstPassPlus || selection.length === 0 || selection.length > 2) return <AllClassesIcon />
  return <ResultsIcon selection={selection} />
}

/**
 * The gradient id counts for the whole document. Several of these icons on a page are fine because
 * their gradients are identical; a variant with other colours would need another id.
 */
const AllClassesIcon = () => (
  <Hexagon>
    <linearGradient id="all-classes" x1="0" y1="0" x2="1" y2="1">
      <stop stopColor="#E03EAE" />
      <stop offset="1" stopColor="#8C5AE9" />
    </linearGradient>
    <path d={hexagon} fill="url(#all-classes)" />
    <path
      d="M6 3.4c.4 2.3 1 3 3.3 3.6-2.3.6-2.9 1.3-3.3 3.6C5.6 8.3 5 7.6 2.7 7 5 6.4 5.6 5.7 6 3.4z"
      className="fill-arcticFox"
    />
  </Hexagon>
)

/** An icon for one or two results, with the better one on the left. */
export function ResultsIcon({ selection }: { selection: readonly string[] }) {
  const fill = { potential: colours.squirtle, unlikely: colours.robotFriend, undesirable: colours.parasect }
  // Filtering the fixed list gives the order from better to worse, however the selection is
  // ordered, and drops unknown names. ['undesirable', 'potential'] becomes potential, undesirable.
  const shown = (['potential', 'unlikely', 'undesirable'] as const).filter(result => selection.includes(result))
  // With no known result the icon takes the colour of 'unlikely'.
  const [better = 'unlikely'] = shown
  // For a single result this equals `better`, and the right half is not painted over.
  const worse = shown.at(-1) ?? better
  return (
    <Hexagon>
      <path d={hexagon} fill={fill[better]} />
      {worse !== better && <path d="M6 0l6 3.5v7L6 14z" fill={fill[worse]} />}
    </Hexagon>
  )
}
