import { colours } from '../colours.ts'

/** A colour in a menu. White gets a border. */
export function ColourSwatchDot({ colour }: { colour: string }) {
  const boxShadow = colour === colours.arcticFox ? `inset 0 0 0 1px ${colours.robotFriend}` : undefined
  return <span className="inline-block size-3 shrink-0 rounded-full" style={{ backgroundColor: colour, boxShadow }} />
}
