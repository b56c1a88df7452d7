import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const run = promisify(execFile)
const MOST_BYTES = 16_000_000

/**
 * Returns the colour profile that a Linux desktop stores for a screen. The main screen is the first. Returns undefined
 * if there is none or the desktop adapts colours itself.
 */
export async function readScreenProfile(at: number): Promise<Buffer | undefined> {
  const name = at ? `_ICC_PROFILE_${at}` : '_ICC_PROFILE'
  const args = ['-root', '-notype', '-len', String(MOST_BYTES), name]
  const answer = await run('xprop', args, { maxBuffer: 5 * MOST_BYTES }).catch(() => undefined)
  const numbers = answer?.stdout.split(' = ')[1]
  return numbers ? Buffer.from(numbers.split(',').map(Number)) : undefined
}
