import { execFile, execFileSync } from 'node:child_process'
import { promisify } from 'node:util'

/**
 * Returns an environment in which the desktop's programs accept umlauts in texts and file names. On Linux, they would
 * not if the system's language is missing or not installed.
 */
export async function inUnicode(): Promise<NodeJS.ProcessEnv> {
  if (process.platform !== 'linux') return process.env
  const { stdout } = await promisify(execFile)('locale', ['charmap']).catch(() => ({ stdout: '' }))
  return stdout.trim() === 'UTF-8' ? process.env : { ...process.env, LC_ALL: 'C.UTF-8' }
}

/** Returns the language that the system's programs use, such as "de-AT". An empty variable counts as not set. */
export function linuxLanguage({ LC_ALL, LC_MESSAGES, LANG }: NodeJS.ProcessEnv): string {
  const name = (LC_ALL || LC_MESSAGES || LANG || 'C').replace(/[.@].*/, '').replace('_', '-')
  return /^[a-z]{2,3}(-\w+)*$/i.test(name) ? name : 'en-US'
}

/** Returns the language that the user prefers, such as "de-AT". */
export function readMacLanguage(): string {
  try {
    return firstLanguage(execFileSync('defaults', ['read', '-g', 'AppleLanguages'], { encoding: 'utf8' }))
  } catch {
    return 'en'
  }
}

/** Returns the first language in the system's list, which has one on each line, in quotes if it contains a hyphen. */
export const firstLanguage = (list: string): string => /[a-z]{2,3}(?:-\w+)*/i.exec(list)?.[0] ?? 'en'
