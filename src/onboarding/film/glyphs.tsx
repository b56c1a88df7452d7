/**
 * Draws the pause and play symbols as inline pictures that take the colour of the surrounding text
 * and are hidden from screen readers.
 */
export const PauseGlyph = () => (
  <svg width="15" height="15" viewBox="0 0 15 15" fill="currentColor" aria-hidden="true">
    <rect x="2" width="4" height="15" rx="1.5" />
    <rect x="9" width="4" height="15" rx="1.5" />
  </svg>
)
export const PlayGlyph = () => (
  <svg width="13" height="15" viewBox="0 0 21 24" fill="currentColor" aria-hidden="true">
    <path d="M1 1.8v20.4c0 1 1 1.5 1.800.9l16-10.200a1.100 1.100 0 0 0 0-1.800l-16-10.200C2 .3 1 .8 1 1.800z" />
  </svg>
)
