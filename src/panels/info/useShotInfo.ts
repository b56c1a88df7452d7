import { useEffect, useState, useSyncExternalStore } from 'react'
import type { ShotInformation } from '../../../platform/engine/contract.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { request } from '../../clients/engine/request.ts'
import { onceReleased } from '../../core/heldKey.ts'
import { stripDashes } from '../../core/ids.ts'
import { createKeyedRequestQueue } from '../../core/keyedRequestQueue.ts'
import { log } from '../../core/log.ts'
import { appStore } from '../../core/store.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectNearbyImages } from '../../viewer/zoomView.ts'

/** How often the engine has read the files of the shoot, and of single photographs that were requested. */
let readings = 0
const ownReadings = new Map<string, number>()
const readingsOf = (id: string) => readings + (ownReadings.get(id) ?? 0)
engineEventBus.addListener('project_metadata_read', () => void readings++)
engineEventBus.addListener('asset_status_changed', ({ data: { id: given, attributes } }) => {
  const id = stripDashes(given)
  const own = ownReadings.get(id)
  if (own !== undefined && 'rating' in attributes) ownReadings.set(id, own + 1)
})
const onReading = (changed: () => void) =>
  engineEventBus.addListener(['project_metadata_read', 'asset_status_changed'], changed)

/**
 * Identifies a request. A photograph is requested again when its name or time changes, or when its files have been
 * read.
 */
type ShotOf = Pick<Asset, 'id' | 'path' | 'captureTimestamp'> & { readings: number }
const shotOf = ({ id, path, captureTimestamp }: Asset): ShotOf => ({
  id,
  path,
  captureTimestamp,
  readings: readingsOf(id),
})

const shots = createKeyedRequestQueue(readShot, { atOnce: 1, remembered: 50 })

async function readShot({ id }: ShotOf): Promise<ShotInformation | undefined> {
  ownReadings.set(id, ownReadings.get(id) ?? 0)
  const { data, error } = await request('getMetadata', { params: { asset: id } })
  if (!error) return data.data.attributes
  log.warn('The data of a photograph could not be read', JSON.stringify(error))
}

/**
 * Returns what the engine reads from the photograph's file, or null until it is known. It is requested when a held key
 * stops, and then for the photographs around it, so that the next key press shows it at once.
 */
export function useShotInfo(image: Asset): ShotInformation | null {
  const [former, setFormer] = useState<{ id: string; shot: ShotInformation }>()
  const reading = useSyncExternalStore(onReading, () => readingsOf(image.id))
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of the photograph matters
  useEffect(() => {
    let isGone = false
    const callOff = onceReleased(async () => {
      shots.cancel(() => true)
      const shot = await shots.request(shotOf(image))
      if (isGone) return
      setFormer(known => (shot || known?.id !== image.id ? { id: image.id, shot: shot ?? {} } : known))
      for (const other of selectNearbyImages(appStore.getState())) void shots.request(shotOf(other))
    })
    return () => {
      isGone = true
      callOff()
    }
  }, [image.id, image.path, image.captureTimestamp, reading])
  return shots.getCached(shotOf(image)) ?? (former?.id === image.id ? former.shot : null)
}
