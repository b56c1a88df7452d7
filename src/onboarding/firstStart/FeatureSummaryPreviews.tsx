/*
 * Holds the list of introduced features and draws their pictures with translated labels on top.
 * Each entry combines message ids, one or more pictures and optional overlay data. The caller
 * passes a picture to `FeaturePreviewImage` and hands it `PreviewPills` as the overlay, which
 * places one `Pill` for each label. Picture and overlay fill the same frame, so the labels can be
 * given in the picture's own pixels.
 */
import type { ReactNode } from 'react'
import { cn } from '../../ui/cn.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import presets from '../../ui/pictures/presets.svg'
import scenesView from '../../ui/pictures/scenes-view.svg'
import ship from '../../ui/pictures/ship.svg'
import closeUps1 from './pictures/close-ups-1.svg'
import closeUps2 from './pictures/close-ups-2.svg'
import closeUps3 from './pictures/close-ups-3.svg'
import faceAssessments from './pictures/face-assessments.svg'
import {
  faceAssessmentsOverlay,
  type PreviewOverlay,
  type PreviewPill,
  pillBoxCorner,
  presetsOverlay,
  previewPillBoxHeight,
  previewPillBoxWidth,
  scenesViewOverlay,
  shipOverlay,
} from './previewPills.ts'

interface FeatureSummary {
  key: string
  labelId: PlainMessageId
  summaryId: PlainMessageId
  images: readonly string[]
  /**
   * Absent for pictures that need no labels, as with the close-ups.
   */
  overlay?: PreviewOverlay
}

/**
 * The key is a type parameter so that the template strings keep their literal types. The compiler
 * can then check that both message ids exist for each feature.
 */
const summary = <Key extends 'closeUps' | 'faceAssessments' | 'scenesView' | 'ship' | 'presets'>(
  key: Key,
  images: readonly string[],
  overlay?: PreviewOverlay,
): FeatureSummary => ({
  key,
  labelId: `onboarding.advanced.featuresSummary.${key}.label`,
  summaryId: `onboarding.advanced.featuresSummary.${key}.summary`,
  images,
  overlay,
})

export const featureSummaries: readonly FeatureSummary[] = [
  summary('closeUps', [closeUps1, closeUps2, closeUps3]),
  summary('faceAssessments', [faceAssessments], faceAssessmentsOverlay),
  summary('scenesView', [scenesView], scenesViewOverlay),
  summary('ship', [ship], shipOverlay),
  summary('presets', [presets], presetsOverlay),
]

/** Shows the whole picture of a feature, with labels in the photographer's language. */
export function FeaturePreviewImage({ image, alt, overlay }: { image: string; alt: string; overlay?: ReactNode }) {
  return (
    <div className="relative aspect-3/2 w-full">
      <img src={image} alt={alt} className="absolute inset-0 size-full object-contain" />
      {overlay}
    </div>
  )
}

/**
 * The `viewBox` scales and centres the drawing just as `object-contain` does with the picture, so
 * pills stay on their spots at any size, provided `width` and `height` have the picture's
 * proportions. A pill is spread after the defaults and so overrides them: one with `font: 28` in
 * an overlay with `font: 50` gets 28.
 */
export function PreviewPills({ width, height, pills, ...defaults }: PreviewOverlay) {
  return (
    <svg
      viewBox={`0 0 ${width} ${height}`}
      className="pointer-events-none absolute inset-0 size-full"
      aria-hidden="true"
    >
      {pills.map(pill => (
        <Pill key={pill.id} {...defaults} {...pill} />
      ))}
    </svg>
  )
}

const alignments = { left: 'justify-start', center: 'justify-center', right: 'justify-end' }

/**
 * The foreign object is a fixed, invisible box, larger than the pill, because SVG does not size it
 * to its content. The pill grows with its translated text inside that box, and the alignment must
 * match the anchor that `pillBoxCorner` used, or the pill would move away from its place.
 */
function Pill(pill: PreviewPill & Pick<PreviewOverlay, 'font' | 'minHeight' | 'space'>) {
  const { t } = useTranslation()
  const { font, minHeight, minWidth, space, anchor = 'center', className } = pill
  return (
    <foreignObject {...pillBoxCorner(pill)} width={previewPillBoxWidth} height={previewPillBoxHeight}>
      <div className={cn('flex h-full items-center', alignments[anchor])}>
        <span
          className={cn(
            'flex items-center justify-center whitespace-nowrap rounded-full font-medium font-sans',
            className,
          )}
          style={{ fontSize: font, minWidth, minHeight, paddingInline: space }}
        >
          {t(pill.id)}
        </span>
      </div>
    </foreignObject>
  )
}
