/** The languages of the program. A record with `Language` as its key must contain each of them. */
const languages = ['en', 'de', 'es'] as const
export type Language = (typeof languages)[number]

/** Returns the language of a tag, such as "de" for "de-AT". Returns undefined for a language that is not supported. */
export function languageOf(tag: string): Language | undefined {
  const wanted = tag.trim().split(/[-_]/)[0]!.toLowerCase()
  return languages.find(language => language === wanted)
}
