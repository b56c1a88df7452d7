/*
 * Asks the engine for mounted drives and converts its answer to the field names used on the page.
 * Failures are logged and become null, so callers can tell them from an empty list.
 */
import type { DriveAttributes, DriveResource } from '../../../platform/engine/contract.ts'
import { log } from '../../core/log.ts'
import { request } from './request.ts'

export interface Drive {
  driveIsInternal: boolean
  driveProtocol: string
  driveVendor: string
  driveModel: string
  driveCapacity: number
  availableBytes: number
  driveMediaUuid: string
  driveVolumeUuid: string
  driveType: DriveAttributes['drive_type']
  mountPoint: string
  mountName: string
  driveName: string
}

/**
 * Returns the drive that holds a path, or without a path all mounted drives. Returns null when the engine could not
 * say.
 */
export async function getDriveInfo(path?: string): Promise<Drive[] | null> {
  const { data, error } = await request('listDrives', { query: { _path: path } })
  // The answer may hold one drive or a list, and flat makes a list of either. Entries without an
  // id are dropped, so a path that no drive holds can give an empty list.
  if (!error) return [data.data].flat().flatMap(drive => (drive?.id ? [toDrive(drive)] : []))
  log.warn('The drives could not be listed', error)
  return null
}

/**
 * The mount point loses a final slash if at least two characters precede it: '/Volumes/A/' becomes
 * '/Volumes/A', while the root '/' stays.
 */
const toDrive = ({ attributes: drive }: DriveResource): Drive => ({
  driveIsInternal: drive.internal,
  driveProtocol: drive.protocol,
  driveVendor: drive.vendor,
  driveModel: drive.model,
  driveCapacity: drive.capacity,
  availableBytes: drive.available_space,
  driveMediaUuid: drive.media_uuid,
  driveVolumeUuid: drive.volume_uuid,
  driveType: drive.drive_type,
  mountPoint: drive.mount_point.replace(/(?<=..)\/$/, ''),
  mountName: drive.mount_name,
  driveName: drive.name,
})
