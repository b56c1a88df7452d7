/*
 * Draws radio options, either inside a group or alone. The group puts a shared name, the chosen
 * value and the click handler into a context, and an option takes from there what it was not given
 * itself. The choice is held by the caller: a click only calls the handler, and the dot moves once
 * a new selectedValue comes back.
 */
import { createContext, type ReactNode, useContext, useId } from 'react'
import { cn } from '../cn.ts'

interface Group {
  name?: string
  selectedValue?: unknown
  /**
   * With never as its parameter, a handler for any type of value fits into the one context.
   * RadioOption casts it back before the call, so the compiler does not compare the types of group
   * and option.
   */
  onClick?: (value: never) => void
}
const GroupContext = createContext<Group>({})

interface RadioGroupProps<Value> {
  selectedValue: Value | null | undefined
  onClick: (value: Value) => void
  children: ReactNode
  className?: string
  'aria-label'?: string
}

/** A group of options, of which one is chosen. The arrow keys move between them. */
export function RadioGroup<Value>({ selectedValue, onClick, className, ...props }: RadioGroupProps<Value>) {
  // Radio inputs with the same name form one set for the browser, which is what makes the arrow
  // keys work. An id for each group keeps two groups on a page apart.
  const name = useId()
  return (
    <GroupContext value={{ name, selectedValue, onClick }}>
      <div role="radiogroup" className={cn('flex flex-col items-start gap-2', className)} {...props} />
    </GroupContext>
  )
}

interface RadioOptionProps<Value> {
  value: Value
  /** The chosen value, for an option outside a group. */
  selectedValue?: Value | null
  onClick?: (value: Value) => void
  label: ReactNode | ((isSelected: boolean) => ReactNode)
  testId?: string
  classes?: string
  /**
   * In pixels. The dot is half as wide, so 16 gives a dot of 8.
   */
  radioSize?: number
  darkMode?: boolean
  disabled?: boolean
}

export function RadioOption<Value extends string | number>({
  value,
  label,
  testId,
  classes,
  radioSize = 16,
  darkMode,
  disabled,
  ...own
}: RadioOptionProps<Value>) {
  // An option's own selectedValue wins as soon as the prop is present, even as null or undefined,
  // so null means "not chosen" and does not fall back to the group. The handler falls back
  // whenever it is missing.
  const group = useContext(GroupContext)
  const isSelected = value === ('selectedValue' in own ? own.selectedValue : group.selectedValue)
  const choose = own.onClick ?? (group.onClick as typeof own.onClick)
  return (
    <label
      data-testid={testId}
      className={cn(
        'group relative flex items-center gap-2 text-14', // contains the hidden input, which the page scrolls to
        darkMode ? 'text-arcticFox' : 'text-gumboot dark:text-arcticFox',
        disabled && 'pointer-events-none text-robotFriend dark:text-tyranus',
        classes,
      )}
    >
      <input
        type="radio"
        name={group.name}
        checked={isSelected}
        disabled={disabled}
        onChange={() => choose?.(value)}
        className="peer sr-only"
      />
      <span
        data-testid={isSelected ? `${value}-selected` : undefined}
        style={{ width: radioSize, height: radioSize }}
        className={cn(
          'flex shrink-0 items-center justify-center rounded-full border border-current transition-colors',
          'outline-pukeko outline-offset-1 peer-focus-visible:outline-2',
          !isSelected && !disabled && 'group-hover:border-stealthBomber dark:group-hover:border-arcticFox',
        )}
      >
        {isSelected && <span className="size-1/2 rounded-full bg-current" />}
      </span>
      {typeof label === 'function' ? label(isSelected) : label}
    </label>
  )
}
