import { ChevronDown, ChevronFirst, ChevronLast, ChevronLeft, ChevronRight, ChevronUp } from 'lucide-react'
import { type ComponentProps, type ReactNode, useState } from 'react'
import { cn } from '../../../ui/cn.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import type { OffsetUnit } from '../model/captureTimes.ts'

export const Labelled = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <div className="flex flex-col gap-1">
    <span className="text-12 text-shadyLady dark:text-tyranus">{label}</span>
    {children}
  </div>
)

export const Field = ({ hasError, ...input }: ComponentProps<'input'> & { hasError?: boolean }) => (
  <input
    {...input}
    readOnly={input.disabled}
    aria-invalid={hasError}
    className={cn(
      'h-8 w-32 rounded-sm border bg-transparent px-2 text-14 tabular-nums',
      hasError ? 'border-voltorb' : 'border-cinderBlock focus:border-stealthBomber dark:border-shadyLady',
      input.disabled && 'text-shadyLady',
    )}
  />
)

interface StepperProps {
  text: string
  at: number
  count: number
  onChange: (position: string) => void
}
/** Buttons and a field to step through the photographs, or to go to a number. */
export function Stepper({ text, at, count, onChange }: StepperProps) {
  const { t } = useTranslation()
  const steps = [
    { icon: ChevronFirst, to: 1, disabled: at <= 1 },
    { icon: ChevronLeft, to: at - 1, disabled: at <= 1 },
    { icon: ChevronRight, to: at + 1, disabled: at >= count },
    { icon: ChevronLast, to: count, disabled: at >= count },
  ]
  return (
    <div className="flex items-center gap-2">
      <Field
        type="number"
        aria-label={String(t('captureTime.modal.changeCaptureTime.previewImageNumber'))}
        value={text}
        onChange={({ target }) => onChange(Number(target.value) > count ? String(count) : target.value)}
      />
      / {count}
      {steps.map(({ icon: Icon, to, disabled }, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: four buttons in their places
          key={index}
          type="button"
          disabled={disabled}
          aria-label={`${to} / ${count}`}
          onClick={() => onChange(String(to))}
          className="flex size-8 items-center justify-center rounded-sm border border-cinderBlock disabled:opacity-40 dark:border-shadyLady"
        >
          <Icon size={16} aria-hidden />
        </button>
      ))}
    </div>
  )
}

const unitTexts = {
  year: 'captureTime.modal.changeCaptureTime.relativeYear',
  month: 'captureTime.modal.changeCaptureTime.relativeMonth',
  day: 'captureTime.modal.changeCaptureTime.relativeDay',
  hour: 'captureTime.modal.changeCaptureTime.relativeHour',
  minute: 'captureTime.modal.changeCaptureTime.relativeMinute',
  second: 'captureTime.modal.changeCaptureTime.relativeSecond',
} as const

interface OffsetFieldProps {
  unit: OffsetUnit
  value: number
  onChange: (value: number) => void
}
/** A field for one unit of the time difference. */
export function OffsetField({ unit, value, onChange }: OffsetFieldProps) {
  const { t } = useTranslation()
  const [text, setText] = useState<string | null>(null)
  const label = t(unitTexts[unit])
  return (
    <div className="flex items-center gap-1">
      <input
        value={text ?? value}
        aria-label={label}
        data-testid={`offset-${unit}`}
        onChange={event => {
          if (!/^[+-]?\d{0,4}$/.test(event.target.value)) return
          setText(event.target.value)
          onChange(Number.parseInt(event.target.value, 10) || 0)
        }}
        onBlur={() => setText(null)}
        className="h-8 w-14 rounded-sm border border-cinderBlock bg-transparent px-2 text-14 tabular-nums dark:border-shadyLady"
      />
      <span className="min-w-8 whitespace-nowrap text-12">{label}</span>
      <span className="flex flex-col">
        {[1, -1].map(step => (
          <button
            key={step}
            type="button"
            tabIndex={-1}
            aria-label={`${step > 0 ? '+' : ''}${step} ${label}`}
            onClick={() => onChange(value + step)}
          >
            {step > 0 ? <ChevronUp size={12} aria-hidden /> : <ChevronDown size={12} aria-hidden />}
          </button>
        ))}
      </span>
    </div>
  )
}
