import { execFileSync } from 'node:child_process'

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
