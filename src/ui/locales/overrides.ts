/*
 * Accepts overrides as an object or as JSON text and filters them one by one. A payload of the
 * wrong shape becomes an empty table instead of an error, so the en-US texts stay in use.
 */
import { parse } from '@formatjs/icu-messageformat-parser'
import { z } from 'zod'
import { sourceTable } from './catalogue.ts'
import type { MessageTable } from './resolveMessages.ts'

/** Reads texts with which a feature flag replaces en-US ones. Unknown or malformed ones are left out. */
export const i18nOverridesSchema = z
  .preprocess(parseText, z.record(z.string(), z.string()))
  .catch({})
  .transform((texts): MessageTable => Object.fromEntries(Object.entries(texts).filter(isUsable)))

function parseText(payload: unknown): unknown {
  if (typeof payload !== 'string') return payload
  try {
    return JSON.parse(payload)
  } catch {
    // Undefined fails the record check, which `catch` turns into an empty object.
    return undefined
  }
}

function isUsable([id, text]: [string, string]): boolean {
  if (!Object.hasOwn(sourceTable, id)) {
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
