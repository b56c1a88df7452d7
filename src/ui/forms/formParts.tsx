/*
 * Small parts from which forms and panels are built: a switch, rows and sections with captions, a
 * bar that sums up a selection, a divider and an icon. They keep no state; values come in as
 * props, and changes go out through callbacks. Text colours are set on the outer elements, and the
 * drawn shapes pick them up through currentColor.
 */
import type { ReactNode } from 'react'
import { Button } from '../buttons/Button.tsx'
import { cn } from '../cn.ts'
import { Tooltip } from '../tooltips/Tooltip.tsx'

interface ToggleSwitchProps {
  /**
   * Ties the drawn label to the hidden checkbox, so that a click on the drawing toggles it. It
   * must be unique on the page, or the click would reach another switch.
   */
  id: string
  checked: boolean
  /**
   * Receives the opposite of the checked prop. Unless the owner passes the new value back, the
   * switch stays as it was.
   */
  onChange: (checked: boolean) => void
  testId?: string
  'aria-label'?: string
  'aria-labelledby'?: string
}

/** A switch. Its owner holds the state. */
export function ToggleSwitch({ id, checked, onChange, testId, ...named }: ToggleSwitchProps) {
  // The knob is 13 pixels wide and starts 2 from the left. Moved by 13, it ends at 28 of the 30
  // pixels, which leaves the same gap of 2 on the right. The three sizes have to change together.
  return (
    <span className="inline-flex">
      <input
        {...named}
        id={id}
        type="checkbox"
        role="switch"
        aria-checked={checked}
        checked={checked}
        onChange={() => onChange(!checked)}
        className="peer sr-only"
      />
      {/* biome-ignore lint/a11y/noLabelWithoutControl: it draws the switch; the caption beside it gives the name */}
      <label
        htmlFor={id}
        data-testid={testId}
        className={cn(
          'relative h-[17px] w-[30px] shrink-0 rounded-full transition-bg duration-250',
          'outline-pukeko outline-offset-1 peer-focus-visible:outline-2',
          'after:absolute after:top-[2px] after:left-[2px] after:size-[13px] after:rounded-full after:bg-white',
          'after:transition-transform after:duration-250',
          checked ? 'bg-pukeko after:translate-x-[13px]' : 'bg-robotFriend dark:bg-tyranus',
        )}
      />
    </span>
  )
}

export function FormRowLabel({ children, className }: { children: ReactNode; className?: string }) {
  return <div className={cn('flex items-center gap-2 font-sans text-14', className)}>{children}</div>
}

export function FormFieldCaption({ children }: { children: ReactNode }) {
  return <span className="leading-5">{children}</span>
}

interface FormSectionProps {
  label?: ReactNode
  /** Replaces the space below. */
  bottomPadding?: string
  children: ReactNode
}
/**
 * Without a label, its row and the margin below it are left out. The bottom padding is a class
 * that takes the place of pb-6 and is not added to it.
 */
export function FormSection({ label, bottomPadding = 'pb-6', children }: FormSectionProps) {
  return (
    <section className={cn('px-6 pt-6', bottomPadding)}>
      {label && <FormRowLabel className="mb-3">{label}</FormRowLabel>}
      {children}
    </section>
  )
}

interface SelectionSummaryBarProps {
  icon?: ReactNode
  /**
   * Stands in an element with the status role, so screen readers can announce it when the
   * selection changes.
   */
  label: ReactNode
  clearLabel: ReactNode
  clearTooltip?: ReactNode
  /**
   * Dims the whole bar and disables the clear button, while the label stays readable.
   */
  disabled?: boolean
  onClear: () => void
  clearButtonTestId?: string
  'data-testid'?: string
}

/** Says what is chosen, and clears it. */
export function SelectionSummaryBar({
  icon,
  label,
  clearLabel,
  clearTooltip,
  disabled,
  onClear,
  clearButtonTestId,
  'data-testid': testId,
}: SelectionSummaryBarProps) {
  return (
    <div
      data-testid={testId}
      className={cn(
        'flex h-10 shrink-0 items-center justify-between rounded-3 border pr-1 pl-3 text-14',
        disabled
          ? 'border-ballBearing text-robotFriend dark:border-white/10 dark:text-tyranus'
          : 'border-cinderBlock text-gumboot dark:border-tyranus dark:text-arcticFox',
      )}
    >
      <div role="status" className="flex min-w-0 items-center gap-2 leading-4">
        {icon}
        {label}
      </div>
      <Tooltip text={clearTooltip} hideOnClick>
        <Button
          compact
          variant="pukeko"
          data-testid={clearButtonTestId}
          disabled={disabled}
          onClick={onClear}
          className="h-[30px] w-auto px-3"
        >
          {clearLabel}
        </Button>
      </Tooltip>
    </div>
  )
}

/**
 * The chevron is drawn from the top of its box, at 0.5, while the lines run through the middle, at
 * 6. Shifting it down by 5.5 makes its arms start at the lines. The shift does not affect the
 * layout, so the tip hangs below the row.
 */
export function SectionChevronDivider() {
  return (
    <div className="flex items-center text-cinderBlock dark:text-white/20">
      <span className="h-px grow bg-current" />
      <svg
        width="23"
        height="12"
        viewBox="0 0 23 12"
        fill="none"
        stroke="currentColor"
        className="translate-y-[5.5px]"
        aria-hidden="true"
      >
        <path d="m0 .5 11.5 11L23 .5" />
      </svg>
      <span className="h-px grow bg-current" />
    </div>
  )
}

/**
 * A square in the text colour, of which the mask leaves only two stars visible. The mask's id and
 * the reference to it must match.
 */
export function AiIcon() {
  return (
    <svg width="14" height="14" viewBox="0 0 14 14" fill="currentColor" className="shrink-0" aria-hidden="true">
      <mask id="ai-icon-mask" fill="white">
        <path d="M5.5 2c.4 3.4 2.1 5.1 5.5 5.5-3.4.4-5.1 2.1-5.5 5.5C5.1 9.6 3.4 7.9 0 7.5 3.4 7.1 5.1 5.4 5.5 2Z" />
        <path d="M11 0c.2 1.9 1.1 2.8 3 3-1.9.2-2.8 1.1-3 3-.2-1.9-1.1-2.8-3-3 1.9-.2 2.8-1.1 3-3Z" />
      </mask>
      <rect width="14" height="14" mask="url(#ai-icon-mask)" />
    </svg>
  )
}
