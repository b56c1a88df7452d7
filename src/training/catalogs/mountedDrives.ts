/*
 * Keeps the list of connected drives current and tells callbacks and analytics which drives came
 * or went. Engine events serve only as a signal to read the whole list again. `take` then stores
 * the answer and compares it with the previous list to find the differences. Reading for a view
 * begins with `startDiscovery`. Requests that arrive during a running read are merged into one
 * further read, so two reads never overlap.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { type Drive, getDriveInfo } from '../../clients/engine/drives.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { engineEventStreamState } from '../../clients/engine/streamState.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { driveFields, trackTraining } from '../events.ts'

type DriveCallback = (drive: Drive) => void

/** Holds the connected drives and announces those that come and go. */
export class MountedDrivesStore extends ExternalStore<readonly Drive[]> {
  hasStarted = false
  private mountedDrives: readonly Drive[] = []
  /**
   * Separate from an empty `mountedDrives`, because a first answer with no drives also counts as a
   * list. A drive connected after that is announced.
   */
  private hasList = false
  private isFetching = false
  private isAskedAgain = false
  /**
   * Both callback lists are replaced and never changed in place, so a callback that removes itself
   * while it runs does not disturb the loop that calls it.
   */
  private whenMounted: readonly DriveCallback[] = []
  private whenUnmounted: readonly DriveCallback[] = []
  private read: typeof getDriveInfo

  constructor(read = getDriveInfo) {
    super()
    this.read = read
    engineEventBus.addListener(['drive_mounted', 'drive_unmounted'], () => void this.getMountedDrives())
    // drives may have changed while the engine was away
    engineEventStreamState.subscribe(() => this.hasStarted && void this.getMountedDrives())
  }

  /**
   * An arrow function, as `useMountedDrives` passes it on without its object.
   */
  getSnapshot = () => this.stabiliseSnapshot(this.mountedDrives)

  startDiscovery = (): void => {
    if (this.hasStarted) return
    this.hasStarted = true
    void this.getMountedDrives()
  }

  /** Reads the list again. Drives in the first list are not announced, because they were there before. */
  getMountedDrives = async (): Promise<void> => {
    if (this.isFetching) {
      this.isAskedAgain = true // the running request may have missed the latest change
      return
    }
    this.isFetching = true
    do {
      // Cleared before the read, so that a request made during the wait sets it again. Three
      // events during one read cause one more read, not three.
      this.isAskedAgain = false
      const drives = await this.read()
      if (drives) this.take(drives) // without an answer, the old list stays
    } while (this.isAskedAgain)
    this.isFetching = false
  }

  addDriveMountedCallback = (callback: DriveCallback): void => void (this.whenMounted = [...this.whenMounted, callback])
  removeDriveMountedCallback = (callback: DriveCallback): void =>
    void (this.whenMounted = this.whenMounted.filter(other => other !== callback))
  addDriveUnmountedCallback = (callback: DriveCallback): void =>
    void (this.whenUnmounted = [...this.whenUnmounted, callback])
  removeDriveUnmountedCallback = (callback: DriveCallback): void =>
    void (this.whenUnmounted = this.whenUnmounted.filter(other => other !== callback))

  private take(drives: readonly Drive[]): void {
    // The old list is kept for the comparison, since the field is replaced before anyone is told.
    // Subscribers and callbacks therefore see the new list.
    const before = this.mountedDrives
    this.mountedDrives = drives
    this.notifySubscribers()
    if (this.hasList) {
      // With A and B before and B and C now, C is announced as mounted and A as unmounted. B stays
      // silent even if its other fields changed.
      for (const drive of without(drives, before)) announce('drive_mounted', drive, this.whenMounted)
      for (const drive of without(before, drives)) announce('drive_unmounted', drive, this.whenUnmounted)
    }
    this.hasList = true
  }
}
export const mountedDrivesStore = new MountedDrivesStore()

/** Returns the connected drives. The callbacks run when a drive comes or goes while the view is shown. */
export function useMountedDrives({
  onDriveMounted,
  onDriveUnmounted,
}: {
  onDriveMounted?: DriveCallback
  onDriveUnmounted?: DriveCallback
} = {}): readonly Drive[] {
  useEffect(() => {
    // The effect depends on the identity of the callback, so a function created in each render is
    // removed and added again each time.
    if (!onDriveMounted) return
    mountedDrivesStore.addDriveMountedCallback(onDriveMounted)
    return () => mountedDrivesStore.removeDriveMountedCallback(onDriveMounted)
  }, [onDriveMounted])
  useEffect(() => {
    if (!onDriveUnmounted) return
    mountedDrivesStore.addDriveUnmountedCallback(onDriveUnmounted)
    return () => mountedDrivesStore.removeDriveUnmountedCallback(onDriveUnmounted)
  }, [onDriveUnmounted])
  return useSyncExternalStore(mountedDrivesStore.subscribe, mountedDrivesStore.getSnapshot)
}

/**
 * Compares by volume UUID, because two reads can describe the same drive with different objects.
 */
const without = (drives: readonly Drive[], others: readonly Drive[]) =>
  drives.filter(drive => !others.some(other => other.driveVolumeUuid === drive.driveVolumeUuid))

function announce(topic: 'drive_mounted' | 'drive_unmounted', drive: Drive, callbacks: readonly DriveCallback[]): void {
  for (const callback of callbacks) callback(drive)
  // Internal drives reach the callbacks but are not tracked.
  if (!drive.driveIsInternal) trackTraining(topic, driveFields(drive))
}
