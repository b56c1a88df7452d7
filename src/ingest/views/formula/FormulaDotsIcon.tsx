/** The icon of the button that opens a block's menu. */
export function FormulaDotsIcon({ isActive }: { isActive?: boolean }) {
  return (
    <svg
      width="4"
      height="14"
      viewBox="0 0 4 14"
      fill={isActive ? 'currentColor' : 'none'}
      stroke="currentColor"
      strokeWidth="0.75"
      aria-hidden="true"
    >
      {[2, 7, 12].map(y => (
        <circle key={y} cx="2" cy={y} r="1.4" />
      ))}
    </svg>
  )
}
