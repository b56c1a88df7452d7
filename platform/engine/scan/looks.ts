import { readable } from '../folders/readable.ts'
import { differentBits, hashOf } from '../pictures/find/hash.ts'

/**
 * Whether a file looks like the photograph with this hash. Scanned prints and pictures from messengers have no capture
 * time. After they were retouched, only their looks tell whether they are the same.
 */
export async function looksLike(file: string, hash?: string | null): Promise<boolean> {
  if (!hash) return true // the known photograph was not analysed yet
  const { decode, toGrey } = await import('../pictures/read/pixels.ts') // it is large, and seldom needed
  const small = ({ width, height }: { width: number; height: number }) => {
    const scale = LOOKED_AT / Math.max(width, height)
    return { width: Math.ceil(width * scale), height: Math.ceil(height * scale) }
  }
  const found = await decode({ file: readable(file) }, LOOKED_AT, small).catch(() => undefined)
  const grey = found && toGrey(found.pixels) // undefined while another program is saving the file
  return !grey || TURNS.some(turn => differentBits(hashOf(grey, turn), hash) <= MOST_BITS)
}
/** The orientations to try, because the picture may have been turned. */
const TURNS = [1, 3, 6, 8]
/**
 * The long edge of the pictures that are compared, and the most bits that may differ. Other photographs differ by 17 or
 * more.
 */
const LOOKED_AT = 320
const MOST_BITS = 12
