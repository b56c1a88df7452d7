/*
 * Draws the small inline SVG signs and glyphs for presets. The type and colour signs lay their
 * shapes over one shared square, and the two disc signs reuse the same shapes, coloured by the
 * group around them. The plus, the minus and the panel's icon take the surrounding text colour for
 * their strokes instead and are hidden from screen readers.
 */
import type { ReactNode } from 'react'
import type { Profile } from '../profiles.ts'

/** Draws a square sign of 14 pixels. The label is for tests; users read the tooltip beside it. */
const Sign = ({ label, className, children }: { label: string; className: string; children: ReactNode }) => (
  <svg width="14" height="14" viewBox="0 0 14 14" role="img" aria-label={label} className="shrink-0">
    <rect x=".5" y=".5" width="13" height="13" rx="1" className={className} />
    {children}
  </svg>
)

/**
 * Has no fill of its own, so it inherits that of the group around it and can serve in several
 * colours.
 */
const LEFT_DISC = <circle cx="5" cy="7" r="4" />
/**
 * The centres lie 4 apart and the radius is 4, so the discs cross at x = 7, about 3.46 above and
 * below y = 7. The 3.54 and 6.92 in OVERLAP follow from this; if a disc moves, that path must
 * change too.
 */
const RIGHT_DISC = <circle cx="9" cy="7" r="4" />
/** The area where the two discs overlap. */
const OVERLAP = <path d="M7 3.54a4 4 0 0 1 0 6.92 4 4 0 0 1 0-6.92Z" />

/**
 * SVG paints in document order, so the overlap has to come last to cover both discs.
 */
export const ColourPresetIcon = () => (
  <Sign label="preset-type-color" className="fill-[#f7f2fe] stroke-[#dccbf8]">
    <g className="fill-ekans">{LEFT_DISC}</g>
    <g className="fill-pukeko">{RIGHT_DISC}</g>
    <g className="fill-takahe">{OVERLAP}</g>
  </Sign>
)

/**
 * The left disc is painted last and covers the shared area, so no separate overlap is needed.
 */
export const BwPresetIcon = () => (
  <Sign label="preset-type-bw" className="fill-ballBearing stroke-cinderBlock">
    <g className="fill-robotFriend">{RIGHT_DISC}</g>
    <g className="fill-shadyLady">{LEFT_DISC}</g>
  </Sign>
)

/**
 * Every type other than 'bw' gets the colour sign. PresetCardBody picks its tooltip by the same
 * test, so the two agree.
 */
export const PresetColourIcon = ({ type }: { type: Profile['presetType'] }) =>
  type === 'bw' ? <BwPresetIcon /> : <ColourPresetIcon />

/** Marks the photographer's own presets. */
export const PersonalPresetTypeIcon = () => (
  <Sign label="preset-type-personal" className="fill-tieke stroke-tieke">
    <circle cx="7" cy="5" r="2" className="fill-white" />
    <path d="M3 11.5a4 4 0 0 1 8 0Z" className="fill-white" />
  </Sign>
)

export const ArtistPresetTypeIcon = () => (
  <Sign label="preset-type-artist" className="fill-pikachu stroke-pikachu">
    <path d="m7 2.5 1.3 3 3.2.3-2.4 2.1.7 3.2L7 9.4l-2.8 1.7.7-3.2-2.4-2.1 3.2-.3Z" className="fill-stealthBomber" />
  </Sign>
)

/**
 * The ring has no fill, so the square shows through its middle.
 */
export const CorePresetTypeIcon = () => (
  <Sign label="preset-type-core" className="fill-stealthBomber stroke-shadyLady">
    <circle cx="7" cy="7" r="3" strokeWidth="1.5" className="fill-none stroke-white" />
  </Sign>
)

/**
 * A button that changes its text colour on hover recolours the glyph with it.
 */
export const PlusGlyph = () => (
  <svg width="8" height="8" viewBox="0 0 8 8" stroke="currentColor" strokeWidth="1.5" aria-hidden="true">
    <path d="M4 0v8M0 4h8" />
  </svg>
)

export const MinusGlyph = () => (
  <svg width="8" height="8" viewBox="0 0 8 8" stroke="currentColor" strokeWidth="1.5" aria-hidden="true">
    <path d="M0 4h8" />
  </svg>
)

interface PreEditPresetIconProps {
  /**
   * Thickens the outlines from 1.25 to 2. Even then a disc reaches 6.5 from its centre, which
   * still fits the height of 14.
   */
  panelOpen: boolean
  /** Whether the photograph is shown in a preset. */
  presetActive: boolean
}

/** Shows two overlapping discs, coloured while the photograph is shown in a preset. */
export const PreEditPresetIcon = ({ panelOpen, presetActive }: PreEditPresetIconProps) => (
  <svg width="20" height="14" viewBox="0 0 20 14" fill="none" stroke="currentColor" aria-hidden="true">
    <g strokeWidth={panelOpen ? 2 : 1.25}>
      <circle cx="7" cy="7" r="5.5" className={presetActive ? 'fill-ekans/70' : undefined} />
      <circle cx="13" cy="7" r="5.5" className={presetActive ? 'fill-pukeko/70' : undefined} />
    </g>
  </svg>
)
