/** A drive on which the copies have no room, or that is away. */
export interface InsufficientVolume {
  path: string
  name?: string
  role: 'destination' | 'backup'
  reason: 'insufficient' | 'unavailable'
  freeBytes: number
  additionalBytes: number
}
export interface InsufficientSpace {
  volumes: readonly InsufficientVolume[]
  diskSpaceRequired: number
  ingestSize: number
}

const numberOf = (value: unknown) => (typeof value === 'number' ? value : 0)

/** Why an ingest does not fit, by the `meta` of the engine's refusal; nothing when that is not the reason. */
export function parseInsufficientVolumes(meta: Record<string, unknown> = {}): InsufficientSpace | undefined {
  const listed = Array.isArray(meta.insufficient_volumes) ? meta.insufficient_volumes : []
  const volumes = listed.flatMap(({ path, name, role, reason, free_bytes, additional_bytes }): InsufficientVolume[] =>
    typeof path === 'string'
      ? [
          {
            path,
            name: typeof name === 'string' ? name : undefined,
            role: role === 'backup' ? role : 'destination',
            reason: reason === 'unavailable' ? reason : 'insufficient',
            freeBytes: numberOf(free_bytes),
            additionalBytes: numberOf(additional_bytes),
          },
        ]
      : [],
  )
  const diskSpaceRequired = numberOf(meta.space_required)
  if (!volumes.length && !diskSpaceRequired) return undefined
  return { volumes, diskSpaceRequired, ingestSize: numberOf(meta.ingest_size) }
}
