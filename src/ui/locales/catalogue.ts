import sourceTable from './en-US.json' with { type: 'json' }
import type { Locale } from './locale.ts'
import type { MessageTables } from './resolveMessages.ts'

/** This is the source of all texts. The other languages are loaded when they are chosen. */
export { sourceTable }

/** Loads the texts that a language needs. */
export async function loadTables(locale: Locale): Promise<MessageTables> {
  return { enUS: sourceTable, ...(await ownTables[locale]()).tables }
}

// A browser would refuse to import JSON here, so the bundler turns it into a script.
const ownTables: Record<Locale, () => Promise<{ tables: Partial<MessageTables> }>> = {
  'en-US': async () => ({ tables: {} }),
  'en-GB': () => import('./tableEnGB.ts'),
  es: () => import('./tableEs.ts'),
  de: () => import('./tableDe.ts'),
}
