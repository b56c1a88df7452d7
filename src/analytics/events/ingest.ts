/*
 * Turns two engine events about backups into analytics events, and defines and sends the events of
 * the ingest screens. The two builders only return an event, with the project id stripped of its
 * dashes. The other topics have no builder: IngestEvents maps each topic to the data it needs, the
 * module declaration adds that map to the core's topics, and trackIngest checks a caller's data
 * against it before passing it on.
 */
import type { EngineEvents } from '../../../platform/engine/contract.ts'
import { type AnalyticsEvent, trackAnalyticsEvent } from '../../core/analytics.ts'
import { stripDashes } from '../../core/ids.ts'
import type { DriveTypeForAnalytics } from '../driveTypes.ts'
import { snakeCase } from '../values.ts'

/**
 * Ties the builders' parameters to the engine's contract, so a renamed field there becomes a type
 * error here.
 */
type Of<Name extends keyof EngineEvents> = EngineEvents[Name]['data']

/**
 * The status is passed on in snake case whatever it is, so the caller decides which changes amount
 * to a finished backup. Missing failure and file counts become 0, and a missing list of failed
 * destinations counts as 0 too, but total_backups is passed on unchanged.
 */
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

/**
 * Unlike the failed destinations above, the skipped ones have no fallback: the list must be
 * present, though it may be empty.
 */
export const ingestBackupsSkippedEvent = ({ id, attributes }: Of<'ingest_backups_skipped'>): AnalyticsEvent => ({
  topic: 'ingest_backups_skipped',
  data: { skipped_destination_count: attributes.skipped_destinations.length, project_id: stripDashes(id) },
})

interface Destination {
  destination_drive_type: DriveTypeForAnalytics
}
interface Backup extends Destination {
  backup_destination_count_after: number
}
/**
 * Everything is optional, so an ingest can be reported as finished without a word about backups.
 * The drive types are plain strings here, not the narrower type that Destination uses.
 */
interface Backups {
  backup_configured?: boolean
  backup_destination_count?: number
  backup_destination_drive_types?: readonly string[]
  ingest_size_bytes?: number
}
interface QuickIngest {
  modal_id: string
  card_name: string
}
interface SessionEventData {
  session_id: string
  start_ms: number
  end_ms: number
  photo_count_total: number
  preselected: boolean
}
interface QuickSettings {
  dont_include_duplicates: boolean
  rename_enabled: boolean
}
interface Chosen {
  selected_session_count: number
  selected_photo_count: number
}

/**
 * Keys are topics and values are the data that trackIngest demands for them. An empty object marks
 * a topic without data of its own; callers still pass {}.
 */
interface IngestEvents {
  ingest_more: { project_id: string }
  ingest_card_added_modal_opened: {}
  ingest_card_added_modal_closed: { ingest_outcome: boolean }
  ingest_rename_formula_saved: { formula_version: string }

  ingest_destination_browse_clicked: {}
  ingest_destination_selected: Destination
  ingest_destination_unselected: Destination
  ingest_backup_browse_clicked: {}
  ingest_backup_destination_selected: Backup
  ingest_backup_destination_unselected: Backup

  /**
   * project_creation_id is in this event and in the started and finished ones, which lets the
   * three be matched. The project's own id is only asked for at the finish.
   */
  ingest_user_selection: Destination & { project_creation_id: string; project_image_count: number }
  ingestion_started: { project_creation_id: string; project_image_count: number; trigger: 'task_completion' }
  ingestion_finished: Backups & {
    duration_ms: number
    image_count: number
    project_creation_id: string
    project_id: string
    trigger: 'task_completion'
  }

  quick_ingest_modal_shown: QuickIngest & {
    entrypoint: string
    /**
     * The counts are nested under ui_state here, while the toggle and advanced selection events
     * carry the same two fields at the top level.
     */
    ui_state: Chosen
    sessions_shown: readonly SessionEventData[]
    sessions_count_total: number
    photos_count_total: number
  }
  quick_ingest_modal_closed: { modal_id: string; time_in_modal_ms: number }
  quick_ingest_session_toggled: QuickIngest &
    Chosen & {
      session_id: string
      toggled_to_selected: boolean
      session_photo_count_total: number
      cta_enabled: boolean
      destination_set: boolean
    }
  quick_ingest_destination_browse_clicked: QuickIngest
  quick_ingest_destination_selected: QuickIngest & Destination
  quick_ingest_destination_unselected: QuickIngest & Destination
  quick_ingest_backup_browse_clicked: QuickIngest
  quick_ingest_backup_destination_selected: QuickIngest & Backup
  quick_ingest_backup_destination_unselected: QuickIngest & Backup
  quick_ingest_settings_menu_opened: QuickIngest & { settings_current: QuickSettings }
  quick_ingest_setting_toggled: QuickIngest & {
    /**
     * Follows QuickSettings, so a setting added there is accepted as a key here and becomes
     * required in settings_current.
     */
    setting_key: keyof QuickSettings
    setting_value: boolean
    settings_current: QuickSettings
  }
  quick_ingest_rename_modal_shown: QuickIngest
  quick_ingest_rename_modal_closed: QuickIngest
  quick_ingest_advanced_selection_clicked: QuickIngest &
    Chosen & { destination_set: boolean; sessions_selected: readonly SessionEventData[] }
  quick_ingest_copy_create_started: QuickIngest &
    Destination & {
      sessions_selected: readonly SessionEventData[]
      selected_photo_count: number
      settings: QuickSettings
    }
  quick_ingest_copy_create_finished: QuickIngest &
    Backups & {
      /**
       * The type does not link the result to the optional fields: a failure without error_code
       * compiles, so callers must add the error fields themselves.
       */
      result: 'success' | 'canceled' | 'failure'
      duration_ms: number
      project_id?: string
      photos_copied_count?: number
      error_code?: 'insufficient_storage' | 'ingest_start_failed'
      error_stage?: 'backup_preflight' | 'preflight' | 'unknown'
    }
}
/**
 * Merges the topics into the core's interface, so that the core need not import this module.
 */
declare module '../../core/analyticsTopics.ts' {
  interface EventDataByTopic extends IngestEvents {}
}

/**
 * The topic argument fixes the type of the data. The spread makes a shallow copy, so nested lists
 * are still the caller's own.
 */
export const trackIngest = <Topic extends keyof IngestEvents>(topic: Topic, data: IngestEvents[Topic]): void =>
  trackAnalyticsEvent({ topic, data: { ...data } })
