import { type CSSProperties, type ReactNode, useId } from 'react'
import { cn } from '../cn.ts'
import { Tooltip } from '../tooltips/Tooltip.tsx'
import type { Orientation } from '../tooltips/TooltipBubble.tsx'
import { type DropdownItems, DropdownItemView } from './dropdownItems.tsx'
import { MenuPopup, type MenuPopupProps, useIsInMenu } from './MenuPopup.tsx'

export interface DropdownMenuProps
  extends Pick<
    MenuPopupProps,
    | 'open'
    | 'setOpen'
    | 'label'
    | 'offset'
    | 'zIndex'
    | 'matchWidth'
    | 'rootClassName'
    | 'rootStyle'
    | 'popupClassName'
    | 'popupStyle'
  > {
  items: DropdownItems
  /** The content of the button. */
  icon?: ReactNode
  /** An element that replaces the button. */
  host?: ReactNode
  disabled?: boolean
  testId?: string
  alignment?: MenuPopupProps['placement']
  popupMaxHeight?: number
  buttonClassName?: string
  /** Use -1 for one of many equal buttons, each of which would be a stop for the keyboard. */
  buttonTabIndex?: number
  buttonStyle?: CSSProperties
  /** The id of an element that says more than `label`. */
  buttonDescribedBy?: string
  itemPaddingClassName?: string
  buttonTooltipText?: ReactNode
  buttonTooltipOrientation?: Orientation
}

/** A button with a menu. `open` says whether the menu is open. */
export function DropdownMenu({
  items,
  icon,
  host,
  disabled,
  testId,
  alignment,
  popupMaxHeight,
  buttonClassName,
  buttonTabIndex,
  buttonStyle,
  buttonDescribedBy,
  itemPaddingClassName,
  buttonTooltipText,
  buttonTooltipOrientation,
  ...popup
}: DropdownMenuProps) {
  const { open, setOpen, label } = popup
  const id = useId()
  const isInMenu = useIsInMenu()
  const button = host ?? (
    <button
      type="button"
      role={isInMenu ? 'menuitem' : undefined}
      aria-label={label}
      aria-describedby={buttonDescribedBy}
      aria-haspopup="menu"
      aria-expanded={open}
      aria-controls={open ? id : undefined}
      data-testid={testId}
      disabled={disabled}
      tabIndex={buttonTabIndex}
      style={buttonStyle}
      onClick={() => setOpen(!open)}
      className={cn('group', buttonClassName)}
    >
      {icon}
    </button>
  )
  return (
    <MenuPopup
      {...popup}
      id={id}
      role="menu"
      placement={alignment}
      maxHeight={popupMaxHeight}
      host={
        <Tooltip
          text={buttonTooltipText}
          orientation={buttonTooltipOrientation}
          disabled={open || disabled}
          hideOnClick
        >
          {button}
        </Tooltip>
      }
    >
      {items.map((item, index) => {
        if (!item) return null
        const isFirst = items.findIndex(Boolean) === index
        return (
          <DropdownItemView
            // biome-ignore lint/suspicious/noArrayIndexKey: entries have no names, and keep their places
            key={index}
            item={item}
            isFirst={isFirst}
            paddingClassName={itemPaddingClassName}
            close={() => setOpen(false)}
          />
        )
      })}
    </MenuPopup>
  )
}
