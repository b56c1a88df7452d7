import { execFile, execFileSync } from 'node:child_process'
import { promisify } from 'node:util'

/**
 * For programs that take part of the desktop. Where the system's language is not installed, or none is set, they would
 * take no umlauts, neither in texts nor in names of files.
 */
export async function inUnicode(): Promise<NodeJS.ProcessEnv> {
  if (process.platform !== 'linux') return process.env
  const { stdout } = await promisify(execFile)('locale', ['charmap']).catch(() => ({ stdout: '' }))
  return stdout.trim() === 'UTF-8' ? process.env : { ...process.env, LC_ALL: 'C.UTF-8' }
}

/** The same as the system's programs take, such as "de-AT". A variable that is set and empty counts as not set. */
export function linuxLanguage({ LC_ALL, LC_MESSAGES, LANG }: NodeJS.ProcessEnv): string {
  const name = (LC_ALL || LC_MESSAGES || LANG || 'C').replace(/[.@].*/, '').replace('_', '-')
  return /^[a-z]{2,3}(-\w+)*$/i.test(name) ? name : 'en-US'
}

/** The language that the user prefers, such as "de-AT". */
export function readMacLanguage(): string {
  try {
    return firstLanguage(execFileSync('defaults', ['read', '-g', 'AppleLanguages'], { encoding: 'utf8' }))
  } catch {
    return 'en'
  }
}

/** Of the system's list, one a line, quoted where they hold a hyphen. */
export const firstLanguage = (list: string): string => /[a-z]{2,3}(?:-\w+)*/i.exec(list)?.[0] ?? 'en'
