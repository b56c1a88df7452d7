interface CheckIconProps {
  size?: number
  flavor?: 'item-selected' | 'edit'
}

/** A tick for the chosen item of a menu; "edit" marks a step that is done. */
export function CheckIcon({ size = 11, flavor = 'item-selected' }: CheckIconProps) {
  const [width, height] = flavor === 'edit' ? [18, 13] : [size, (size * 9) / 11]
  return (
    <svg
      width={width}
      height={height}
      viewBox={flavor === 'edit' ? '0 0 18 13' : '0 0 11 9'}
      fill="none"
      stroke={flavor === 'edit' ? 'white' : 'currentColor'}
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={flavor === 'edit' ? 'M1 6.5 6.5 12 17 1' : 'M1 4.6 4 7.6 10 1.2'} />
    </svg>
  )
}
