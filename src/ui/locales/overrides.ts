import { parse } from '@formatjs/icu-messageformat-parser'
import { z } from 'zod'
import { sourceTable } from './catalogue.ts'
import type { MessageTable } from './resolveMessages.ts'

/** Texts that a feature flag puts in place of en-US ones. What is unknown or malformed is left out. */
export const i18nOverridesSchema = z
  .preprocess(parseText, z.record(z.string(), z.string()))
  .catch({})
  .transform((texts): MessageTable => Object.fromEntries(Object.entries(texts).filter(isUsable)))

function parseText(payload: unknown): unknown {
  if (typeof payload !== 'string') return payload
  try {
    return JSON.parse(payload)
  } catch {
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
