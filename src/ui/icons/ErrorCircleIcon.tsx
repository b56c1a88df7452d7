/**
 * Draws a red disc with the mark cut out by the even-odd rule; without a label, screen readers
 * skip it.
 */
export function ErrorCircleIcon({ label }: { label?: string }) {
  return (
    <svg
      width="11"
      height="11"
      viewBox="0 0 11 11"
      fill="#EB5757"
      className="shrink-0"
      role="img"
      aria-label={label}
      aria-hidden={!label}
    >
      <path
        fillRule="evenodd"
        d="M5.5 0a5.5 5.5 0 1 0 0 11 5.5 5.5 0 0 0 0-11Zm-.75 2.5h1.5v3.75h-1.5V2.5Zm0 4.75h1.5v1.5h-1.5v-1.5Z"
      />
    </svg>
  )
}
