import { type Language, languageOf } from '../../../platform/languages.ts'

/** The languages of the window. British English follows the system's language and cannot be chosen. */
export const supportedLocales = ['en-US', 'en-GB', 'es', 'de'] as const satisfies readonly LocaleOf<Language>[]
export type Locale = (typeof supportedLocales)[number]
type LocaleOf<Tag extends Language> = Tag | `${Tag}-${string}`

export const selectableLocales = ['en-US', 'es', 'de'] as const satisfies readonly Locale[]

export const localeNames: Record<Locale, string> = {
  'en-US': 'English',
  'en-GB': 'English',
  es: 'Español',
  de: 'Deutsch',
}

/** Returns the language that the user's system prefers, or the nearest that we have. */
export function detectLocale(preferred = globalThis.navigator?.language ?? ''): Locale {
  const candidates = [preferred, languageOf(preferred) ?? '']
  return candidates.find(isSupportedLocale) ?? 'en-US'
}

export function isSupportedLocale(tag: string): tag is Locale {
  return supportedLocales.some(locale => locale === tag)
}
