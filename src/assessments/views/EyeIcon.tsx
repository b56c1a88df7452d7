/*
 * Turns an eye assessment into a small line drawing. The key, or failing that the description, is
 * mapped to a glyph name, and the name picks ready-made markup from one table, so several keys can
 * share a drawing. That markup is built once, when the module loads, and the component only wraps
 * it in an SVG of the wanted size. Input that maps to no name leaves a warning in the log and
 * renders nothing.
 */
import type { ReactNode } from 'react'
import { log } from '../../core/log.ts'
import type { EyeAssessment } from '../model/faceAssessments.ts'

/** An icon for what the engine found in the eyes of a face. */
export function EyeIcon({ eyes: { iconKey, description }, size = 20 }: { eyes: EyeAssessment; size?: number }) {
  // The key has precedence. If it is set but not in the table, the description is not tried, so
  // the icon stays away even when the description alone would have matched.
  const name = iconKey ? glyphOfKey[iconKey] : glyphOfDescription(description)
  if (!name) {
    // This runs while rendering, so a face that renders again logs its warning again.
    if (iconKey) log.warn('no icon found for type', iconKey)
    else log.warn('no icon found for description', description)
    return null
  }
  // Strokes take the colour of the surrounding text. Screen readers skip the drawing, so its
  // meaning has to be given in words elsewhere.
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 20 20"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      data-glyph={name}
    >
      {glyphs[name]}
    </svg>
  )
}

/** Draws an eye. `lid` is how far the lids open, and `iris` how much of the iris is visible. */
const eye = (lid: number, iris: number) => (
  <>
    <path d={`M2 10Q10 ${10 - 2 * lid} 18 10Q10 ${10 + 2 * lid} 2 10Z`} />
    <circle cx="10" cy="10" r={iris} fill="currentColor" stroke="none" />
  </>
)
/**
 * The drawings up to the table below are used while the table is being built, so they must be
 * declared before it.
 */
const lashes = <path d="M2 8Q10 15 18 8M4.700 10.700 3.200 13M10 12v2.700M15.300 10.700l1.500 2.300" />
const face = (eyes: ReactNode, mouth: ReactNode) => (
  <>
    {eyes}
    {mouth}
  </>
)
/**
 * Each eye is a line one unit long and 2.5 thick; the round caps inherited from the SVG turn it
 * into an oval dot.
 */
const openEyes = <path strokeWidth="2.5" d="M6.500 6.500v1M13.500 6.500v1" />
const happyEyes = <path d="M4 8Q6.200 4.800 8.400 8M11.600 8Q13.800 4.800 16 8" />
const smile = <path d="M4.500 12.500Q10 17.500 15.500 12.500" />
const laugh = <path fill="currentColor" d="M4.500 11.500h11Q14.500 17 10 17T4.500 11.500Z" />

/**
 * The lid number is the distance from the centre line to the middle of the lid. A quadratic curve
 * reaches only halfway to its control point, hence the doubling in `eye`: a lid of 5.5 puts the
 * control point at -1 and the curve's top at 4.5.
 */
const glyphs = {
  open: eye(5.5, 2.8),
  mostlyOpen: eye(4.2, 2.3),
  partiallyOpen: eye(3, 1.8),
  barelyOpen: eye(1.8, 1),
  closed: lashes,
  obscured: (
    <>
      {eye(5, 2.3)}
      <path d="M4 17 16 3" />
    </>
  ),
  glasses: (
    <>
      <circle cx="5.500" cy="11" r="3.500" />
      <circle cx="14.500" cy="11" r="3.500" />
      <path d="M9 10.500q1-1 2 0M2 10 3.500 5.500M18 10l-1.500-4.500" />
    </>
  ),
  midBlink: (
    <>
      <path d="M2 9h16Q10 17.500 2 9Z" />
      <path fill="currentColor" stroke="none" d="M7.500 9h5a2.500 2.500 0 0 1-5 0Z" />
    </>
  ),
  kissing: (
    <path
      fill="currentColor"
      d="M2.500 10.500Q5.500 5.500 8.200 6.300L10 7.400l1.800-1.100Q14.500 5.500 17.500 10.500 13.500 15 10 15T2.500 10.500Z"
    />
  ),
  lookingDown: (
    <>
      <path d="M2 6.500Q10 12 18 6.500M4.700 8.700 3.500 10.500M15.300 8.700l1.200 1.800" />
      <path d="M10 11v6M7.500 14.700 10 17.200l2.500-2.500" />
    </>
  ),
  facingAway: (
    <>
      <path fill="currentColor" d="M10 2.500a4.500 4.500 0 0 1 4.500 4.500v4h-9V7A4.500 4.500 0 0 1 10 2.500Z" />
      <path d="M2.500 17.500q1-4 5-4h5q4 0 5 4" />
    </>
  ),
  smilingClosed: face(happyEyes, smile),
  smilingOpen: face(openEyes, smile),
  laughingClosed: face(happyEyes, laugh),
  laughingOpen: face(openEyes, laugh),
  veryClose: (
    <>
      <path d="M2 6V2h4M14 2h4v4M18 14v4h-4M6 18H2v-4" />
      <path d="M4.500 10Q10 3.500 15.500 10 10 16.500 4.500 10Z" />
      <circle cx="10" cy="10" r="1.800" fill="currentColor" stroke="none" />
    </>
  ),
  sideOpen: (
    <>
      <path d="M16.500 4 3.500 10l13 6" />
      <path fill="currentColor" stroke="none" d="M12.500 6.500q3 3.500 0 7-3-3.500 0-7Z" />
    </>
  ),
} satisfies Record<string, ReactNode>
/**
 * The table uses `satisfies` instead of a type annotation, which keeps its literal keys. This
 * union therefore lists the real glyph names, and a misspelt one in the maps below fails to
 * compile.
 */
type Glyph = keyof typeof glyphs

/**
 * The `undefined` in the value type makes callers handle keys that are not listed.
 */
const glyphOfKey: Record<string, Glyph | undefined> = {
  eyes_fully_open: 'open',
  eyes_mostly_open: 'mostlyOpen',
  eyes_partially_open: 'partiallyOpen',
  eyes_barely_open: 'barelyOpen',
  eyes_closed: 'closed',
  side_eye_closed: 'closed',
  eyes_obscured: 'obscured',
  glasses: 'glasses',
  mid_blink: 'midBlink',
  kissing_eyes_closed: 'kissing',
  kissing_eyes_open: 'kissing',
  posing_looking_down: 'lookingDown',
  facing_away_from_camera: 'facingAway',
  smiling_eyes_closed: 'smilingClosed',
  smiling_eyes_open: 'smilingOpen',
  smiling_laughing_eyes_closed: 'laughingClosed',
  smiling_laughing_eyes_open: 'laughingOpen',
  very_close: 'veryClose',
  side_eye_open: 'sideOpen',
}

/**
 * Any text that begins with "Kissing" gets the same glyph, whatever follows. Other texts must
 * match an entry exactly, including upper and lower case, and a missing description finds nothing.
 */
function glyphOfDescription(description = ''): Glyph | undefined {
  return description.startsWith('Kissing') ? 'kissing' : ofDescription[description]
}
const ofDescription: Record<string, Glyph | undefined> = {
  'Eyes Fully Open': 'open',
  'Eyes Mostly Open': 'mostlyOpen',
  'Eyes Partially Open': 'partiallyOpen',
  'Eyes Barely Open': 'barelyOpen',
  'Eyes Closed': 'closed',
  'Eyes Covered': 'obscured',
  'Eyes Obscured': 'obscured',
  Glasses: 'glasses',
  'Mid Blink': 'midBlink',
  'Looking Down / Posing': 'lookingDown',
}
