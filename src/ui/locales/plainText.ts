import { loadTables } from './catalogue.ts'
import { isSupportedLocale } from './locale.ts'
import type { PlainMessageId } from './messages.ts'
import { type Platform, resolveMessages } from './resolveMessages.ts'

/** A text for the system's own dialogs, asked for outside of any view. */
export async function plainText(id: PlainMessageId, locale: string, platform: Platform): Promise<string> {
  const spoken = isSupportedLocale(locale) ? locale : 'en-US'
  return String(resolveMessages(spoken, platform, await loadTables(spoken))[id] ?? '')
}
