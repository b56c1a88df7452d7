/*
 * Turns the engine's events about one style into a phase and a progress record to show.
 * Preprocessing events pass through a queue that a timer empties at a fixed pace, while the other
 * events set the state as they arrive. The newest progress event is also kept in a map outside
 * React, from which a new mount takes its first state. Effects then move the phase on when the
 * upload has been shown or the style's status changes, and finish the training once phase and
 * style agree.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { EngineEventRecord, TransformedEventName } from '../../../clients/engine/eventRecords.ts'
import { useEngineEvent } from '../../../clients/engine/useEngineEvent.ts'
import type { Profile } from '../../../styles/profiles.ts'
import {
  beginningUpload,
  initialPhase,
  isUpToDate,
  type PreprocessingRecord,
  type ProgressRecord,
  phaseAfterStatus,
  shownPreprocessing,
  shownUpload,
  type TrainingPhase,
} from '../../model/trainingPhase.ts'
import { finishStyleTraining } from './finishStyleTraining.ts'

/** Keyed by style id, so that returning to a style's tab shows its progress at once. */
const lastTrainingProgress = new Map<string, ProgressRecord>()
/** The finished upload stays on screen for this long. */
const UPLOAD_SHOWN_MS = 500

/** Returns the phase of a style's training and the engine's latest report on it. */
export function useTrainingPhase(
  styleId: string,
  style: Profile | undefined,
): [TrainingPhase, ProgressRecord | undefined] {
  const [phase, setPhase] = useState(() => initialPhase(style ?? {}, lastTrainingProgress.get(styleId)))
  const [record, setRecord] = useState(() => lastTrainingProgress.get(styleId))
  const replay = useReplay(phase === 'preprocessing', (event, waitingSeconds) => {
    const isLast = event.processedCount === event.totalToProcess
    // The last event, say 40 of 40, ends preprocessing when it is shown rather than when it
    // arrives. Leaving the phase also stops the replay timer.
    if (isLast) setPhase('uploading')
    setRecord(isLast ? beginningUpload(event) : shownPreprocessing(event, waitingSeconds))
  })

  useStyleEngineEvent(styleId, 'edit_training_preprocessing_progress', event => {
    // Stored on arrival, ahead of the replay, so a new mount starts from the newest count.
    lastTrainingProgress.set(styleId, event)
    setPhase('preprocessing')
    replay(event)
  })
  useStyleEngineEvent(styleId, 'edit_training_upload_progress', event => {
    // A rejected event must leave the map, the phase and the record alone, so this check comes
    // first.
    if (!isUpToDate(event, record)) return
    lastTrainingProgress.set(styleId, event)
    setPhase('uploading')
    setRecord(shownUpload(event))
  })
  useStyleEngineEvent(styleId, 'edit_upload_completed', ({ uploadSucceeded }) =>
    setPhase(uploadSucceeded ? 'training' : 'failed'),
  )
  useStyleEngineEvent(styleId, 'edit_model_download_progress', event => {
    if (!isUpToDate(event, record)) return
    lastTrainingProgress.set(styleId, event)
    setPhase('downloading')
    setRecord(event)
  })
  useStyleEngineEvent(styleId, 'edit_model_download_completed', ({ downloadSucceeded }) => {
    if (downloadSucceeded) void finishStyleTraining(styleId)
    else setRecord(undefined)
  })

  const isAllUploaded =
    phase === 'uploading' && !!record && 'uploadedCount' in record && record.uploadedCount === record.totalToUpload
  // Depends on the flag and not on the record, so a repeated final report does not restart the
  // wait.
  useEffect(() => {
    if (!isAllUploaded) return // the upload may have failed since
    const timer = setTimeout(setPhase, UPLOAD_SHOWN_MS, 'training')
    return () => clearTimeout(timer)
  }, [isAllUploaded])

  // Taken out as plain values, so that a new style object with the same contents does not run the
  // effects again.
  const status = style?.status
  const modelIsDownloaded = style?.modelIsDownloaded
  useEffect(() => setPhase(now => phaseAfterStatus(now, { status, modelIsDownloaded })), [status, modelIsDownloaded])

  const isDone = phase === 'complete' && status === 'complete' && !!modelIsDownloaded
  useEffect(() => {
    if (isDone) void finishStyleTraining(styleId)
  }, [isDone, styleId])
  return [phase, record]
}

/** Shows events one after another, however they arrive, so that the counter rises steadily. */
function useReplay(isRunning: boolean, show: (event: PreprocessingRecord, waitingSeconds: number) => void) {
  const queue = useRef<PreprocessingRecord[]>([])
  const latest = useRef(show)
  const [tick, setTick] = useState<number>()
  useEffect(() => {
    latest.current = show
  })
  // No timer runs until the first event has set the tick. With 10 events left at 300 ms, the wait
  // passed on is 3 seconds.
  useEffect(() => {
    if (!isRunning || !tick) return
    const timer = setInterval(() => {
      const next = queue.current.shift()
      if (next) latest.current(next, (queue.current.length * tick) / 1000)
    }, tick)
    return () => clearInterval(timer)
  }, [isRunning, tick])
  return (event: PreprocessingRecord) => {
    queue.current.push(event)
    // If 5 arrives before 3 and both still wait, 3 is shown first.
    queue.current.sort((a, b) => a.processedCount - b.processedCount)
    // The first event fixes the pace for good: a total of 999 gives 300 ms, 1000 gives 450 ms.
    setTick(now => now ?? (event.totalToProcess < 1000 ? 300 : 450))
  }
}

/** Passes on only the events of this style. */
function useStyleEngineEvent<Name extends TransformedEventName>(
  styleId: string,
  name: Name,
  handler: (event: EngineEventRecord<Name> & { id: string }) => void,
): void {
  const latest = useRef(handler)
  useEffect(() => {
    latest.current = handler
  })
  // Changes only with the style id. The handler is read through the ref, so new closures need no
  // new subscription.
  const hear = useCallback(
    (event: EngineEventRecord<Name>) => {
      const ofStyle = event as EngineEventRecord<Name> & { id: string }
      if (ofStyle.id === styleId) latest.current(ofStyle)
    },
    [styleId],
  )
  useEngineEvent(name, hear)
}
