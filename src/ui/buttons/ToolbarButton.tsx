/*
 * Combines a native toolbar button with a tooltip and, for buttons that have a matching command, a
 * toast that teaches its keys after a click. The host shows the toast; this component decides when
 * to ask for it.
 */
import type { ButtonHTMLAttributes, MouseEvent, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { useUiHost } from '../host.tsx'
import { Tooltip, type TooltipProps } from '../tooltips/Tooltip.tsx'

interface ToolbarButtonProps
  extends ButtonHTMLAttributes<HTMLButtonElement>,
    Pick<TooltipProps, 'orientation' | 'disableWhenPromptsShowing'> {
  /**
   * Left undefined for a plain action, so that no `aria-pressed` is set and the button is not
   * announced as a toggle.
   */
  isActive?: boolean
  label?: string
  tooltipText?: ReactNode
  tooltipShortcut?: string
  tooltipAlignment?: TooltipProps['alignment']
  /**
   * A disabled button normally loses its tooltip; this keeps it, for instance to say why the
   * button is off.
   */
  tooltipWhenDisabled?: boolean
  /** The command that does the same. Its keys are shown after a click. */
  shortcutHint?: string
  shortcutHintSuffix?: ReactNode
  /** Waits with the hint until the view has changed. */
  changingView?: boolean
}

/**
 * In milliseconds.
 */
const viewChange = 500

export function ToolbarButton({
  isActive,
  label,
  tooltipText,
  tooltipShortcut,
  tooltipAlignment,
  tooltipWhenDisabled,
  orientation = 'left',
  disableWhenPromptsShowing,
  shortcutHint,
  shortcutHintSuffix,
  changingView,
  disabled,
  onClick,
  className,
  ...props
}: ToolbarButtonProps) {
  const { showShortcutToast } = useUiHost()

  // The caller's handler runs first, so the action has begun before the hint appears. The delayed
  // hint does not depend on this button staying mounted, which matters when the click replaces the
  // view around it.
  function handleClick(event: MouseEvent<HTMLButtonElement>) {
    onClick?.(event)
    if (!shortcutHint) return
    const showHint = () => showShortcutToast(shortcutHint, shortcutHintSuffix)
    if (changingView) setTimeout(showHint, viewChange)
    else showHint()
  }

  return (
    <Tooltip
      text={tooltipText}
      shortcut={tooltipShortcut}
      orientation={orientation}
      alignment={tooltipAlignment}
      disableWhenPromptsShowing={disableWhenPromptsShowing}
      disabled={disabled && !tooltipWhenDisabled}
      hideOnClick
    >
      <button
        type="button"
        {...props}
        aria-pressed={isActive}
        aria-label={label}
        disabled={disabled}
        onClick={handleClick}
        className={cn(
          'relative flex h-[30px] min-w-[30px] items-center justify-center rounded-sm px-1 transition-colors',
          'hover:bg-ballBearing hover:text-gumboot dark:hover:bg-white/10 dark:hover:text-arcticFox',
          isActive ? 'text-stealthBomber dark:text-arcticFox' : 'text-shadyLady dark:text-tyranus',
          'disabled:pointer-events-none disabled:bg-caspar disabled:text-cinderBlock dark:disabled:bg-transparent dark:disabled:text-tyranus/50',
          className,
        )}
      />
    </Tooltip>
  )
}
