/**
 * Draws a square tick in the text colour; its line gets thicker as the size grows.
 */
export function TickIcon({ size = 10 }: { size?: number }) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 10 10"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d="M1.5 5.5 4 8l4.5-6" />
    </svg>
  )
}
