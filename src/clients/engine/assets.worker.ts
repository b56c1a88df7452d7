/**
 * Reads the images of a project in a thread of its own, because parsing tens of megabytes would block the keys for half
 * a second.
 */
import type { AssetsDocument } from '../../../platform/engine/contract.ts'
import { unstored } from './address.ts'

export type AssetsPart =
  | { id: number; data: AssetsDocument['data']; included: NonNullable<AssetsDocument['included']>; isLast: boolean }
  | { id: number; status: number; answer: string }

/** The page can take in a part of this size between two frames. */
const PART = 1000

addEventListener('message', async ({ data: { id, url } }: MessageEvent<{ id: number; url: string }>) => {
  try {
    const response = await fetch(url, { ...unstored, signal: AbortSignal.timeout(60_000) })
    if (!response.ok) return postMessage({ id, status: response.status, answer: await response.text() } as AssetsPart)
    const { data, included = [] }: AssetsDocument = await response.json()
    const last = Math.max(1, Math.ceil(Math.max(data.length, included.length) / PART)) - 1
    for (let part = 0; part <= last; part++) {
      const of = <T>(list: T[]) => list.slice(part * PART, (part + 1) * PART)
      postMessage({ id, data: of(data), included: of(included), isLast: part === last } satisfies AssetsPart)
    }
  } catch {
    postMessage({ id, status: 503, answer: 'OFFLINE' } satisfies AssetsPart)
  }
})
