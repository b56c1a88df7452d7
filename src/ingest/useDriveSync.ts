import { useEffect, useEffectEvent } from 'react'
import { type Drive, getDriveInfo } from '../clients/engine/drives.ts'
import { engineEventBus } from '../clients/engine/events.ts'
import { compareDrives, isSourceDrive } from './model/volumes.ts'
import { updateDrives } from './state.ts'
import { useIngest } from './useIngest.tsx'
import { stopListings, useOrigins } from './useOrigins.ts'

/** Cards come to the page and leave it as they are put in and pulled out. `mountPoint`: the one it was opened for. */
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
    for (const { path, drive, images } of getState().origins) if (!images) void add(path, drive) // left while it was read
  })
  useEffect(() => {
    goOn()
    let [asked, taken] = [0, 0]
    const read = async () => {
      const mine = ++asked
      const drives = await getDriveInfo()
      if (!drives || mine < taken) return // a later answer was faster, or the page was left
      taken = mine
      follow(drives.filter(isSourceDrive))
    }
    void read()
    const stop = engineEventBus.addListener(['drive_mounted', 'drive_unmounted'], read)
    return () => {
      taken = Number.POSITIVE_INFINITY // cards that come now are offered elsewhere
      stop()
      stopListings()
    }
  }, [])
}
