import sourceTable from './en-US.json' with { type: 'json' }
import type { Locale } from './locale.ts'
import type { MessageTables } from './resolveMessages.ts'

/** The source of all texts. The other languages are loaded when they are chosen. */
export { sourceTable }

/** The tables that a language needs. */
export async function loadTables(locale: Locale): Promise<MessageTables> {
  return { enUS: sourceTable, ...(await ownTables[locale]?.())?.tables }
}

// A browser would refuse the JSON itself here: the bundler hands it out as a script.
const ownTables: Partial<Record<Locale, () => Promise<{ tables: Partial<MessageTables> }>>> = {
  'en-GB': () => import('./tableEnGB.ts'),
  es: () => import('./tableEs.ts'),
  de: () => import('./tableDe.ts'),
}
