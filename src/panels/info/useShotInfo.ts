import { useEffect, useReducer, useState } from 'react'
import type { ShotInformation } from '../../../platform/engine/contract.ts'
import { request } from '../../clients/engine/request.ts'
import { onceReleased } from '../../core/heldKey.ts'
import { createKeyedRequestQueue } from '../../core/keyedRequestQueue.ts'
import { log } from '../../core/log.ts'
import { appStore } from '../../core/store.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectNearbyImages } from '../../viewer/zoomView.ts'

/** A photograph with another name or time is read anew. */
type ShotOf = Pick<Asset, 'id' | 'path' | 'captureTimestamp'>
const shotOf = ({ id, path, captureTimestamp }: Asset): ShotOf => ({ id, path, captureTimestamp })

const shots = createKeyedRequestQueue(readShot, { atOnce: 1, remembered: 50 })

async function readShot({ id }: ShotOf): Promise<ShotInformation | undefined> {
  const { data, error } = await request('getMetadata', { params: { asset: id } })
  if (!error) return data.data.attributes
  log.warn('The data of a photograph could not be read', JSON.stringify(error))
}

/**
 * What the engine reads of a photograph from its file; null until it is known. Asked for where a key comes to rest, and
 * then for the photographs around it: with the next key it is there at once.
 */
export function useShotInfo(image: Asset): ShotInformation | null {
  const [, look] = useReducer((count: number) => count + 1, 0)
  const [unreadable, setUnreadable] = useState<string>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of the photograph matters
  useEffect(() => {
    let isGone = false
    const callOff = onceReleased(async () => {
      shots.cancel(() => true)
      const isKnown = shots.getCached(shotOf(image)) !== null
      const shot = await shots.request(shotOf(image))
      if (isGone) return
      if (!shot) setUnreadable(image.id)
      else if (!isKnown) look()
      for (const other of selectNearbyImages(appStore.getState())) void shots.request(shotOf(other))
    })
    return () => {
      isGone = true
      callOff()
    }
  }, [image.id, image.path, image.captureTimestamp])
  return shots.getCached(shotOf(image)) ?? (unreadable === image.id ? {} : null)
}
