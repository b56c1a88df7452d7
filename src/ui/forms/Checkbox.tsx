/*
 * Draws check boxes with a caption, built on the Radix primitive, which brings the role and the
 * keyboard handling. `Checkbox` keeps no state: a click reports the wanted value, and the box
 * changes when the parent passes it back as `isSelected`. The look comes from small functions that
 * choose classes by state, with the disabled state tested first. `CheckboxBox` is the drawn
 * square, and `LabelledCheckbox` wraps the whole in a fixed style with test ids.
 */
import { Checkbox as CheckboxPrimitive } from 'radix-ui'
import type { CSSProperties, ReactNode } from 'react'
import { cn } from '../cn.ts'
import { TickIcon } from '../icons/TickIcon.tsx'

interface CheckboxProps {
  isSelected: boolean
  /** Changes only the look. To block the check box, leave out `onChange`. */
  isDisabled?: boolean
  /**
   * Gets the opposite of the current `isSelected`. Without it a click does nothing.
   */
  onChange?: (isSelected: boolean) => void
  /** The caption. */
  children?: ReactNode
  testId?: string
  className?: string
  style?: CSSProperties
  /** Whether it stands above the other check boxes of its list and leads them. */
  isHeader?: boolean
  small?: boolean
  /** Classes that replace those of the box's state. */
  customCheckboxClassNames?: string
  'aria-label'?: string
}

/**
 * What is not named here stays together in `box`, which feeds both the square and the caption, so
 * the two show the same state.
 */
export function Checkbox({
  onChange,
  children,
  testId,
  className,
  style,
  'aria-label': ariaLabel,
  ...box
}: CheckboxProps) {
  return (
    <div className={cn('flex py-[2px]', className)} style={style}>
      <CheckboxPrimitive.Root
        checked={box.isSelected}
        aria-disabled={box.isDisabled}
        aria-label={ariaLabel}
        data-testid={testId}
        onCheckedChange={() => onChange?.(!box.isSelected)}
        className="group -m-1 flex cursor-default items-start p-1 text-left"
      >
        <CheckboxBox {...box} />
        {children && (
          <span className={cn('ml-2 font-medium text-14 leading-5', checkboxLabelVariants(box))}>{children}</span>
        )}
      </CheckboxPrimitive.Root>
    </div>
  )
}

type BoxProps = Pick<CheckboxProps, 'isSelected' | 'isDisabled' | 'isHeader' | 'small' | 'customCheckboxClassNames'>

/** The box alone, for controls that act as a check box themselves. */
export function CheckboxBox({ isSelected, isDisabled, isHeader, small, customCheckboxClassNames }: BoxProps) {
  // The state's classes come last, so `cn` lets them win. Custom ones replace the disabled look as
  // well, so a caller that passes them must cover that state itself.
  return (
    <span
      className={cn(
        'relative top-px inline-flex shrink-0 items-center justify-center border text-white transition-colors',
        small ? 'size-3' : 'size-4',
        !isDisabled && 'dark:text-stealthBomber',
        customCheckboxClassNames ?? checkboxBoxVariants({ isSelected, isDisabled }),
      )}
    >
      {isSelected && <TickIcon size={8} />}
      {isHeader && <HeaderLines isSelected={isSelected} isDisabled={isDisabled} />}
    </span>
  )
}

function checkboxBoxVariants({ isSelected, isDisabled }: BoxProps): string {
  // Neither disabled look has a hover class, so the box does not react to the pointer.
  if (isDisabled)
    return isSelected
      ? 'border-robotFriend bg-robotFriend dark:border-gumboot dark:bg-gumboot'
      : 'border-robotFriend bg-white dark:border-gumboot dark:bg-transparent'
  return isSelected
    ? `border-satansHeart bg-stealthBomber group-hover:bg-satansHeart
       dark:border-arcticFox dark:bg-arcticFox dark:group-hover:bg-arcticFox`
    : `border-gumboot bg-white group-hover:border-satansHeart
       dark:border-tyranus dark:bg-transparent dark:group-hover:border-arcticFox`
}

function checkboxLabelVariants({ isSelected, isDisabled }: BoxProps): string {
  // A disabled caption looks the same whether the box is selected or not.
  if (isDisabled) return 'text-robotFriend dark:text-tyranus'
  return isSelected
    ? 'text-stealthBomber group-hover:text-satansHeart dark:text-arcticFox dark:group-hover:text-arcticFox'
    : 'text-gumboot group-hover:text-satansHeart dark:text-cinderBlock dark:group-hover:text-arcticFox'
}

/** Two thin lines that lead from the first check box to those below. */
function HeaderLines({ isSelected, isDisabled }: BoxProps) {
  // Follows the border colours of the standard box, so that the lines seem to grow out of it.
  const colour = isDisabled
    ? 'bg-robotFriend'
    : isSelected
      ? 'bg-satansHeart dark:bg-arcticFox'
      : 'bg-gumboot group-hover:bg-satansHeart dark:bg-tyranus dark:group-hover:bg-arcticFox'
  // The offsets count from the box, which is `relative`. The upright line starts at 8 and is 14
  // high, so it ends at 22, where the level one begins. Both start 6 pixels left of the box, so a
  // change to one needs the same change in the other.
  return (
    <>
      <span className={cn('absolute top-[8px] -left-[6px] h-[14px] w-px', colour)} />
      <span className={cn('absolute top-[22px] -left-[6px] h-px w-[15px]', colour)} />
    </>
  )
}

interface LabelledCheckboxProps {
  checked: boolean
  handleClick: (checked: boolean) => void
  dataTestId: string
  children: ReactNode
}

export function LabelledCheckbox({ checked, handleClick, dataTestId, children }: LabelledCheckboxProps) {
  // The inner test id carries the state, for example "sound-checked-true", so a test can wait for
  // a change by looking for the other id.
  return (
    <div data-testid={dataTestId}>
      <div data-testid={`${dataTestId}-checked-${checked}`}>
        <Checkbox
          isSelected={checked}
          onChange={handleClick}
          customCheckboxClassNames={
            checked
              ? 'border-satansHeart bg-satansHeart dark:border-arcticFox dark:bg-arcticFox'
              : 'border-cinderBlock group-hover:border-stealthBomber dark:border-tyranus dark:group-hover:border-arcticFox'
          }
        >
          <span className="font-normal text-11 text-gumboot dark:text-cinderBlock">{children}</span>
        </Checkbox>
      </div>
    </div>
  )
}
