import { parse } from '@formatjs/icu-messageformat-parser'
import type { MessageTable } from './resolveMessages.ts'

/** Texts that a feature flag puts in place of en-US ones. What is unknown or malformed is left out. */
export function readOverrides(payload: unknown, source: MessageTable): MessageTable {
  return Object.fromEntries(entriesOf(payload).filter(([id, text]) => isUsable(id, text, source)))
}

function entriesOf(payload: unknown): [string, string][] {
  if (typeof payload === 'string') {
    try {
      return entriesOf(JSON.parse(payload) as object)
    } catch {
      return []
    }
  }
  if (!payload || typeof payload !== 'object' || Array.isArray(payload)) return []
  const entries = Object.entries(payload)
  return entries.every(([, text]) => typeof text === 'string') ? entries : []
}

function isUsable(id: string, text: string, source: MessageTable): boolean {
  if (!Object.hasOwn(source, id)) {
    console.warn(`[i18nOverrides] Ignoring override for unknown key "${id}". This key does not exist in en-US.json.`)
    return false
  }
  try {
    parse(text)
    return true
  } catch {
    console.warn(`[i18nOverrides] Ignoring override for key "${id}" due to invalid ICU message format: "${text}"`)
    return false
  }
}
