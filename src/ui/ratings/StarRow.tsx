interface StarRowProps {
  /** The size of one star. */
  size: 8 | 12
  isLight: boolean
  given: number
  /** The number of stars that a click would give now. */
  hovered?: number
}

/** The distance between the middles of two stars, in units in which a star is 8 wide. */
const steps = { 8: 9, 12: 8 + (8 * 2) / 12 }

/** Draws five stars, or dots in their places, as one shape, because thousands of them scroll by in a grid. */
export function StarRow({ size, isLight, given, hovered = 0 }: StarRowProps) {
  const step = steps[size]
  const width = 4 * step + 8
  const both = Math.min(given, hovered)
  const most = Math.max(given, hovered)
  const parts = [
    { d: stars(0, both, step), opacity: 0.7 },
    { d: stars(both, given, step), opacity: 1 },
    { d: stars(Math.max(both, given), hovered, step), opacity: 0.4 },
    { d: dots(most, step, 8 / size), opacity: 0.3 },
  ]
  return (
    <svg
      width={(width * size) / 8}
      height={size}
      viewBox={`0 0 ${width} 8`}
      className={isLight ? 'fill-white' : 'fill-gumboot'}
      aria-hidden="true"
    >
      {parts.map(({ d, opacity }) => d && <path key={opacity} d={d} opacity={opacity} />)}
    </svg>
  )
}

const places = (from: number, to: number, step: number, draw: (middle: number) => string) => {
  let drawn = ''
  for (let at = from; at < to; at++) drawn += draw(4 + at * step)
  return drawn
}
const stars = (from: number, to: number, step: number) => places(from, to, step, starPath)
const dots = (from: number, step: number, radius: number) =>
  places(
    from,
    5,
    step,
    middle =>
      `M${middle - radius} 4a${radius} ${radius} 0 1 0 ${2 * radius} 0 ${radius} ${radius} 0 1 0-${2 * radius} 0`,
  )

/** Returns the path of a star that is 8 high and wide, around a middle. */
export const starPath = (middle: number) =>
  `M${middle} .2l1.18 2.4 2.64.38-1.91 1.86.45 2.63L${middle} 6.23l-2.36 1.24.45-2.63L${middle - 3.82} 2.98l2.64-.38z`
