import { z } from 'zod'
import type { ToggleVariant } from '../../../platform/cloud/contract.ts'

z.config({ jitless: true }) // the page may not make code from text

// ------------------------------------------------------------------------------------------------ what flags carry

const count = z.int().positive()

export const apcButtonLocationsSchema = z.object({
  buttonLocations: z
    .object({
      apcPill: z.boolean().default(false),
      createProfileBanner: z.boolean().default(false),
      profilesHome: z.boolean().default(false),
    })
    .prefault({}),
})
export const styleTrainingThresholdsSchema = z.object({
  minClusterStartAssets: count.optional(),
  minTrainingStartAssets: count.optional(),
})
export const catalogDiscoverySchema = z.object({
  batchSize: count.default(10),
  discoveryTimeoutMs: count.default(900_000),
})
export const shootTypeConfirmationPromptCapSchema = count.default(5)
export const quickIngestSchema = z.object({ sessionGapMinutes: count.default(120) })
export const shootTypeInfoPanelSchema = z.object({ infoPanel: z.enum(['once', 'every_time']).default('once') })

const shootTypeFeatures = z.object({
  keySubjectHighlightInCloseUpsPanel: z.boolean().optional(),
  shootHighlights: z.boolean().optional(),
})
export type ShootTypeFeatures = z.infer<typeof shootTypeFeatures>
export const shootTypeFeaturesSchema = z.record(z.string(), shootTypeFeatures).default({
  wedding: { keySubjectHighlightInCloseUpsPanel: true, shootHighlights: true },
  event: { keySubjectHighlightInCloseUpsPanel: true },
})

const checklistEntries = ['keyboardNavigation', 'rateWithShortcut', 'zoomToKeySubject', 'shipAndEdit'] as const
export const onboardingChecklistSchema = z.object({
  entryIds: z
    .array(z.enum(checklistEntries))
    .min(1)
    .default([...checklistEntries]),
})

// ------------------------------------------------------------------------------------------------ reading it

type Payload = ToggleVariant['payload']

/** The payload as the schema has it; its defaults when the payload is missing or does not fit. */
export function parseFlagPayload<Schema extends z.ZodType>(schema: Schema, payload: Payload): z.infer<Schema> {
  if (!payload || !['json', 'string', 'number'].includes(payload.type)) return defaultOf(schema)
  const parsed = schema.safeParse(readPayload(payload))
  if (parsed.success) return parsed.data
  console.warn('Failed to validate variant against schema:', parsed.error)
  return defaultOf(schema)
}

/** Nothing when it is broken. */
export function readPayload({ type, value }: NonNullable<Payload>): unknown {
  if (type === 'number') return Number(value)
  if (type !== 'json') return value
  try {
    return JSON.parse(value)
  } catch (error) {
    console.warn('Failed to parse JSON payload:', error)
    return undefined
  }
}

function defaultOf<Schema extends z.ZodType>(schema: Schema): z.infer<Schema> {
  const fromNothing = schema.safeParse(undefined)
  return fromNothing.success ? fromNothing.data : schema.parse({})
}
