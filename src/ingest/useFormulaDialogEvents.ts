/*
 * Ties a pair of usage events to the lifetime of the component: one is sent on mount, the other on
 * unmount. Both carry the same dialog id, and the closing one adds the choice.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { track } from '../analytics/events/track.ts'
import { filenameFormulaAnalytics } from '../analytics/values.ts'
import type { FilenameFormulaBlock } from '../preferences/model/preferences.ts'

type Kind =
  { dialog_type: 'rename'; trigger: string } | { dialog_type: 'edit_preset_rename_pattern'; trigger: 'ingest' }

/**
 * Sends usage events when a dialog about names opens and closes. Call the returned function when the photographer
 * confirms.
 */
export function useFormulaDialogEvents(kind: Kind, formula: readonly FilenameFormulaBlock[]): () => void {
  const [dialog_id] = useState(() => crypto.randomUUID())
  // Starts as a cancellation, so closing in whichever way without confirming is reported as one.
  const choice = useRef<'confirm' | 'cancel'>('cancel')
  const facts = () => ({
    dialog_id,
    ...kind,
    rename_pattern: formula.map(({ type }) => filenameFormulaAnalytics(type)),
  })
  // Effect events see the latest props, so the closing event reports the formula as last rendered
  // although the effect below runs only once.
  const opened = useEffectEvent(() => track('rename_images_dialog_opened', facts()))
  const closed = useEffectEvent(() => track('rename_images_dialog_closed', { ...facts(), choice: choice.current }))
  useEffect(() => {
    opened()
    return () => closed()
  }, [])
  return () => {
    // Sends nothing by itself. It has to run before the dialog unmounts, because the cleanup reads
    // the choice at that moment.
    choice.current = 'confirm'
  }
}
