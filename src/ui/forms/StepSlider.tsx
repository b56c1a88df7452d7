import { Slider } from 'radix-ui'
import { useState } from 'react'
import { cn } from '../cn.ts'

interface StepSliderProps {
  value: number
  /** The values at which the slider stops, in rising order. */
  allowedValues: readonly number[]
  label: string
  className?: string
  onChange: (value: number) => void
}

/**
 * Chooses one of a few sizes with the mouse. The keyboard stays with the photographs, which have commands of their own
 * for this.
 */
export function StepSlider({ value, allowedValues, label, className, onChange }: StepSliderProps) {
  const [isDragged, setDragged] = useState(false)
  const first = allowedValues[0]!
  const last = allowedValues.at(-1)!
  const nearest = (wanted: number) =>
    allowedValues.reduce((best, value) => (Math.abs(value - wanted) < Math.abs(best - wanted) ? value : best))
  return (
    <Slider.Root
      min={first}
      max={last}
      value={[value]}
      onValueChange={([wanted]) => nearest(wanted!) !== value && onChange(nearest(wanted!))}
      onPointerDown={() => setDragged(true)}
      onLostPointerCapture={() => setDragged(false)}
      className={cn('relative flex h-4 w-[100px] touch-none select-none items-center', className)}
    >
      <Slider.Track className="relative h-px grow bg-shadyLady">
        {allowedValues.map(allowed => (
          <span
            key={allowed}
            className="absolute -top-[2px] h-[5px] w-px bg-shadyLady"
            style={{ left: `${(100 * (allowed - first)) / (last - first)}%` }}
          />
        ))}
      </Slider.Track>
      <Slider.Thumb
        aria-label={label}
        tabIndex={-1}
        className={cn('block size-4 rounded-full bg-white outline-0 ring-1 ring-shadyLady', isDragged && 'ring-2')}
      />
    </Slider.Root>
  )
}
