import { createIntl } from 'react-intl'
import { loadTables } from './catalogue.ts'
import { isSupportedLocale } from './locale.ts'
import type { PlainMessageId } from './messages.ts'
import { type Platform, resolveMessages } from './resolveMessages.ts'
import { type Translate, translator } from './useTranslation.ts'

/** A text for the system's own dialogs, asked for outside of any view. */
export async function plainText(id: PlainMessageId, locale: string, platform: Platform): Promise<string> {
  return (await translatorFor(locale, platform))(id) as string
}

/** For texts that are needed outside of any view. */
export async function translatorFor(locale: string, platform: Platform): Promise<Translate> {
  const spoken = isSupportedLocale(locale) ? locale : 'en-US'
  const messages = { ...resolveMessages(spoken, platform, await loadTables(spoken)) }
  return translator(createIntl({ locale: spoken, messages }))
}
