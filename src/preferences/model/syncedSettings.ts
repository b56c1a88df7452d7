import { z } from 'zod'

/** The settings that follow the photographer, as the cloud account keeps them: with whatever other versions added. */
export interface SyncedSettings {
  version: number
  /** By their names in the account. */
  fields: Record<string, unknown>
}

export const SETTINGS_SCHEMA_VERSION = 1

const record = z.record(z.string(), z.unknown())

/** Null when it is nothing that this or another version has stored. Early versions lack some of the `standards`. */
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
