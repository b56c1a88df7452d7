/** The arrow at the end of a select field's button. */
export function ChevronDownIcon({ className }: { className?: string }) {
  // A filled triangle without a stroke, so it takes the text colour, which a class can set.
  return (
    <svg width="10" height="5" viewBox="0 0 10 5" fill="currentColor" className={className} aria-hidden="true">
      <path d="M0 0h10L5 5z" />
    </svg>
  )
}
/**
 * A second name for the same component; a change to it shows under both names.
 */
export { ChevronDownIcon as SelectChevronIcon }

export function ChevronRightIcon({ className }: { className?: string }) {
  return (
    <svg
      width="6"
      height="10"
      viewBox="0 0 6 10"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={className}
      aria-hidden="true"
    >
      <path d="m1 1 4 4-4 4" />
    </svg>
  )
}
