import { cn } from '../cn.ts'

interface WarningCircleIconProps {
  /** Classes with the fill colours of the disc and of its exclamation mark. */
  circleClassName?: string
  markClassName?: string
}

export function WarningCircleIcon({
  circleClassName = 'fill-white',
  markClassName = 'fill-ekans',
}: WarningCircleIconProps) {
  return (
    <svg width="20" height="20" viewBox="0 0 20 20" className="shrink-0" aria-hidden="true">
      <circle cx="10" cy="10" r="10" className={circleClassName} />
      <path className={cn(markClassName)} d="M9 4.5h2l-.25 7.25h-1.5zM8.9 13.4h2.2v2.1H8.9z" />
    </svg>
  )
}
