import additions from './additions.json' with { type: 'json' }
import enUS from './en-US.json' with { type: 'json' }
import type { Locale } from './locale.ts'
import type { MessageTable, MessageTables } from './resolveMessages.ts'

/** The source of all texts. The other languages are loaded when they are chosen. */
export const sourceTable = { ...enUS, ...additions['en-US'] }

/** The tables that a language needs. */
export async function loadTables(locale: Locale): Promise<MessageTables> {
  return { enUS: sourceTable, ...(await ownTables[locale]?.()) }
}

const ownTables: Partial<Record<Locale, () => Promise<Partial<MessageTables>>>> = {
  'en-GB': async () => ({ enGB: (await import('./en-GB.json', { with: { type: 'json' } })).default as MessageTable }),
  es: async () => ({ es: { ...(await import('./es.json', { with: { type: 'json' } })).default, ...additions.es } }),
  de: async () => ({ de: { ...(await import('./de.json', { with: { type: 'json' } })).default, ...additions.de } }),
}
