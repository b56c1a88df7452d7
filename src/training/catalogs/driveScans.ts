/*
 * Keeps an entry for each mounted drive and fills it with the catalog paths that the engine sends
 * over a WebSocket while it searches. A newly mounted drive begins as "unscanned" and is searched
 * at once if catalogs are needed. Messages add paths until the completion message makes it
 * "scanned"; a lost connection makes it "error", and the next change of the engine's event stream
 * starts the search again. Entries are replaced and not modified, so code that runs later must
 * look them up by id.
 */
import { useSyncExternalStore } from 'react'
import { type Connection, connect, readMessage } from '../../clients/connection.ts'
import { quorrinBaseUrl } from '../../clients/engine/address.ts'
import type { Drive } from '../../clients/engine/drives.ts'
import { engineEventStreamState } from '../../clients/engine/streamState.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { log } from '../../core/log.ts'
import { type MountedDrivesStore, mountedDrivesStore } from './mountedDrives.ts'

/**
 * A cancelled search goes back to "unscanned", so the next change of the mounted drives starts it
 * again.
 */
type ScanStatus = 'unscanned' | 'scanning' | 'scanned' | 'error'

/** A drive and the catalogs found on it so far. */
export interface ScannedDrive extends Drive {
  status: ScanStatus
  /**
   * A repeated search adds to these paths and doesn't clear them first.
   */
  catalogPaths: readonly string[]
  scan(): void
  cancelScan(): void
}

type MountedDrives = Pick<MountedDrivesStore, 'subscribe' | 'getSnapshot' | 'hasStarted'>

const tag = '[DriveCatalogScanning]'

/** Lets the engine search each drive for catalogs, once each time it is connected. */
export class DriveCatalogScanningManager extends ExternalStore<readonly ScannedDrive[]> {
  private drives: readonly ScannedDrive[] = []
  /**
   * Keyed by driveVolumeUuid. A drive has one connection at most, because scanDrive closes the
   * former one before it opens another.
   */
  private connections = new Map<string, Connection>()
  private source: MountedDrives
  private connect: typeof connect

  constructor(source: MountedDrives = mountedDrivesStore, connectWith = connect) {
    super()
    this.source = source
    this.connect = connectWith
    source.subscribe(this.handleDrivesChange)
    engineEventStreamState.subscribe(this.repeatFailedScans)
  }

  getSnapshot = () => this.stabiliseSnapshot(this.drives)

  private handleDrivesChange = (): void => {
    const before = this.drives
    const mounted = this.source.getSnapshot()
    this.drives = mounted.map(drive => {
      const id = drive.driveVolumeUuid
      const known = before.find(({ driveVolumeUuid }) => driveVolumeUuid === id)
      // The order of the spreads matters: status, paths and functions come from the known entry,
      // while a new mount point or other drive data replaces the old.
      if (known) return { ...known, ...drive }
      // Holds the id and not the entry, which is replaced with every change and would soon be
      // outdated.
      const scan = () => this.scanDrive(id)
      return { ...drive, status: 'unscanned', catalogPaths: [], scan, cancelScan: () => this.cancelScan(id) }
    })
    this.notifySubscribers()
    for (const { driveVolumeUuid: id, mountPoint } of before) {
      if (mounted.some(({ driveVolumeUuid }) => driveVolumeUuid === id)) continue
      log.info(`${tag} Drive unmounted: ${mountPoint}`)
      // The new list is already in place, so a late message for this drive finds no entry to
      // change.
      this.disconnect(id)
    }
    if (!this.source.hasStarted) return // nothing has needed catalogs yet
    const unscanned = this.drives.filter(({ status }) => status === 'unscanned')
    log.info(`${tag} Drives changed: ${this.drives.length} drives (${unscanned.length} unscanned)`)
    for (const { driveVolumeUuid } of unscanned) this.scanDrive(driveVolumeUuid)
  }

  /** Repeats searches that ended because the engine stopped. */
  private repeatFailedScans = (): void => {
    // The loop goes on over the array it began with, although scanDrive puts a new one in
    // this.drives at each step.
    for (const { driveVolumeUuid, status } of this.drives) if (status === 'error') this.scanDrive(driveVolumeUuid)
  }

  scanAgain = (): void => {
    for (const { driveVolumeUuid } of this.drives) this.scanDrive(driveVolumeUuid)
  }

  scanDrive = (id: string): void => {
    const drive = this.find(id)
    // The second condition keeps a running search from being started twice, for example by
    // scanAgain.
    if (!drive || drive.status === 'scanning') return
    const { mountPoint } = drive
    if (isRootOfMac(drive)) {
      log.info(`${tag} Skipping internal macOS drive scan (using Spotlight instead)`)
      return
    }
    log.info(`${tag} Scanning drive: ${mountPoint}`)
    this.setDriveStatus(id, 'scanning')
    // A connection left over from a failed search may still be in the map.
    this.disconnect(id)
    // Only the first "http" is replaced, so http becomes ws and https becomes wss. connect has to
    // return before it calls opened, because opened uses the constant assigned here.
    const connection = this.connect(`${quorrinBaseUrl.replace('http', 'ws')}/edit/lrcat_scan_drive_ws`, {
      opened: () => {
        connection.send(JSON.stringify({ drive_to_scan: mountPoint }))
        log.info(`${tag} WebSocket connected for drive: ${mountPoint}, scanning path: ${mountPoint}`)
      },
      received: text => this.handleMessage(id, text),
      closed: () => {
        log.error(`${tag} WebSocket error for drive: ${mountPoint}`)
        this.setDriveStatus(id, 'error')
      },
    })
    this.connections.set(id, connection)
  }

  cancelScan = (id: string): void => {
    log.info(`${tag} Scan cancelled for drive: ${id}`)
    this.disconnect(id)
    this.setDriveStatus(id, 'unscanned')
  }

  /**
   * Also used by the catalog discovery, which marks the Mac's system drive as searched.
   */
  setDriveStatus = (id: string, status: ScanStatus): void => this.change(id, { status })

  private handleMessage(id: string, text: string): void {
    const message = readMessage<Message>(text)
    // Undefined if the drive was unmounted during the search, hence the optional access below.
    const drive = this.find(id)
    const found = message?.Discovered?.path
    if (message === 'ScanStarted') log.info(`${tag} Scan started for drive: ${drive?.mountPoint}`)
    else if (message === 'Complete' || message?.Complete !== undefined) {
      // The connection is closed before the status is set, so that "scanned" is the last status
      // this step leaves.
      this.disconnect(id)
      log.info(`${tag} Scan complete for drive: ${drive?.mountPoint}, found ${drive?.catalogPaths.length} catalogs`)
      this.setDriveStatus(id, 'scanned')
    } else if (found && drive && !drive.catalogPaths.includes(found)) {
      // Paths already in the list are passed over, since a repeated search can report them again.
      log.info(`${tag} Catalog discovered on ${drive.mountPoint}: ${found}`)
      this.change(id, { catalogPaths: [...drive.catalogPaths, found] })
    }
  }

  private change(id: string, change: Partial<ScannedDrive>): void {
    // Builds a new array and a new entry for this drive, while the other entries keep their
    // identity. An unknown id leaves all entries as they are.
    this.drives = this.drives.map(drive => (drive.driveVolumeUuid === id ? { ...drive, ...change } : drive))
    this.notifySubscribers()
  }
  private disconnect(id: string): void {
    this.connections.get(id)?.close()
    this.connections.delete(id)
  }
  private find = (id: string) => this.drives.find(drive => drive.driveVolumeUuid === id)
}
export const driveCatalogScanningManager = new DriveCatalogScanningManager()

export const useDriveCatalogScanState = (): readonly ScannedDrive[] =>
  useSyncExternalStore(driveCatalogScanningManager.subscribe, driveCatalogScanningManager.getSnapshot)

/** Whether every drive has been searched or has refused. */
export const areDrivesSearched = (drives: readonly ScannedDrive[]): boolean =>
  drives.every(({ status }) => status === 'scanned' || status === 'error')

/** Whether this is the Mac's system drive, which the system's own search covers. */
export const isRootOfMac = ({ mountPoint }: Pick<Drive, 'mountPoint'>): boolean =>
  mountPoint === '/' && !!globalThis.tessaryApi?.environment.isMac

/**
 * At run time a message is either a plain string or an object with one of these keys. The
 * intersection lets the code compare it with a string and read the keys without narrowing first.
 */
type Message = string & { Complete?: unknown; Discovered?: { path?: string } }
