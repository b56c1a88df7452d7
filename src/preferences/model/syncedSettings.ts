import { z } from 'zod'

/**
 * The settings that follow the photographer, as the cloud account stores them, including those that only other versions
 * know.
 */
export interface SyncedSettings {
  version: number
  /** The settings, keyed by their names in the account. */
  fields: Record<string, unknown>
}

export const SETTINGS_SCHEMA_VERSION = 1

const record = z.record(z.string(), z.unknown())

/**
 * Reads settings from the account. Returns null for anything that no version has stored. Settings that early versions
 * lack get their `standards`.
 */
export function parseSettings(stored: unknown, standards: Record<string, unknown>): SyncedSettings | null {
  const { success, data } = record.safeParse(stored)
  if (!success) return null
  const { schemaVersion, ...fields } = Object.fromEntries(
    Object.entries(data).map(([name, value]) => [camelCase(name), value]),
  )
  if (schemaVersion === undefined) return null
  const version = typeof schemaVersion === 'number' ? schemaVersion : 0
  return version > SETTINGS_SCHEMA_VERSION
    ? { version, fields }
    : { version: SETTINGS_SCHEMA_VERSION, fields: { ...standards, ...fields } }
}

export const storedSettings = ({ version, fields }: SyncedSettings): Record<string, unknown> => ({
  schemaVersion: version,
  ...fields,
})

const camelCase = (name: string) => name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase())
