import { useEffect, useEffectEvent } from 'react'
import { type Drive, getDriveInfo } from '../clients/engine/drives.ts'
import { engineEventBus } from '../clients/engine/events.ts'
import { compareDrives, isSourceDrive } from './model/volumes.ts'
import { updateDrives } from './state.ts'
import { useIngest } from './useIngest.tsx'
import { stopListings, useOrigins } from './useOrigins.ts'

/**
 * Adds and removes cards on the page when they are inserted or removed. `mountPoint` is the card for which the page was
 * opened.
 */
export function useDriveSync(mountPoint: string | undefined): void {
  const { dispatch, getState } = useIngest()
  const { add, remove } = useOrigins()

  const follow = useEffectEvent((found: readonly Drive[]) => {
    const { drives: before, origins } = getState()
    const { gone, come } = compareDrives(before, found)
    for (const { mountPoint } of gone) remove(mountPoint)
    const left = origins.filter(({ path }) => !gone.some(({ mountPoint }) => mountPoint === path))
    const isNew = ({ mountPoint }: Drive) => mountPoint && !left.some(({ path }) => path === mountPoint)
    const cards = come.filter(drive => drive.driveType === 'DigitalCard' && isNew(drive))
    const wanted = cards.filter(drive => drive.mountPoint === mountPoint)
    for (const drive of wanted.length ? wanted : cards) void add(drive.mountPoint, drive)
    dispatch(updateDrives(found))
  })
  const goOn = useEffectEvent(() => {
    // the page was left while this was being listed
    for (const { path, drive, images } of getState().origins) if (!images) void add(path, drive)
  })
  useEffect(() => {
    goOn()
    let [asked, taken] = [0, 0]
    const read = async () => {
      const mine = ++asked
      const drives = await getDriveInfo()
      if (!drives || mine < taken) return // a newer answer arrived first, or the page was left
      taken = mine
      follow(drives.filter(isSourceDrive))
    }
    void read()
    const stop = engineEventBus.addListener(['drive_mounted', 'drive_unmounted'], read)
    return () => {
      taken = Number.POSITIVE_INFINITY // cards inserted from now on are offered elsewhere
      stop()
      stopListings()
    }
  }, [])
}
