/*
 * Draws a small pill whose background is the colour label and whose icons are the rating, as dots,
 * and the tag. The icons take their colour from the text colour of the pill, so contrast is
 * decided in one place.
 */
import { colorLabelThemeColours } from '../../../filters/model/colorLabels.ts'
import type { Asset, Rating } from '../../../images/model/image.ts'
import { cn } from '../../../ui/cn.ts'

interface RatedBadgeProps extends Pick<Asset, 'rating' | 'color' | 'tag'> {
  layout: 'vertical' | 'horizontal'
}

/** Shows the rating, tag and colour label of an image in the space of one or two dots. */
export function RatedBadge({ rating, color, tag, layout }: RatedBadgeProps) {
  // The conditions that fail leave false in the array, and the filter removes it. The two tag
  // icons can share a key because a tag has one value at a time.
  const icons = [
    rating !== null && <RatingDots key="rating" rating={rating} />,
    tag === 'tagged' && <Glyph key="tag" d="M3.5 7.2 6 9.6l4.5-5" />,
    tag === 'rejected' && <Glyph key="tag" d="m4 4 6 6m0-6-6 6" />,
  ].filter(Boolean)
  // The minimum size keeps a round dot of 14 pixels when there is no icon. A rating of 3 with a
  // tag in the vertical layout gives two icons of 14 pixels with a dividing line between them.
  // Yellow is too light for the usual light icons, so it gets dark ones.
  return (
    <span
      style={{ backgroundColor: `var(--color-${color ? colorLabelThemeColours[color] : 'stealthBomber'})` }}
      className={cn(
        'flex min-h-[14px] min-w-[14px] divide-ballBearing rounded-full',
        color === 'Yellow' ? 'text-stealthBomber' : 'text-ballBearing',
        layout === 'vertical' ? 'flex-col divide-y' : 'divide-x',
      )}
    >
      {icons}
    </span>
  )
}

const Glyph = ({ d }: { d: string }) => (
  <svg
    width="14"
    height="14"
    viewBox="0 0 14 14"
    fill="none"
    stroke="currentColor"
    strokeWidth="1.5"
    aria-hidden="true"
  >
    <path d={d} />
  </svg>
)

/** The dots for each rating, as on a die. Five dots form a cross. */
const dots: Record<Rating, readonly (readonly [x: number, y: number])[]> = {
  1: [[7, 7]],
  2: [
    [5, 9],
    [9, 5],
  ],
  3: [
    [4, 10],
    [7, 7],
    [10, 4],
  ],
  4: [
    [5, 5],
    [9, 5],
    [5, 9],
    [9, 9],
  ],
  5: [
    [7, 4],
    [4, 7],
    [7, 7],
    [10, 7],
    [7, 10],
  ],
}

/**
 * The coordinates fit a box of 14 by 14 with its centre at 7, 7. They also serve as keys, so no
 * dot may occur twice within a rating.
 */
const RatingDots = ({ rating }: { rating: Rating }) => (
  <svg width="14" height="14" viewBox="0 0 14 14" fill="currentColor" aria-hidden="true">
    {dots[rating].map(([x, y]) => (
      <circle key={`${x} ${y}`} cx={x} cy={y} r="1" />
    ))}
  </svg>
)
