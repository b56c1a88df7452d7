import { turnBack, turnBox } from '../turn.ts'
import type { Grey } from './focus.ts'

/**
 * Returns 64 bits: whether each of 8 × 8 places of the displayed picture is brighter than its right neighbour. Other
 * sizes and exposures of a photograph change 1 to 3 bits, another photograph changes 17 or more.
 */
export function hashOf(stored: Grey, rotation: number): string {
  const brightness = (column: number, row: number) => {
    const place = { left: column / 9, right: (column + 1) / 9, top: row / 8, bottom: (row + 1) / 8 }
    return meanOf(stored, turnBox(place, turnBack(rotation)))
  }
  let hash = ''
  for (let row = 0; row < 8; row++) {
    const places = Array.from({ length: 9 }, (_, column) => brightness(column, row))
    const bits = places.slice(1).reduce((byte, next, i) => byte * 2 + (places[i]! > next ? 1 : 0), 0)
    hash += bits.toString(16).padStart(2, '0')
  }
  return hash
}

/** Returns the mean brightness of a place. Every fourth pixel of every fourth row is enough. */
function meanOf(
  { data, width, height }: Grey,
  box: { left: number; top: number; right: number; bottom: number },
): number {
  let sum = 0
  let count = 0
  for (let y = Math.round(box.top * height); y < Math.round(box.bottom * height); y += 4) {
    for (let x = Math.round(box.left * width); x < Math.round(box.right * width); x += 4) {
      sum += data[y * width + x]!
      count++
    }
  }
  return count ? sum / count : 0
}

export const differentBits = (one: string, other: string): number => countDifferences(bitsOf(one), bitsOf(other))

/** Prepares a hash for many comparisons. */
export const bitsOf = (hash: string): Int32Array =>
  Int32Array.of(Number.parseInt(hash.slice(0, 8), 16), Number.parseInt(hash.slice(8), 16))

/** Counts the bits that differ between two lists of up to 16 words. */
export function countDifferences(one: Int32Array, other: Int32Array): number {
  let sums = 0 // four sums, one in each byte
  for (let i = 0; i < one.length; i++) {
    let bits = one[i]! ^ other[i]!
    bits -= (bits >>> 1) & 0x55555555
    bits = (bits & 0x33333333) + ((bits >>> 2) & 0x33333333)
    sums += (bits + (bits >>> 4)) & 0x0f0f0f0f
  }
  return (sums & 0xff) + ((sums >>> 8) & 0xff) + ((sums >>> 16) & 0xff) + (sums >>> 24)
}
