import { z } from 'zod'
import type { ToggleVariant } from '../../../platform/cloud/contract.ts'

z.config({ jitless: true }) // the page must not generate code from text

// ------------------------------------------------------------------------------------------------ payloads of flags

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

/** Returns the features for a type of shoot, whatever case its name is in. */
export function shootTypeFeaturesFor(features: Readonly<Record<string, ShootTypeFeatures>>, shootType?: string | null) {
  const wanted = (shootType ?? '').toLowerCase()
  return Object.entries(features).find(([name]) => name.toLowerCase() === wanted)?.[1]
}

const checklistEntries = ['keyboardNavigation', 'rateWithShortcut', 'zoomToKeySubject', 'shipAndEdit'] as const
export const onboardingChecklistSchema = z.object({
  entryIds: z
    .array(z.enum(checklistEntries))
    .min(1)
    .default([...checklistEntries]),
})

// ------------------------------------------------------------------------------------------------ reading payloads

type Payload = ToggleVariant['payload']

/** Returns the payload as the schema defines it, or the schema's defaults when it is missing or does not fit. */
export function parseFlagPayload<Schema extends z.ZodType>(schema: Schema, payload: Payload): z.infer<Schema> {
  return payload && ['json', 'string', 'number'].includes(payload.type)
    ? checkPayload(schema, readPayload(payload))
    : defaultOf(schema)
}

/** Does the same for a payload that has already been parsed, as the store holds it. */
export function checkPayload<Schema extends z.ZodType>(schema: Schema, payload: unknown): z.infer<Schema> {
  if (payload == null) return defaultOf(schema)
  const parsed = schema.safeParse(payload)
  if (parsed.success) return parsed.data
  console.warn('Failed to validate variant against schema:', parsed.error)
  return defaultOf(schema)
}

/** Returns undefined for broken JSON. */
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
