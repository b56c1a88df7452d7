/** In which the program speaks, here and in its window. What is a record by `Language` names each of them. */
export const languages = ['en', 'de', 'es'] as const
export type Language = (typeof languages)[number]

/** "de-AT" speaks "de". Undefined for a language that we do not speak. */
export function languageOf(tag: string): Language | undefined {
  const wanted = tag.trim().split(/[-_]/)[0]!.toLowerCase()
  return languages.find(language => language === wanted)
}
