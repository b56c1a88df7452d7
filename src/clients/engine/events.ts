import type { EngineEvents } from '../../../platform/engine/contract.ts'
import { quorrinBaseUrl } from './address.ts'
import { type EngineEventRecord, engineEventTransformers, type TransformedEventName } from './eventRecords.ts'

type EngineEventName = keyof EngineEvents
type Handler<Name extends EngineEventName> = (event: EngineEvents[Name]) => void

/** The names of all events that the page handles. A stream sends only events that are requested by name. */
export const ENGINE_EVENT_NAMES = Object.keys({
  apply_snapshots_progress: 1,
  asset_preview_generated: 1,
  asset_status_changed: 1,
  drive_mounted: 1,
  drive_unmounted: 1,
  ingest_status_changed: 1,
  ingest_backup_status_changed: 1,
  ingest_backups_skipped: 1,
  project_asset_added: 1,
  project_files_changed: 1,
  project_metadata_read: 1,
  project_shoot_type_classified: 1,
  project_status_changed: 1,
  scene_ready: 1,
  duplicate_groups_ready: 1,
  duplicate_group_created: 1,
  duplicate_group_updated: 1,
  duplicate_group_deleted: 1,
  lrcat_index_start: 1,
  lrcat_index_progress: 1,
  lrcat_index_completed: 1,
  edit_inference_progress: 1,
  edit_inference_increment: 1,
  edit_inference_completed: 1,
  edit_training_preprocessing_progress: 1,
  edit_training_upload_progress: 1,
  edit_image_processed: 1,
  edit_image_exported_from_lightroom: 1,
  edit_upload_completed: 1,
  edit_model_download_progress: 1,
  edit_model_download_completed: 1,
  edit_correction_upload_completed: 1,
  edit_correction_collection_completed: 1,
  movecopy_progress: 1,
  movecopy_complete: 1,
  capability_requested_unavailable: 1,
  capability_changed: 1,
  scan_model_changed: 1,
} satisfies Record<EngineEventName, 1>) as EngineEventName[]

let listeners: readonly { eventName: EngineEventName; handler: Handler<never> }[] = []

/** Passes the engine's events on to everyone who listens to their names. */
export const engineEventBus = {
  /** Returns a function that removes the listener again. */
  addListener<Name extends EngineEventName>(names: Name | readonly Name[], handler: Handler<Name>): () => void {
    listeners = [...listeners, ...[names].flat().map(name => ({ eventName: name as Name, handler }))]
    return () => engineEventBus.removeListener(names, handler)
  },
  removeListener<Name extends EngineEventName>(names: Name | readonly Name[], handler: Handler<Name>): void {
    const given: readonly EngineEventName[] = [names].flat() as Name[]
    listeners = listeners.filter(entry => entry.handler !== handler || !given.includes(entry.eventName))
  },
  /** Adds a listener that receives a plain record with the page's names. */
  addTransformingListener<Name extends TransformedEventName>(
    name: Name,
    handler: (record: EngineEventRecord<Name>) => void,
  ): () => void {
    const transform = engineEventTransformers[name] as (event: EngineEvents[Name]) => EngineEventRecord<Name>
    return engineEventBus.addListener(name, event => handler(transform(event)))
  },
  hasListener: (name: EngineEventName): boolean => listeners.some(({ eventName }) => eventName === name),
  /** Calls the listeners that are there at this moment. A listener added by one of them is not called. */
  emit<Name extends EngineEventName>(name: Name, event: EngineEvents[Name]): void {
    for (const { eventName, handler } of listeners) if (eventName === name) (handler as Handler<Name>)(event)
  },
}

/** Handlers for events that change what a room holds. They run before the listeners of the bus. */
export type EngineEventHandlers = { [Name in EngineEventName]?: Handler<Name> }

const REOPEN_MS = 500

/**
 * Opens the page's event stream, and opens it again whenever it breaks. `opened` runs each time: missed events are not
 * sent again, so that is the moment to read everything again.
 */
export function openEngineEvents(rooms: readonly EngineEventHandlers[], opened: () => void): void {
  const stream = new EventSource(`${quorrinBaseUrl}/events`)
  stream.addEventListener('open', opened)
  stream.addEventListener('error', () => {
    // The browser reconnects by itself, but not after every failure: that of an engine that is away can be final.
    if (stream.readyState === EventSource.CLOSED) setTimeout(() => openEngineEvents(rooms, opened), REOPEN_MS)
  })
  for (const name of ENGINE_EVENT_NAMES)
    stream.addEventListener(name, ({ data }) => handleEngineEvent(name, data, rooms))
}

/**
 * Passes an event to its handlers and listeners. Scans send hundreds a second, so each is parsed only if someone wants
 * it.
 */
export function handleEngineEvent(name: EngineEventName, text: string, rooms: readonly EngineEventHandlers[]): void {
  // each handler gets a copy of its own, which it may change
  for (const handlers of rooms) (handlers[name] as Handler<typeof name> | undefined)?.(JSON.parse(text))
  if (engineEventBus.hasListener(name)) engineEventBus.emit(name, JSON.parse(text))
}
