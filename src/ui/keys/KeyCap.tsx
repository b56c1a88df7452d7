/*
 * Draws a key whose border shows a colour label first, then the selection. The opacity depends on
 * the selection alone, so an unselected key with the label Red has a red border at half strength.
 */
import type { ColorLabel } from '../../../platform/engine/contract.ts'
import { cn } from '../cn.ts'

/**
 * The record type demands a border for each colour label.
 */
const labelBorders: Record<ColorLabel, string> = {
  Red: 'border-voltorb',
  Yellow: 'border-abra',
  Green: 'border-metapod',
  Blue: 'border-gyarados',
  Purple: 'border-rattata',
}

interface KeyCapProps {
  label: string
  isSelected?: boolean
  /** The colour label that the key gives. */
  color?: ColorLabel
}

/** A key cap in the size of an editable field. */
export function KeyCap({ label, isSelected, color }: KeyCapProps) {
  return (
    <kbd
      className={cn(
        'inline-flex h-8 min-w-8 items-center justify-center rounded-sm border px-2 font-[system-ui]',
        color
          ? labelBorders[color]
          : isSelected
            ? 'border-stealthBomber dark:border-arcticFox'
            : 'border-gumboot dark:border-tyranus',
        !isSelected && 'opacity-50',
      )}
    >
      {label}
    </kbd>
  )
}
