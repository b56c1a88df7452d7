/*
 * Shows a labelled limit that can be typed or reset. The parent owns the value; local text exists
 * only during editing, so that input such as "-" isn't overwritten by the formatted value.
 */
import { useState } from 'react'
import { cn } from '../../ui/cn.ts'
import { DebugButton } from './DebugButton.tsx'
import { thresholdDisplayText } from './duplicates/thresholds.ts'

interface DebugNumberFieldProps {
  label: string
  /** Null means no limit. */
  value: number | null
  dirty?: boolean
  onChange: (value: number | null) => void
  onReset: () => void
}

/** A field for a number. Text that is not a number is kept while it is typed, but not reported. */
export function DebugNumberField({ label, value, dirty, onChange, onReset }: DebugNumberFieldProps) {
  // Null outside editing, so after blur the field shows the parent's value again, even if the last
  // text was invalid.
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <label className="flex items-center gap-2 py-[2px]">
      <span className="grow">{label}</span>
      <input
        inputMode="decimal"
        placeholder="∞"
        value={typed ?? thresholdDisplayText(value)}
        onFocus={() => setTyped(thresholdDisplayText(value))}
        onBlur={() => setTyped(null)}
        onChange={({ target: { value: text } }) => {
          setTyped(text)
          const number = Number(text)
          // Blank text must be tested first, because Number('') is 0 and would be reported as a
          // limit of zero instead of none.
          if (!text.trim()) onChange(null)
          else if (Number.isFinite(number)) onChange(number)
        }}
        className={cn('w-20 rounded-3 bg-black/40 px-2 py-[2px] font-mono', dirty ? 'text-red-400' : 'text-white')}
      />
      <DebugButton onClick={onReset}>Reset</DebugButton>
    </label>
  )
}
