import type { KeyboardEvent, ReactNode } from 'react'

interface ChoiceCardsProps<Value extends string> {
  /** The question. */
  label: string
  choices: readonly { value: Value; label: string; icon?: ReactNode }[]
  onChoose: (value: Value) => void
}

/**
 * A question that is answered with one click, or with the arrow keys and Enter. No card is selected after going back,
 * because a selected one could not be chosen again.
 */
export function ChoiceCards<Value extends string>({ label, choices, onChoose }: ChoiceCardsProps<Value>) {
  return (
    <div role="radiogroup" aria-label={label} onKeyDown={walk} className="flex flex-wrap justify-center gap-5">
      {choices.map(({ value, label, icon }, index) => (
        <label key={value}>
          <input
            type="radio"
            name="choice"
            value={value}
            // biome-ignore lint/a11y/noAutofocus: the page asks nothing else
            autoFocus={index === 0}
            onChange={() => onChoose(value)}
            className="peer sr-only"
          />
          <span className="flex size-[180px] flex-col items-center justify-center gap-4 rounded-md border border-cinderBlock p-4 text-center font-semibold text-16 leading-snug outline-pukeko outline-offset-2 transition-colors hover:border-pukeko hover:bg-puweto peer-checked:border-pukeko peer-checked:bg-puweto peer-focus-visible:outline-2 dark:border-white/20 dark:peer-checked:bg-kahu dark:hover:bg-kahu">
            {icon}
            {label}
          </span>
        </label>
      ))}
    </div>
  )
}

const steps: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

/** Handles the arrow keys. By default, the browser would choose the first card that an arrow key reaches. */
function walk(event: KeyboardEvent<HTMLElement>): void {
  const cards = [...event.currentTarget.querySelectorAll('input')]
  const at = cards.indexOf(event.target as HTMLInputElement)
  const step = steps[event.key]
  if (at < 0 || (!step && event.key !== 'Enter')) return
  event.preventDefault()
  if (step) cards.at((at + step) % cards.length)!.focus()
  else if (!event.repeat) cards[at]!.click()
}
