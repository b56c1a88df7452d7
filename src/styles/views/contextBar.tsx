/*
 * Provides the parts of the strip: tabs with an underline, labels and icons for them, and a name
 * that can be edited in place. The tabs keep no state; the caller says which one is active or
 * disabled and handles the clicks. The editable name watches the network itself and locks while
 * there is none.
 */
import { Search } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { useIsOffline } from '../../clients/cloud/useIsOffline.ts'
import { cn } from '../../ui/cn.ts'
import { InlineEditableText } from '../../ui/forms/InlineEditableText.tsx'
import { ModifyStyleIcon } from '../../ui/icons/commonIcons.tsx'
import { Tooltip, type TooltipProps } from '../../ui/tooltips/Tooltip.tsx'

// The strip at the top of a preset's pages shows its name and the actions of the page.

export const contextBarTabTheme = {
  activeClass: 'text-stealthBomber dark:text-arcticFox',
  inactiveClass: 'text-shadyLady dark:text-tyranus',
  disabledClass: 'text-shadyLady/50 dark:text-tyranus/50',
  bgHoverClass: 'hover:bg-ballBearing dark:hover:bg-white/10',
  underlineBGClass: 'bg-stealthBomber dark:bg-arcticFox',
}
/**
 * Derived from the default theme, so another theme has to supply the same five classes.
 */
type TabTheme = typeof contextBarTabTheme

interface ContextBarTabProps {
  /** A word, with or without an icon above it. */
  label: ReactNode
  isActive?: boolean
  disabled?: boolean
  onClick?: () => void
  /** Lets a disabled tab explain why it is disabled. */
  onDisabledClick?: () => void
  /**
   * Leaves out the children, because the tab puts its own button inside the tooltip.
   */
  tooltipProps?: Omit<TooltipProps, 'children'>
  buttonTestId?: string
  theme?: TabTheme
}

export function ContextBarTab({
  label,
  isActive = false,
  disabled = false,
  onClick,
  onDisabledClick,
  tooltipProps,
  buttonTestId,
  theme = contextBarTabTheme,
}: ContextBarTabProps) {
  // Active wins over disabled: a tab that is both gets the active colour, though it still has no
  // hover background and its click goes to onDisabledClick.
  const look = isActive ? theme.activeClass : disabled ? theme.disabledClass : theme.inactiveClass
  // The button is marked with aria-disabled instead of the native attribute. A natively disabled
  // button would send no clicks, and onDisabledClick could never run. The underline keeps its two
  // pixels when inactive, so the labels do not move when the active tab changes.
  return (
    <div className="flex h-full flex-col justify-end">
      <Tooltip {...tooltipProps} className="grow items-end pb-1">
        <button
          type="button"
          aria-pressed={isActive}
          aria-disabled={disabled}
          data-testid={buttonTestId}
          onClick={disabled ? onDisabledClick : onClick}
          className={cn(
            'flex min-h-[30px] items-center rounded-sm px-2 py-1 font-bold text-12 capitalize transition-colors',
            look,
            !disabled && theme.bgHoverClass,
          )}
        >
          {label}
        </button>
      </Tooltip>
      <span className={cn('h-[2px]', isActive && theme.underlineBGClass)} />
    </div>
  )
}

/**
 * Takes the full height of its parent, which lets each tab push its underline to the bottom edge.
 */
export const ContextBarTabs = ({ children, className }: { children: ReactNode; className?: string }) => (
  <div className={cn('flex h-full gap-2', className)}>{children}</div>
)

/**
 * The icon's box has a fixed height, so words under icons of different sizes stay on one line.
 */
export const TabIconLabel = ({ icon, label }: { icon: ReactNode; label: ReactNode }) => (
  <span className="flex min-w-12 flex-col items-center gap-1">
    <span className="flex h-5 items-center">{icon}</span>
    {label}
  </span>
)

export const AddImagesIcon = () => <ModifyStyleIcon />

/** A magnifier with a tick inside. */
export const ReviewImagesIcon = () => (
  <span className="relative flex">
    <Search size={20} strokeWidth={1.25} aria-hidden />
    <svg width="20" height="20" viewBox="0 0 24 24" fill="none" stroke="currentColor" className="absolute" aria-hidden>
      <path d="m8 11 2 2 4-4" strokeWidth="1.5" />
    </svg>
  </span>
)

interface EditableStyleNameProps {
  value: string
  onChange: (name: string) => void
  inputProps?: ComponentProps<'input'>
  /**
   * Shown only while offline, since the tooltip is disabled otherwise.
   */
  offlineTooltipText: ReactNode
}

/** The name cannot be changed offline, because it is also stored in the cloud. */
export function EditableStyleName({ offlineTooltipText, ...text }: EditableStyleNameProps) {
  // One value switches both the editing and the tooltip, so a locked name comes with its
  // explanation.
  const isOffline = useIsOffline()
  return (
    <Tooltip text={offlineTooltipText} disabled={!isOffline} className="min-w-0 max-w-full">
      <InlineEditableText {...text} allowEdit={!isOffline} hoverClassName="hover:text-pukeko" />
    </Tooltip>
  )
}
