import type { DriveAttributes } from '../../../platform/engine/contract.ts'
import type { AnalyticsEvent } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import { currentProjectCreationId } from '../../projects/creation.ts'
import { selectActiveProjectId } from '../../projects/select.ts'

/** Describes the drive that holds a shoot. */
export function projectDriveInfoEvent(state: RootState, drive: Partial<DriveAttributes>): AnalyticsEvent {
  const found = {
    project_id: selectActiveProjectId(state),
    project_creation_id: currentProjectCreationId,
    drive_is_internal: drive.internal,
    drive_protocol: drive.protocol,
    drive_vendor: drive.vendor,
    drive_model: drive.model,
    drive_capacity: drive.capacity,
    drive_media_uuid: drive.media_uuid,
    drive_volume_uuid: drive.volume_uuid,
    drive_type: drive.drive_type,
    mount_point: drive.mount_point,
    mount_name: drive.mount_name,
  }
  const known = Object.entries(found).filter(([, value]) => value !== null && value !== undefined)
  return { topic: 'project_drive_info', data: Object.fromEntries(known) }
}
