import { readable } from '../folders/readable.ts'
import { differentBits, hashOf } from '../pictures/find/hash.ts'

/**
 * Whether a file looks like the photograph with this hash. Scans, and pictures from messengers, do not say when they were taken:
 * only what they show tells whether they are the same after retouching.
 */
export async function looksLike(file: string, hash: string | null): Promise<boolean> {
  if (!hash) return true // nobody has looked at the former one
  const { decode, toGrey } = await import('../pictures/read/pixels.ts') // large, and seldom needed
  const small = ({ width, height }: { width: number; height: number }) => {
    const scale = LOOKED_AT / Math.max(width, height)
    return { width: Math.ceil(width * scale), height: Math.ceil(height * scale) }
  }
  const found = await decode({ file: readable(file) }, LOOKED_AT, small).catch(() => undefined)
  const grey = found && toGrey(found.pixels) // nothing while another program is just writing it anew
  return !grey || TURNS.some(turn => differentBits(hashOf(grey, turn), hash) <= MOST_BITS)
}
/** It may have been turned. */
const TURNS = [1, 3, 6, 8]
/** Long edge of what is looked at, and by how many bits it may differ: another photograph does by 17 or more. */
const LOOKED_AT = 320
const MOST_BITS = 12
