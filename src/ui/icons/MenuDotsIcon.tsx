/**
 * Draws three stacked dots, hollow while the menu is closed and solid when it is open or always
 * filled.
 */
interface MenuDotsIconProps {
  isOpen?: boolean
  alwaysFilled?: boolean
}

/** Three dots for a menu with more actions. */
export function MenuDotsIcon({ isOpen, alwaysFilled }: MenuDotsIconProps) {
  // The taller box moves the dots down by (17 - 16) / 2 = 0.5 to keep them centred.
  const [width, height] = alwaysFilled ? [15, 17] : [4, 16]
  return (
    <svg
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
      fill={isOpen || alwaysFilled ? 'currentColor' : 'none'}
      stroke="currentColor"
      strokeWidth="0.75"
      aria-hidden="true"
    >
      {[2, 8, 14].map(y => (
        <circle key={y} cx={width / 2} cy={y + (height - 16) / 2} r="1.6" />
      ))}
    </svg>
  )
}
