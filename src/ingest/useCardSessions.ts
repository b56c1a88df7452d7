/*
 * Reads the drive and the photo sessions of one mount point, and reads both again when that drive
 * is mounted or unmounted or the session gap changes. Each reading owns an AbortController in a
 * ref. Starting another reading or unmounting aborts it, so a late answer cannot overwrite newer
 * state.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { type Drive, getDriveInfo } from '../clients/engine/drives.ts'
import { engineEventBus } from '../clients/engine/events.ts'
import { quickIngestSchema } from '../clients/flags/payloads.ts'
import { useFlagVariantValue } from '../clients/flags/useFlags.ts'
import { log } from '../core/log.ts'
import type { IngestSession } from './model/sessions.ts'
import { getIngestSessions } from './requests.ts'

/** Returns the sessions on a card while it is inserted. The newest one is selected. */
export function useCardSessions(mountPoint: string) {
  const { sessionGapMinutes } = useFlagVariantValue('quickIngest', quickIngestSchema).value
  const [sessions, setSessions] = useState<readonly IngestSession[] | null>(null)
  const [chosenIds, setChosenIds] = useState<ReadonlySet<string>>(new Set())
  const [drive, setDrive] = useState<Drive>()
  const reading = useRef<AbortController>(undefined)

  const read = useCallback(async () => {
    reading.current?.abort()
    const { signal } = (reading.current = new AbortController())
    // Null means that a reading is under way, while an empty list means that it found nothing or
    // failed. The chosen ids of the former reading stay until the new answer replaces them.
    setSessions(null)
    // Not awaited, so the drive can appear before the sessions are listed.
    void getDriveInfo(mountPoint).then(drives => {
      const found = drives?.[0]
      // After the card has been removed, the engine returns the disk that contains the card's path.
      if (!signal.aborted) setDrive(former => (former && found?.mountPoint !== mountPoint ? former : found))
    })
    const { data = [], error } = await getIngestSessions(mountPoint, sessionGapMinutes, signal)
    if (signal.aborted) return
    if (error) log.warn('Failed to load sessions:', error)
    setSessions(data)
    // Selects the first session of the answer, so this relies on the newest coming first. An empty
    // list gives an empty set. Each new reading discards what was toggled before.
    setChosenIds(new Set(data.slice(0, 1).map(({ id }) => id)))
  }, [mountPoint, sessionGapMinutes])

  useEffect(() => {
    void read()
    // Drops one trailing slash before comparing, but not if it is the whole id: "/Volumes/CARD/"
    // becomes "/Volumes/CARD", while "/" stays as it is.
    const isThis = ({ data }: { data: { id: string } }) => data.id.replace(/(?<=.)\/$/, '') === mountPoint
    const stop = engineEventBus.addListener(['drive_mounted', 'drive_unmounted'], event => {
      if (isThis(event)) void read()
    })
    return () => {
      reading.current?.abort()
      stop()
    }
  }, [read, mountPoint])

  // Adds the id if it is absent and removes it if present: with {a} chosen, toggling b gives {a,
  // b}, and toggling a gives {}. The result is a new set, so React notices the change.
  const toggle = (id: string) => setChosenIds(chosen => chosen.symmetricDifference(new Set([id])))
  return { sessions, chosenIds, toggle, drive }
}
