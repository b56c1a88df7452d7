/*
 * Wraps a native button in a tooltip and derives its look, its pressed state and its disabled
 * state from a single `state`. The button does not toggle itself: the parent handles the click
 * through the passed attributes and sends back a new `state`.
 */
import type { ButtonHTMLAttributes, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { Tooltip, type TooltipProps } from '../tooltips/Tooltip.tsx'

interface IconToggleButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /**
   * A function, so that the icon can be drawn differently while the button is active.
   */
  icon: (state: { active: boolean }) => ReactNode
  /** Not shown when it is empty or 0. */
  label?: ReactNode
  tooltip?: ReactNode
  /**
   * One value for both questions, so a disabled button is never shown as active.
   */
  state?: 'active' | 'inactive' | 'disabled'
  /** Makes the button as wide as its container. */
  freeWidth?: boolean
  /**
   * Spread last onto the tooltip, so these replace the defaults set here, such as the arrow
   * offset.
   */
  tooltipProps?: Omit<TooltipProps, 'text' | 'children'>
}

/** A square button that is on or off, with a caption under its icon. */
export function IconToggleButton({
  icon,
  label,
  tooltip,
  state = 'inactive',
  freeWidth = false,
  className,
  tooltipProps,
  ...props
}: IconToggleButtonProps) {
  const active = state === 'active'
  return (
    <Tooltip
      text={tooltip}
      hideOnClick
      arrowOffset={7}
      disabled={state === 'disabled'}
      className={cn(freeWidth && 'w-full')}
      {...tooltipProps}
    >
      <button
        type="button"
        aria-pressed={active}
        data-selected={active}
        disabled={state === 'disabled'}
        {...props}
        className={cn(
          'flex h-10 flex-col items-center justify-center gap-[2px] rounded-3 border transition-colors',
          'hover:border-stealthBomber hover:bg-ballBearing dark:hover:border-arcticFox dark:hover:bg-white/10',
          active
            ? 'border-stealthBomber bg-ballBearing dark:border-arcticFox dark:bg-white/10'
            : 'border-cinderBlock dark:border-white/10',
          freeWidth ? 'w-full' : 'w-[47px]',
          'disabled:pointer-events-none disabled:*:opacity-30',
          className,
        )}
      >
        {icon({ active })}
        {!!label && <span className="text-9 text-shadyLady leading-none dark:text-tyranus">{label}</span>}
      </button>
    </Tooltip>
  )
}
