/*
 * Builds the flat table of texts that react-intl reads for one language and platform. The
 * language's own texts are laid over en-US, so untranslated ids stay in English, and qualified ids
 * are then folded into their base ids. An odd qualifier only causes a console warning.
 */
import { isSupportedLocale } from './locale.ts'

/** Texts in ICU message syntax, keyed by id. */
export type MessageTable = Readonly<Record<string, string>>
export type Platform = 'macOS' | 'windows'
export interface MessageTables {
  enUS: MessageTable
  enGB?: MessageTable
  es?: MessageTable
  de?: MessageTable
}

const platforms: readonly string[] = ['macOS', 'windows'] satisfies Platform[]

/** Returns the texts of one language on one platform. On Windows, "id_windows" replaces "id". */
export function resolveMessages(locale: string, platform: Platform | undefined, tables: MessageTables): MessageTable {
  const merged = { ...tables.enUS, ...ownTable(locale, tables) }
  if (!platform) return merged

  const resolved: Record<string, string> = {}
  for (const [id, text] of Object.entries(merged)) {
    const at = id.lastIndexOf('_')
    // The plain id may come after its qualified one, so ||= keeps a platform text already stored;
    // a qualified text overwrites in either order.
    if (at < 0) resolved[id] ||= text
    else if (id.slice(at + 1) === platform) resolved[id.slice(0, at)] = text
    else warnOfUnknownQualifier(id, id.slice(at + 1))
  }
  return resolved
}

function ownTable(locale: string, { enGB, es, de }: MessageTables): MessageTable | undefined {
  return isSupportedLocale(locale) ? { 'en-US': undefined, 'en-GB': enGB, es, de }[locale] : undefined
}

function warnOfUnknownQualifier(id: string, qualifier: string): void {
  // The other platform's qualifier is valid, so its text is dropped without a warning.
  if (platforms.includes(qualifier)) return
  const isMiswritten = platforms.some(platform => platform.toLowerCase() === qualifier.toLowerCase())
  console.warn(
    isMiswritten
      ? `Translation ID "${id}" has an unexpected platform qualifier "_${qualifier}". Please check the capitalisation.`
      : `Translation ID "${id}" has an unexpected "_". This is reserved for platform qualifiers.`,
  )
}
