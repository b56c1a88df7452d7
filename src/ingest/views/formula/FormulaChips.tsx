import type { ReactNode } from 'react'
import { cn } from '../../../ui/cn.ts'

/** The blocks of a filename formula, shown in a row. */

interface ChipProps {
  /** The button for the block's menu. It is visible while the pointer is over the chip. */
  contextDots?: ReactNode
}

const chipClass = 'group flex items-center justify-center rounded-sm font-bold text-white'
const wordClass = 'px-[10px] text-14 leading-5'

export function FormulaDateChip({ dateFormat, contextDots }: ChipProps & { dateFormat: 'YY' | 'MM' | 'DD' | 'YYYY' }) {
  return (
    <span className={cn(chipClass, wordClass, 'bg-gengar')}>
      {dateFormat}
      {contextDots}
    </span>
  )
}

interface FormulaBlockChipProps extends ChipProps {
  /** The class for the background colour. */
  color: string
  body: ReactNode
}
export function FormulaBlockChip({ color, body, contextDots }: FormulaBlockChipProps) {
  return (
    <span className={cn(chipClass, wordClass, color)}>
      <span className="mr-[6px]">{body}</span>
      {contextDots}
    </span>
  )
}

export function FormulaCharacterChip({ block, contextDots }: ChipProps & { block: { type: string } }) {
  return (
    <span className={cn(chipClass, 'relative w-5 bg-gumboot leading-none')}>
      {block.type}
      {contextDots && <span className="absolute inset-y-0 right-[2px] flex items-center">{contextDots}</span>}
    </span>
  )
}
