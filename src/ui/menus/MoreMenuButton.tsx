/*
 * Offers a list of options behind a button with a dots icon. It holds the open state itself,
 * passes it down to DropdownMenu, and restyles the button and icon while the menu is open. Callers
 * cannot set that state, but hear of changes through onOpenChange.
 */
import { useState } from 'react'
import { cn } from '../cn.ts'
import { MenuDotsIcon } from '../icons/MenuDotsIcon.tsx'
import { useTranslation } from '../locales/useTranslation.ts'
import { DropdownMenu, type DropdownMenuProps } from './DropdownMenu.tsx'
import type { DropdownItems } from './dropdownItems.tsx'

/** The popup's position and size, unless the caller sets them. */
export const moreMenuDefaults = {
  alignment: 'bottom-end',
  popupClassName: 'w-48',
  popupStyle: { marginTop: 5 },
} as const

/**
 * A popupStyle given here replaces the default object as a whole, so one that sets only a width
 * also drops the top margin of 5.
 */
interface MoreMenuButtonProps
  extends Pick<
    DropdownMenuProps,
    'label' | 'zIndex' | 'testId' | 'rootClassName' | 'rootStyle' | 'popupClassName' | 'popupStyle'
  > {
  options: DropdownItems
  onOpenChange?: (open: boolean) => void
  backgroundHover?: boolean
  showButtonTooltip?: boolean
  alwaysFilledIcon?: boolean
  /** Sets the width of the button. */
  buttonClassName?: string
}

export function MoreMenuButton({
  options,
  onOpenChange,
  backgroundHover,
  showButtonTooltip,
  alwaysFilledIcon,
  buttonClassName = 'w-5',
  label,
  ...menu
}: MoreMenuButtonProps) {
  const { t } = useTranslation()
  const [open, setOpen] = useState(false)
  // Serves as the tooltip even when label is set, since label replaces only the accessible name.
  const more = t('toolbar.button.more')
  return (
    <DropdownMenu
      {...moreMenuDefaults}
      {...menu}
      label={label ?? more}
      items={options}
      open={open}
      setOpen={next => {
        setOpen(next)
        // Gets next, because open keeps its old value until the following render.
        onOpenChange?.(next)
      }}
      buttonTooltipText={showButtonTooltip && more}
      buttonClassName={cn(
        'flex items-center justify-center rounded-sm',
        backgroundHover
          ? 'h-8 transition-colors duration-100 hover:bg-ballBearing dark:hover:bg-white/10'
          : 'py-2 dark:hover:bg-white/10',
        open
          ? [backgroundHover ? 'text-stealthBomber' : 'text-gumboot', 'dark:text-arcticFox']
          : 'text-shadyLady hover:text-gumboot dark:text-tyranus dark:hover:text-arcticFox',
        buttonClassName,
      )}
      icon={<MenuDotsIcon isOpen={open} alwaysFilled={alwaysFilledIcon} />}
    />
  )
}
