/** Returns the theme's text colour that is readable on a background, or null for an unreadable colour. */
export function contrastTextColour(colour: string): 'stealthBomber' | 'arcticFox' | null {
  const rgb = readHex(colour) ?? readFunction(colour)
  if (!rgb) return null
  const [red, green, blue] = rgb as [number, number, number]
  // A weighted brightness from 0 to 255, in which green counts most. #DADADA gives 218 and so dark
  // text, rgb(20, 20, 20) gives 20 and so light text.
  return Math.round((299 * red + 587 * green + 114 * blue) / 1000) > 125 ? 'stealthBomber' : 'arcticFox'
}

function readHex(colour: string): number[] | undefined {
  const digits = /^#?([0-9a-f]{3}|[0-9a-f]{6})$/i.exec(colour)?.[1]
  if (!digits) return undefined
  // Short forms double each digit, so "abc" is read as aa, bb, cc.
  const pairs = digits.length === 3 ? [...digits].map(digit => digit + digit) : digits.match(/../g)!
  return pairs.map(pair => Number.parseInt(pair, 16))
}

function readFunction(colour: string): number[] | undefined {
  // Only the first three parts are kept, so an alpha value has no influence.
  const numbers = /^rgba?\((.+)\)$/.exec(colour)?.[1]?.split(',').slice(0, 3).map(Number)
  return numbers?.length === 3 && !numbers.some(Number.isNaN) ? numbers : undefined
}
