import { useEffect, useState } from 'react'
import type { ShotInformation } from '../../../platform/engine/contract.ts'
import { request } from '../../clients/engine/request.ts'
import { onceReleased } from '../../core/heldKey.ts'
import { log } from '../../core/log.ts'
import type { Asset } from '../../images/model/image.ts'

/**
 * What the engine reads of a photograph from its file; null until it is known. Asked for where a key comes to rest, and
 * again when the photograph has another name or time.
 */
export function useShotInfo(image: Asset | null | undefined): ShotInformation | null {
  const [read, setRead] = useState<{ id: string; shot: ShotInformation } | null>(null)
  const { id, path, captureTimestamp } = image ?? {}
  // biome-ignore lint/correctness/useExhaustiveDependencies: name and time are what the answer depends on
  useEffect(() => {
    if (!id) return
    const gone = new AbortController()
    const callOff = onceReleased(async () => {
      const { data, error } = await request('getMetadata', { params: { asset: id } }, { signal: gone.signal })
      if (gone.signal.aborted) return
      if (error) log.warn('The data of a photograph could not be read', JSON.stringify(error))
      setRead(before => ({ id, shot: data?.data.attributes ?? (before?.id === id ? before.shot : {}) }))
    })
    return () => {
      callOff()
      gone.abort()
    }
  }, [id, path, captureTimestamp])
  return read && read.id === id ? read.shot : null
}
