import { cn } from '../cn.ts'
import { type PopoverAlignment, type PopoverOrientation, promptArrowStyle } from './placement.ts'

interface PromptArrowProps {
  orientation: PopoverOrientation
  alignment: PopoverAlignment
  /** The distance from the aligned edge to the middle of the arrow. */
  sideInset?: number
  theme?: string
}

/** The tip of a popover: a square of which only one corner is visible. */
export function PromptArrow({ orientation, alignment, sideInset = 20, theme = 'tui' }: PromptArrowProps) {
  return (
    <span
      className="pointer-events-none absolute overflow-hidden"
      style={promptArrowStyle(orientation, alignment, sideInset)}
    >
      <span className="absolute inset-0 translate-y-[70%] scale-x-60">
        <span className={cn('block size-full rotate-45 rounded-[4px]', theme === 'tui' && 'bg-tui dark:bg-takahe')} />
      </span>
    </span>
  )
}
