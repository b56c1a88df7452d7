/*
 * Renders a field for one choice as a dropdown menu: a button that shows the current choice, and a
 * list built from `options`. The caller owns the choice. On each render `value` is looked up among
 * the options, and a click hands the value of the clicked option to `onChange`, unless that option
 * brings its own `onClick`. Only the open state is kept here. Dividers and section headings go to
 * the menu unchanged, while choices are turned into menu items.
 */
import { dequal } from 'dequal'
import { type CSSProperties, type MouseEvent, type ReactNode, useId, useState } from 'react'
import { cn } from '../cn.ts'
import { ChevronDownIcon } from '../icons/chevrons.tsx'
import { DropdownMenu } from './DropdownMenu.tsx'
import type { DropdownItem } from './dropdownItems.tsx'
import { selectTriggerStyle } from './selectTriggerStyle.ts'

/** A label. It can differ between the button and the list. */
type Label = ReactNode | ((onButton: boolean) => ReactNode)
/**
 * Entries without a value. They are taken from the menu's own types, so the list can pass them on
 * as they are.
 */
type Structure = Extract<DropdownItem, { type: 'divider' | 'section-heading' }>
interface Choice<Value> {
  type: 'item' | 'tick' | 'spinner'
  value: Value
  label: Label
  /**
   * Meant for `tick` options, which draw their tick from it. It has no influence on which option
   * counts as the current one.
   */
  isSelected?: boolean
  disabled?: boolean
  /** Called instead of `onChange`. */
  onClick?: (event: MouseEvent<HTMLButtonElement>) => void
}
export type SelectOption<Value> = Structure | Choice<Value>

interface SelectProps<Value> {
  options: readonly SelectOption<Value>[]
  value: Value | null | undefined
  onChange: (value: Value) => void
  onOpen?: () => void
  placeholder?: ReactNode
  prefix?: ReactNode
  /** Replaces the label and its arrow. */
  icon?: ReactNode
  bordered?: boolean
  darkTheme?: boolean
  smallButtonText?: boolean
  denseItems?: boolean
  disabled?: boolean
  popupMaxHeight?: number
  rootClassName?: string
  buttonStyle?: CSSProperties
  popupClassName?: string
  popupStyle?: CSSProperties
  testId?: string
  label?: string
}

export function Select<Value>({
  options,
  value,
  onChange,
  onOpen,
  placeholder,
  prefix,
  icon,
  bordered,
  darkTheme,
  smallButtonText,
  denseItems,
  testId,
  rootClassName,
  ...menu
}: SelectProps<Value>) {
  const [open, setOpen] = useState(false)
  // Lets the button refer to the text of the current choice as its description. That happens only
  // with a `label` and without an `icon`, because an icon replaces the text that carries this id.
  const currentId = useId()
  // Deep equality lets values be objects that are rebuilt on each render. The first match wins.
  // Without a match the button shows the placeholder; a `null` value matches only an option whose
  // value is `null`.
  const current = options.find((option): option is Choice<Value> => isChoice(option) && dequal(option.value, value))
  return (
    <DropdownMenu
      {...menu}
      open={open}
      setOpen={next => {
        if (next) onOpen?.()
        setOpen(next)
      }}
      testId={testId}
      buttonDescribedBy={menu.label && !icon ? currentId : undefined}
      matchWidth
      alignment="bottom-start"
      rootClassName={cn(!bordered && !icon && '-mx-4 px-4', rootClassName)}
      buttonClassName={selectTriggerStyle({
        theme: darkTheme ? 'dark' : 'light',
        hasValue: !!current,
        bordered,
        open,
        disabled: menu.disabled,
        size: smallButtonText ? 'small' : 'default',
      })}
      itemPaddingClassName={bordered ? 'px-[13px]' : undefined}
      icon={
        icon ?? (
          <>
            {prefix}
            <span id={currentId} data-testid={testId && `${testId}-current`} className="grow truncate text-left">
              {current ? labelOf(current, true) : placeholder}
            </span>
            <ChevronDownIcon
              className={cn('shrink-0 text-shadyLady dark:text-arcticFox', darkTheme && 'text-arcticFox')}
            />
          </>
        )
      }
      items={options.map(option => {
        if (!isChoice(option)) return option
        // `isChosen` compares the option itself, so of two separate options with equal values only
        // the first is marked. `DropdownItemView` uses `isChosen` and `dense` for `item` entries
        // only.
        return {
          type: option.type,
          content: labelOf(option, false),
          dense: denseItems,
          disabled: option.disabled,
          isSelected: option.isSelected,
          isChosen: option === current,
          testId: testId && `${testId}-option-${option.value}`,
          onClick: option.onClick ?? (() => onChange(option.value)),
        } as DropdownItem
      })}
    />
  )
}

/**
 * Whatever is not listed here counts as a choice with a value and a label. A new kind of
 * structural entry must be added both here and to `Structure`.
 */
function isChoice<Value>(option: SelectOption<Value>): option is Choice<Value> {
  return option.type !== 'divider' && option.type !== 'section-heading'
}

function labelOf<Value>({ label }: Choice<Value>, onButton: boolean): ReactNode {
  return typeof label === 'function' ? label(onButton) : label
}
