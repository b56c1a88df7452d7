/*
 * Builds the usage events of one quick dialog, which share an id so that they can be put together
 * afterwards. Two effects report that sessions were shown and that the dialog closed; the returned
 * functions report what happens in between, and the caller has to call them. Events that name a
 * folder look up the type of its drive first, so they may be sent later than the click and out of
 * order. The hook changes none of the choices: it reads those of the current render.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { backupDriveAnalytics, withPathDriveType } from '../../../analytics/driveTypes.ts'
import { trackIngest } from '../../../analytics/events/ingest.ts'
import { getDriveInfo } from '../../../clients/engine/drives.ts'
import { countPhotos, type IngestSession, sessionAnalytics } from '../../model/sessions.ts'
import type { IngestStart } from '../../starting.ts'
import type { QuickSettings } from './SettingsMenu.tsx'

interface QuickIngestState {
  entrypoint: string
  cardName: string
  sessions: readonly IngestSession[] | null
  chosenIds: ReadonlySet<string>
  hasDestination: boolean
}

const settingsOf = ({ dontIncludeDuplicates, renameFiles }: QuickSettings) => ({
  dont_include_duplicates: dontIncludeDuplicates,
  rename_enabled: renameFiles,
})
/**
 * Maps a setting to the name it has in events. The names must match those in settingsOf, so that
 * setting_key points at a field of settings_current.
 */
const keys = { dontIncludeDuplicates: 'dont_include_duplicates', renameFiles: 'rename_enabled' } as const

/** Sends usage events about the dialog, from opening to closing. */
export function useQuickIngestEvents({ entrypoint, cardName, sessions, chosenIds, hasDestination }: QuickIngestState) {
  // The function runs on the first render only, which gives the dialog one id and one opening time
  // for as long as it is mounted.
  const [{ modal_id, openedAt }] = useState(() => ({ modal_id: crypto.randomUUID(), openedAt: Date.now() }))
  const dialog = { modal_id, card_name: cardName }
  // Takes the ids as an argument, so that a selection can be counted before it has become the
  // state.
  const chosenOf = (ids: ReadonlySet<string>) => (sessions ?? []).filter(({ id }) => ids.has(id))
  const counts = (ids: ReadonlySet<string>) => ({
    selected_session_count: chosenOf(ids).length,
    selected_photo_count: countPhotos(chosenOf(ids)),
  })
  const sessionsData = (of: readonly IngestSession[]) =>
    of.map(session => sessionAnalytics(session, chosenIds.has(session.id)))

  // Reduced to a boolean so that the effect below reacts to sessions appearing and not to each new
  // list.
  const hasSessions = !!sessions?.length
  // An effect event reads the latest selection and sessions without making them dependencies, so a
  // toggle doesn't report the dialog as shown again. It runs only when hasSessions is true, which
  // is why sessions can't be null in it.
  const shown = useEffectEvent(() =>
    trackIngest('quick_ingest_modal_shown', {
      ...dialog,
      entrypoint,
      ui_state: counts(chosenIds),
      sessions_shown: sessionsData(sessions!),
      sessions_count_total: sessions!.length,
      photos_count_total: countPhotos(sessions!),
    }),
  )
  // A card without sessions sends no event here, and neither does one that is still loading.
  useEffect(() => {
    if (hasSessions) shown()
  }, [hasSessions])
  // Only the cleanup does something. Its dependencies keep their values while the dialog is
  // mounted, so it runs when the dialog goes away and measures the whole time it was open.
  useEffect(
    () => () => trackIngest('quick_ingest_modal_closed', { modal_id, time_in_modal_ms: Date.now() - openedAt }),
    [modal_id, openedAt],
  )

  const tellFolder =
    (topic: 'quick_ingest_destination_selected' | 'quick_ingest_destination_unselected') => (path: string) =>
      void withPathDriveType(path, type => trackIngest(topic, { ...dialog, destination_drive_type: type }))
  const trackBackup =
    (topic: 'quick_ingest_backup_destination_selected' | 'quick_ingest_backup_destination_unselected') =>
    (path: string, after: number) =>
      void withPathDriveType(path, type =>
        trackIngest(topic, { ...dialog, backup_destination_count_after: after, destination_drive_type: type }),
      )

  return {
    modalId: modal_id,
    sessionToggled(session: IngestSession) {
      // chosenIds is still the selection before the click, so the toggle is applied here: a and b
      // chosen and b clicked gives a alone, a count of 1 and toggled_to_selected false. A click on
      // c gives all three and true.
      const after = chosenIds.symmetricDifference(new Set([session.id]))
      trackIngest('quick_ingest_session_toggled', {
        ...dialog,
        ...counts(after),
        session_id: sessionAnalytics(session, true).session_id,
        toggled_to_selected: after.has(session.id),
        session_photo_count_total: session.count,
        cta_enabled: after.size > 0 && hasDestination,
        destination_set: hasDestination,
      })
    },
    destinationSelected: tellFolder('quick_ingest_destination_selected'),
    destinationUnselected: tellFolder('quick_ingest_destination_unselected'),
    backupSelected: trackBackup('quick_ingest_backup_destination_selected'),
    backupUnselected: trackBackup('quick_ingest_backup_destination_unselected'),
    browsed: () => trackIngest('quick_ingest_destination_browse_clicked', dialog),
    backupBrowsed: () => trackIngest('quick_ingest_backup_browse_clicked', dialog),
    formulaShown: () => trackIngest('quick_ingest_rename_modal_shown', dialog),
    formulaClosed: () => trackIngest('quick_ingest_rename_modal_closed', dialog),
    settingsOpened: (settings: QuickSettings) =>
      trackIngest('quick_ingest_settings_menu_opened', { ...dialog, settings_current: settingsOf(settings) }),
    // Expects the settings after the change, because setting_value is read from them.
    settingChanged: (changed: keyof QuickSettings, settings: QuickSettings) =>
      trackIngest('quick_ingest_setting_toggled', {
        ...dialog,
        setting_key: keys[changed],
        setting_value: settings[changed],
        settings_current: settingsOf(settings),
      }),
    advancedClicked: () =>
      trackIngest('quick_ingest_advanced_selection_clicked', {
        ...dialog,
        ...counts(chosenIds),
        destination_set: hasDestination,
        sessions_selected: sessionsData(chosenOf(chosenIds)),
      }),

    /** Returns a function that reports a failure. Success is reported when the shoot is opened. */
    started(destination: string, settings: QuickSettings) {
      // The time and the sessions are taken now, before any waiting, so that both events of this
      // start refer to the same moment.
      const since = Date.now()
      const chosen = chosenOf(chosenIds)
      void withPathDriveType(destination, type =>
        trackIngest('quick_ingest_copy_create_started', {
          ...dialog,
          sessions_selected: sessionsData(chosen),
          selected_photo_count: countPhotos(chosen),
          destination_drive_type: type,
          settings: settingsOf(settings),
        }),
      )
      return async (failed: IngestStart, backups: readonly string[]) => {
        const space = failed.type === 'noRoom' ? failed.space : undefined
        // True only if each volume that lacks room is a backup. If the destination is short as
        // well, the stage is the plain preflight. For other failures there is no space, and this
        // is false.
        const areBackups = !!space?.insufficient_volumes.every(({ role }) => role === 'backup')
        // Without drive information the list is empty, and the failure is still reported.
        const drives = backupDriveAnalytics(backups, (await getDriveInfo()) ?? [])
        trackIngest('quick_ingest_copy_create_finished', {
          ...dialog,
          result: 'failure',
          duration_ms: Date.now() - since,
          error_code: space ? 'insufficient_storage' : 'ingest_start_failed',
          error_stage: space ? (areBackups ? 'backup_preflight' : 'preflight') : 'unknown',
          backup_configured: backups.length > 0,
          backup_destination_count: drives.backupDestinationCount,
          backup_destination_drive_types: drives.backupDestinationDriveTypes,
          ingest_size_bytes: space?.ingest_size || undefined,
        })
      }
    },
  }
}
