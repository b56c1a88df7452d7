/*
 * Draws the entries of a dropdown menu. `DropdownItemView` picks the view by the `type` of an
 * entry and decides whether a click closes the menu: the handlers of plain and spinner items are
 * wrapped so that it does, those of ticks unless they ask otherwise, and those of check boxes are
 * passed on as they are. The views keep no selection of their own. What is selected comes in with
 * the item, so a click changes the display only when the caller renders new items.
 */
import type { MouseEvent, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { CheckboxBox } from '../forms/Checkbox.tsx'
import { TickIcon } from '../icons/TickIcon.tsx'
import { useTranslation } from '../locales/useTranslation.ts'
import { Spinner } from '../progress/Spinner.tsx'
import { Tooltip } from '../tooltips/Tooltip.tsx'
import { MenuItemButton } from './MenuItemButton.tsx'
import { choiceRole, MenuDivider, MenuHeading, MenuSectionHeading, MenuSpacer } from './MenuParts.tsx'

type OnClick = (event: MouseEvent<HTMLButtonElement>) => void
interface Common {
  content?: ReactNode
  onClick?: OnClick
  testId?: string
  className?: string
  disabled?: boolean
}
interface PlainItem extends Common {
  type: 'item'
  /** Whether it is chosen among several items, of which only one can be. */
  isChosen?: boolean
  small?: boolean
  dense?: boolean
  hasDarkBackground?: boolean
}
interface CheckboxItem extends Common {
  /** A click on a check box leaves the menu open. */
  type: 'checkbox'
  /**
   * Required here, whereas a tick item without it counts as not selected.
   */
  isSelected: boolean
  /** The indent in pixels. */
  inset?: number
  /**
   * Has an effect only on the first entry of the menu, since the box becomes a header only
   * together with `isFirst`.
   */
  showHeader?: boolean
  tooltipText?: ReactNode
  ariaLabel?: string
}
interface SpinnerItem extends Common {
  type: 'spinner'
}
interface TickItem extends Common {
  type: 'tick'
  isSelected?: boolean
  isBoldText?: boolean
  /**
   * Fills the circle behind the tick. It is independent of `isSelected`: an active item that is
   * not selected shows a filled circle without a tick.
   */
  isActiveItem?: boolean
  /** Leaves the menu open after a click. */
  openOnSelect?: boolean
  ariaLabel?: string
}
export type DropdownItem =
  | { type: 'divider' }
  | { type: 'spacer'; height: number }
  | { type: 'section-heading'; text: ReactNode }
  | { type: 'menu-heading'; text: ReactNode }
  | { type: 'custom'; content: ReactNode }
  | PlainItem
  | CheckboxItem
  | SpinnerItem
  | TickItem
/** The entries of a menu. Those that don't apply may be `false` or empty. */
export type DropdownItems = readonly (DropdownItem | false | null | undefined | '' | 0)[]

interface DropdownItemViewProps {
  item: DropdownItem
  /**
   * Only check boxes use this, together with `showHeader`.
   */
  isFirst: boolean
  paddingClassName?: string
  close: () => void
}

export function DropdownItemView({ item, isFirst, paddingClassName, close }: DropdownItemViewProps) {
  // Closes the menu first and then calls the handler with the same event. An item without a
  // handler still closes the menu, because `close` does not depend on `onClick`.
  const closing =
    (onClick?: OnClick): OnClick =>
    event => {
      close()
      onClick?.(event)
    }
  // Each member of `DropdownItem` has its case here. There is no default, so a type added to the
  // union without a case would draw nothing.
  switch (item.type) {
    case 'divider':
      return <MenuDivider />
    case 'spacer':
      return <MenuSpacer height={item.height} />
    case 'section-heading':
      return <MenuSectionHeading paddingClassName={paddingClassName}>{item.text}</MenuSectionHeading>
    case 'menu-heading':
      return <MenuHeading>{item.text}</MenuHeading>
    case 'custom':
      return item.content
    case 'item': {
      // Picked one by one, so that `type` and `isChosen` do not reach the button as properties.
      // `isChosen` goes through `choiceRole` instead.
      const { content, onClick, testId, className, disabled, small, dense, hasDarkBackground } = item
      const look = { testId, className, disabled, small, dense, hasDarkBackground, paddingClassName }
      return (
        <MenuItemButton {...look} {...choiceRole(item.isChosen)} onClick={closing(onClick)}>
          {content}
        </MenuItemButton>
      )
    }
    // `onClick` travels unwrapped within the spread, which is why several boxes can be changed in
    // one visit to the menu.
    case 'checkbox':
      return <DropdownCheckboxItem {...item} isFirst={isFirst} paddingClassName={paddingClassName} />
    // The wrapped `onClick` must come after the spread, or the item's own handler would replace it
    // and the menu would stay open.
    case 'spinner':
      return <DropdownSpinnerItem {...item} onClick={closing(item.onClick)} />
    case 'tick':
      return <DropdownTickItem {...item} onClick={item.openOnSelect ? item.onClick : closing(item.onClick)} />
  }
}

/**
 * Shared by check box and tick rows; plain and spinner items get their look from `MenuItemButton`.
 * The horizontal padding is left out because each kind of row sets its own.
 */
const rowClass = `flex w-full items-center py-2 text-left text-14 outline-none hover:bg-ballBearing
  focus-visible:bg-ballBearing dark:hover:bg-white/10 dark:focus-visible:bg-white/10`
/**
 * The `disabled` attribute already stops clicks. Ignoring the pointer also keeps the hover
 * background from appearing.
 */
const disabledClass = 'pointer-events-none text-shadyLady dark:text-tyranus'

export function DropdownCheckboxItem({
  content,
  onClick,
  isSelected,
  testId,
  className,
  disabled,
  inset = 0,
  showHeader,
  tooltipText,
  ariaLabel,
  isFirst,
  paddingClassName = 'px-4',
}: CheckboxItem & { isFirst?: boolean; paddingClassName?: string }) {
  // The whole row is the button, so a click on the text or the indent counts as well. `inset`
  // moves only the box and what follows it, while the hover background keeps the full width.
  const item = (
    <button
      type="button"
      {...choiceRole(isSelected, 'checkbox')}
      aria-label={ariaLabel}
      data-testid={testId}
      disabled={disabled}
      onClick={onClick}
      className={cn(
        rowClass,
        'group gap-2',
        paddingClassName,
        isSelected ? 'text-stealthBomber dark:text-arcticFox' : 'text-gumboot dark:text-cinderBlock',
        disabled && disabledClass,
        className,
      )}
    >
      <span style={{ marginLeft: inset }} className="flex">
        <CheckboxBox isSelected={isSelected} isDisabled={disabled} isHeader={isFirst && showHeader} />
      </span>
      {content}
    </button>
  )
  // An empty text counts as none, and the row is then returned without a tooltip around it.
  if (!tooltipText) return item
  return (
    <Tooltip text={tooltipText} hideOnClick>
      {item}
    </Tooltip>
  )
}

/**
 * Takes no padding from the menu: `px-4` is fixed. In a bordered `Select`, which asks for 13
 * pixels, tick rows therefore keep their own padding.
 */
export function DropdownTickItem({
  content,
  onClick,
  isSelected,
  isBoldText,
  isActiveItem,
  testId,
  className,
  disabled,
  ariaLabel,
}: TickItem) {
  // `!!isSelected` gives `choiceRole` a plain `false` for a missing value, whereas a plain item
  // may pass `undefined`. The circle is drawn even without a tick, so the contents of all tick
  // rows start at the same place.
  return (
    <button
      type="button"
      {...choiceRole(!!isSelected)}
      aria-label={ariaLabel}
      data-testid={testId}
      disabled={disabled}
      onClick={onClick}
      className={cn(
        rowClass,
        'px-4',
        isSelected ? 'text-stealthBomber dark:text-arcticFox' : 'text-gumboot dark:text-cinderBlock',
        isSelected && isBoldText && 'font-bold',
        disabled && disabledClass,
        className,
      )}
    >
      <span
        className={cn(
          'mr-2 -ml-[2px] flex size-[18px] shrink-0 items-center justify-center rounded-full',
          isActiveItem ? 'bg-stealthBomber text-arcticFox dark:bg-pukeko' : 'text-stealthBomber dark:text-arcticFox',
        )}
      >
        {isSelected && <TickIcon size={10} />}
      </span>
      {content}
    </button>
  )
}

/**
 * The spinner is only part of the content: the row can still be clicked unless `disabled` is set.
 * Screen readers get the loading state from the hidden text in brackets after the content.
 */
export function DropdownSpinnerItem({ content, onClick, testId, className, disabled }: SpinnerItem) {
  const { t } = useTranslation()
  return (
    <MenuItemButton testId={testId} className={className} disabled={disabled} onClick={onClick}>
      <span className="flex items-center gap-2 text-shadyLady in-[button:hover]:text-arcticFox dark:text-tyranus">
        <span className="flex w-4 justify-center">
          <Spinner variant="circular" size={14} className="text-current" />
        </span>
        {content}
        <span className="sr-only">({t('common.loading').toLowerCase()})</span>
      </span>
    </MenuItemButton>
  )
}
