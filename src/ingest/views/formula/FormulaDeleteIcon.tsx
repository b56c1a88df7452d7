/** An icon of a bin. "twolines" is the version for toolbars. */
export function FormulaDeleteIcon({ type = 'manylines' }: { type?: 'manylines' | 'twolines' }) {
  // The drawing area has the same numbers as the width and height, 12 by 14 or 16 by 18, so one
  // unit of a path is one pixel. Change the size, the viewBox and the path together.
  const isSmall = type === 'manylines'
  return (
    <svg
      width={isSmall ? 12 : 16}
      height={isSmall ? 14 : 18}
      viewBox={isSmall ? '0 0 12 14' : '0 0 16 18'}
      fill="none"
      stroke="currentColor"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {isSmall ? (
        <path d="M.5 2.5h11M4 2.5v-2h4v2M1.5 4.5v7M3.3 4.5v7M5.1 4.5v7M6.9 4.5v7M8.7 4.5v7M10.5 4.5v7M1.5 13.5h9" />
      ) : (
        <path strokeWidth="1.25" d="M1 4h14M5.5 4V1.5h5V4M2.5 4l.8 13h9.4l.8-13M6.3 7.5v6M9.7 7.5v6" />
      )}
    </svg>
  )
}
