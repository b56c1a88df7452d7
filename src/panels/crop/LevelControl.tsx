/*
 * Lets the user turn the crop by dragging a slider or by typing an angle, both bound to the same
 * level and callback. No angle is stored here: each change is reported and comes back as the new
 * level. The text field keeps unfinished input in local state and reports it on blur, while the
 * slider and the arrow keys report at once.
 */
import { Slider } from 'radix-ui'
import { useRef, useState } from 'react'
import { leaveField } from '../../ui/keys/focusReturn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

interface LevelControlProps {
  /** The angle in degrees, clockwise. */
  level: number
  onChange: (level: number) => void
}

export function LevelControl({ level, onChange }: LevelControlProps) {
  const { t } = useTranslation()
  const label = String(t('crop.panel.level'))
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between text-12">
        {label}
        <LevelField label={label} level={level} onChange={onChange} />
      </div>
      <Slider.Root
        min={-4500}
        max={4500}
        value={[Math.round(level * 100)]}
        onValueChange={([value]) => onChange(value! / 100)}
        onDoubleClick={() => onChange(0)}
        className="relative flex h-4 touch-none select-none items-center"
      >
        <Slider.Track className="relative h-px grow bg-shadyLady">
          <span className="absolute -top-1 left-1/2 h-2 w-px bg-shadyLady" />
        </Slider.Track>
        <Slider.Thumb
          aria-label={label}
          className="block size-3 rounded-full border border-shadyLady bg-white outline-pukeko focus-visible:outline-2"
        />
      </Slider.Root>
    </div>
  )
}

/** Many European languages use a decimal comma. */
const read = (typed: string) => Number(typed.replace(',', '.'))
/**
 * Rounds to hundredths of a degree and clamps to ±45, so 44.5 plus one arrow step gives 45.
 */
const limited = (level: number) => Math.min(Math.max(Math.round(level * 100) / 100, -45), 45)

function LevelField({ label, level, onChange }: LevelControlProps & { label: string }) {
  const { formatNumber } = useTranslation()
  // Null shows the formatted level; a string is unfinished input that replaces it until blur or an
  // arrow key.
  const [typed, setTyped] = useState<string | null>(null)
  const isCancelled = useRef(false)
  // Text without a digit, such as "-" or an emptied field, counts as the current level, so leaving
  // the field then changes nothing.
  const number = typed === null || !/\d/.test(typed) ? level : read(typed)
  const shown =
    typed ?? formatNumber(level, { minimumFractionDigits: 2, maximumFractionDigits: 2, signDisplay: 'negative' })
  return (
    <span>
      <input
        aria-label={label}
        data-hears-escape
        value={shown}
        size={Math.max(shown.length, 1)}
        onFocus={({ target }) => target.select()}
        onChange={({ target }) => {
          // Half-typed text must pass, so the NaN that "-" gives counts as 0. "12,5" is accepted,
          // while "45,5" is ignored and the field keeps its previous text.
          if (/^-?\d*[.,]?\d*$/.test(target.value) && Math.abs(read(target.value) || 0) <= 45) setTyped(target.value)
        }}
        onKeyDown={event => {
          const step = { ArrowUp: 1, ArrowDown: -1 }[event.key]
          if (step) {
            event.preventDefault()
            setTyped(null)
            onChange(limited(number + step))
          }
          // Set before the field is left, because the blur handler reads it to discard the text
          // after Escape.
          isCancelled.current = event.key === 'Escape'
          if (event.key === 'Enter' || event.key === 'Escape') leaveField(event.currentTarget)
          event.stopPropagation()
        }}
        onBlur={() => {
          // Without typed text both values are equal, so merely visiting the field never rounds a
          // level that has more than two decimals.
          if (!isCancelled.current && number !== level) onChange(limited(number))
          setTyped(null)
        }}
        className="bg-transparent text-right tabular-nums"
      />
      °
    </span>
  )
}
