import { ByteBuffer } from 'flatbuffers'
import { log } from '../../core/log.ts'
import { quorrinBaseUrl, unstored } from './address.ts'

/** Requests several small pictures at once. Returns none when the engine has none or does not answer. */
export async function fetchThumbnailPack(path: string, body?: object): Promise<Blob[]> {
  try {
    const headers = { 'Content-Type': 'application/json' }
    const post = body && { method: 'POST', headers, body: JSON.stringify(body) }
    const response = await fetch(quorrinBaseUrl + path, { ...unstored, ...post, signal: AbortSignal.timeout(60_000) })
    if (!response.ok) throw new Error(`Status ${response.status}`)
    return readThumbnailPack(await response.bytes())
  } catch (error) {
    log.warn('Small pictures could not be fetched', { path, error: String(error) })
    return []
  }
}

/** The position of a table's first field in its list of fields. */
const FIRST_FIELD = 4

/** Reads the pictures of a pack: a table with a list of tables, each with the bytes of one picture. */
export function readThumbnailPack(bytes: Uint8Array): Blob[] {
  const buffer = new ByteBuffer(bytes)
  const listAt = vectorOf(buffer, buffer.readInt32(buffer.position()) + buffer.position())
  if (!listAt) return []
  return Array.from({ length: listAt.length }, (_, at) => {
    const picture = vectorOf(buffer, buffer.__indirect(listAt.start + at * 4))
    return picture
      ? [new Blob([bytes.slice(picture.start, picture.start + picture.length)], { type: 'image/jpeg' })]
      : []
  }).flat()
}

function vectorOf(buffer: ByteBuffer, table: number): { start: number; length: number } | undefined {
  const field = buffer.__offset(table, FIRST_FIELD)
  return field ? { start: buffer.__vector(table + field), length: buffer.__vector_len(table + field) } : undefined
}
