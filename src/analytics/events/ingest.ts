import type { EngineEvents } from '../../../platform/engine/contract.ts'
import type { AnalyticsEvent } from '../../core/analytics.ts'
import { stripDashes } from '../../core/ids.ts'
import { snakeCase } from '../values.ts'

type Of<Name extends keyof EngineEvents> = EngineEvents[Name]['data']

export const ingestBackupFinishedEvent = ({
  id,
  attributes: backup,
}: Of<'ingest_backup_status_changed'>): AnalyticsEvent => ({
  topic: 'ingest_backup_finished',
  data: {
    status: snakeCase(backup.status),
    assets_backed_up: backup.assets_backed_up ?? 0,
    failed_files: backup.failed_files ?? 0,
    failed_destination_count: backup.failed_destinations?.length ?? 0,
    total_backups: backup.total_backups,
    project_id: stripDashes(id),
  },
})

export const ingestBackupsSkippedEvent = ({ id, attributes }: Of<'ingest_backups_skipped'>): AnalyticsEvent => ({
  topic: 'ingest_backups_skipped',
  data: { skipped_destination_count: attributes.skipped_destinations.length, project_id: stripDashes(id) },
})
