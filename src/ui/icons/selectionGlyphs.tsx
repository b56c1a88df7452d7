interface CheckCircleGlyphProps {
  size?: number
  /** Adds a light rim, for dark pictures. */
  outlined?: boolean
}

/** The mark of a selected item. */
export const CheckCircleGlyph = ({ size = 19, outlined = true }: CheckCircleGlyphProps) => (
  <svg width={size} height={size} viewBox="0 0 19 19" fill="none" aria-hidden="true" className="text-pukeko">
    <circle
      cx="9.5"
      cy="9.5"
      r="8.5"
      fill="currentColor"
      stroke={outlined ? 'white' : 'currentColor'}
      strokeOpacity={outlined ? 0.3 : 1}
    />
    <path d="m5.8 9.7 2.5 2.5 4.9-5.2" stroke="white" strokeWidth="1.5" strokeLinecap="round" strokeLinejoin="round" />
  </svg>
)

/** The empty place of that mark. Its tick shows under the pointer. */
export const SelectionCircleGlyph = () => (
  <svg
    width="17"
    height="17"
    viewBox="0 0 17 17"
    fill="none"
    stroke="currentColor"
    aria-hidden="true"
    className="text-shadyLady"
  >
    <circle cx="8.5" cy="8.5" r="7.5" fill="white" fillOpacity="0.6" />
    <path
      d="m5 8.7 2.4 2.3 4.4-4.8"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      className="opacity-0 group-hover/cell:opacity-100"
    />
  </svg>
)
