import type { ReactNode } from 'react'
import { cn } from '../cn.ts'
import { RadioOption } from './RadioGroup.tsx'

interface SegmentedOptionButtonProps<Value> {
  value: Value
  selectedValue: Value | null
  label: ReactNode
  disabled?: boolean
  onClick: (value: Value) => void
  className?: string
}

/** One option in a row, with a border of its own. */
export const SegmentedOptionButton = <Value extends string>({
  value,
  selectedValue,
  disabled,
  className,
  ...option
}: SegmentedOptionButtonProps<Value>) => (
  <div
    className={cn(
      '-ml-px flex grow items-center border border-cinderBlock px-2 py-1 first:ml-0 first:rounded-l-3 last:rounded-r-3 dark:border-gumboot',
      disabled && 'pointer-events-none opacity-20',
      className,
    )}
  >
    <RadioOption
      value={value}
      selectedValue={disabled ? value : selectedValue}
      disabled={disabled}
      radioSize={12}
      classes="text-gumboot dark:text-arcticFox" // the option fades with its border, not twice
      {...option}
    />
  </div>
)
