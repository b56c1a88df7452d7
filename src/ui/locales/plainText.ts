import { createIntl } from 'react-intl'
import { loadTables } from './catalogue.ts'
import { isSupportedLocale } from './locale.ts'
import type { PlainMessageId } from './messages.ts'
import { type Platform, resolveMessages } from './resolveMessages.ts'
import { type Translate, translator } from './useTranslation.ts'

/** Returns a text outside of any view, for the system's own dialogs. */
export async function plainText(id: PlainMessageId, locale: string, platform: Platform): Promise<string> {
  return (await translatorFor(locale, platform))(id) as string
}

/** Returns a function that translates texts outside of any view. */
export async function translatorFor(locale: string, platform: Platform): Promise<Translate> {
  const spoken = isSupportedLocale(locale) ? locale : 'en-US'
  const messages = { ...resolveMessages(spoken, platform, await loadTables(spoken)) }
  return translator(createIntl({ locale: spoken, messages }))
}
