/*
 * Describes the labels that lie on the feature pictures and computes where their boxes go. An
 * overlay gives the picture's size, default text sizes and a list of pills; a pill may replace
 * those defaults. Its `x` and `y` mark its centre at minimum width, and the anchor decides which
 * point stays fixed when a translation needs more room. `pillBoxCorner` turns this into the corner
 * of a box of fixed size, in which the renderer aligns the pill.
 */
import type { PlainMessageId } from '../../ui/locales/messages.ts'

/** Sizes and positions in pixels of the picture. */
interface PillSize {
  font: number
  minHeight: number
  /** The space on each side of the text. */
  space: number
}
/**
 * The sizes are optional here and required in the overlay, so there is a value for each of them
 * after the two are merged.
 */
export interface PreviewPill extends Partial<PillSize> {
  id: PlainMessageId
  x: number
  y: number
  minWidth: number
  /** The edge that stays in place when the text gets longer. */
  anchor?: 'left' | 'center' | 'right'
  className: string
}
export interface PreviewOverlay extends PillSize {
  width: number
  height: number
  pills: readonly PreviewPill[]
}

/**
 * The box has to be wider than the longest translated pill and higher than the highest one. Both
 * values enter into the corner below, so the renderer must use the same ones.
 */
export const previewPillBoxWidth = 1000
export const previewPillBoxHeight = 220

/** Returns the corner of the box that contains a pill. */
export function pillBoxCorner({ x, y, minWidth, anchor = 'center' }: PreviewPill): { x: number; y: number } {
  // With x = 700 and a minimum width of 200, the pill spans 600 to 800. Anchored left, the box
  // starts at 600; anchored right, it ends at 800 and so starts at -200; centred, it starts at 700
  // - 500 = 200. A negative start is fine, since the box itself is invisible.
  const left = {
    left: x - minWidth / 2,
    right: x + minWidth / 2 - previewPillBoxWidth,
    center: x - previewPillBoxWidth / 2,
  }[anchor]
  return { x: left, y: y - previewPillBoxHeight / 2 }
}

const white = 'bg-white text-[#1A1D1D]'
/**
 * Keeps the literal type of the text, so that the result can be checked as a message id.
 */
const id = <Text extends string>(text: Text) => `onboarding.advanced.featuresSummary.${text}` as const

export const faceAssessmentsOverlay: PreviewOverlay = {
  width: 1467,
  height: 1050,
  font: 52,
  minHeight: 142,
  space: 46,
  pills: [
    {
      id: id('faceAssessments.preview.midBlink'),
      x: 563,
      y: 196,
      minWidth: 336,
      className: 'bg-parasect text-white',
    },
    {
      id: id('faceAssessments.preview.softFocus'),
      x: 1160,
      y: 981,
      minWidth: 366,
      className: 'bg-jolteon text-[#1D1B1A]',
    },
  ],
}

/**
 * The first two pills touch the edges of the picture: 158 - 316 / 2 = 0 on the left and 1288 + 278
 * / 2 = 1427 on the right. Their anchors make longer texts grow inwards.
 */
export const presetsOverlay: PreviewOverlay = {
  width: 1427,
  height: 934,
  font: 50,
  minHeight: 145,
  space: 44,
  pills: [
    { id: id('presets.preview.original'), x: 158, y: 70, minWidth: 316, anchor: 'left', className: white },
    {
      id: id('presets.preview.edited'),
      x: 1288,
      y: 70,
      minWidth: 278,
      anchor: 'right',
      className: 'bg-tieke text-white',
    },
    {
      id: id('presets.preview.personal'),
      x: 824,
      y: 752,
      minWidth: 208,
      anchor: 'left',
      className: 'rounded-sm bg-tieke font-semibold text-white uppercase tracking-[0.08em]',
      font: 28,
      minHeight: 56,
      space: 18,
    },
    {
      id: id('presets.preview.presetName'),
      x: 886,
      y: 833,
      minWidth: 350,
      anchor: 'left',
      className: `rounded-none ${white}`,
      font: 44,
      minHeight: 60,
      space: 10,
    },
  ],
}

/**
 * Both pills are anchored left, so longer texts grow to the right. The upper one is 120 high
 * around y = 60 and so begins exactly at the top edge.
 */
export const scenesViewOverlay: PreviewOverlay = {
  width: 1426,
  height: 934,
  font: 44,
  minHeight: 120,
  space: 40,
  pills: [
    {
      id: id('scenesView.preview.highPotential'),
      x: 752,
      y: 60,
      minWidth: 533,
      anchor: 'left',
      className: 'bg-[#4C99F7] text-white',
    },
    {
      id: id('scenesView.preview.undesirable'),
      x: 738,
      y: 876,
      minWidth: 504,
      anchor: 'left',
      className: 'bg-[#F40012] text-white',
    },
  ],
}

/**
 * Without an anchor the pill is centred: it spans 918 to 1148 at minimum width and grows evenly to
 * both sides.
 */
export const shipOverlay: PreviewOverlay = {
  width: 1426,
  height: 935,
  font: 30,
  minHeight: 95,
  space: 32,
  pills: [
    {
      id: id('ship.preview.shipAndEdit'),
      x: 1033,
      y: 162,
      minWidth: 230,
      className: 'rounded-sm bg-[#1B1A1C] font-semibold text-white uppercase tracking-[0.1em]',
    },
  ],
}
