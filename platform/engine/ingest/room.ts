import type { MissingSpace } from '../contract.ts'
import type { Drives } from '../drives/drives.ts'
import { Refusal } from '../requests/refusal.ts'
import type { Room } from './copier/plan.ts'

export interface Need {
  folder: string
  /** "under way" stands for copies that began before. They need space too. */
  role: 'destination' | 'backup' | 'under way'
  bytes: number
}

/**
 * Throws if the photographs will not fit, before anything is copied. Folders on one drive share its space. New needs
 * must come first.
 */
export async function expectRoom(
  needs: Need[],
  size: number,
  drives: Drives,
  roomAt: (folder: string) => Promise<Room | null>,
): Promise<void> {
  const found = await Promise.all(needs.map(async need => ({ ...need, room: await roomAt(need.folder) })))
  const missing: MissingSpace['insufficient_volumes'] = []
  for (const [drive, its] of Map.groupBy(found, ({ folder, room }) => room?.drive ?? folder)) {
    const { folder, role, room } = its[0]!
    if (role === 'under way') continue
    const { name, mount_point } = (await drives.holding(folder))?.attributes ?? {}
    const [taken, wanted] = [true, false].map(isUnderWay =>
      its.reduce((sum, { role, bytes }) => sum + ((role === 'under way') === isUnderWay ? bytes : 0), 0),
    ) as [number, number]
    const free = (room?.free ?? 0) - taken
    const additional = wanted - free
    const reason = typeof drive === 'number' ? 'insufficient' : 'unavailable'
    if (reason === 'unavailable' || additional > 0)
      missing.push({
        path: folder,
        name: name === mount_point ? undefined : name, // "/" says nothing to the photographer, but the folder does
        role,
        reason,
        free_bytes: Math.max(0, free),
        additional_bytes: Math.max(0, additional),
      })
  }
  if (!missing.length) return
  const space_required = missing.reduce((sum, { additional_bytes }) => sum + additional_bytes, 0)
  const meta: MissingSpace = { space_required, ingest_size: size, insufficient_volumes: missing }
  throw new Refusal(507, 'There is not enough room', { meta: { ...meta } })
}
