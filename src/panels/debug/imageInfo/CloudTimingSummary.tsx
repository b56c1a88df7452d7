/*
 * Works out how long a cloud project has been processing and shows the durations as rows. The hook
 * combines the creation time of the active project with the timestamps in the store, and renders
 * its caller again each second until the project is complete. The component just formats the
 * hook's result, so the same values can also be copied as JSON. A null result has to be handled
 * before the component is used.
 */
import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { selectActiveImageId } from '../../../images/select.ts'
import { isCloudProject } from '../../../projects/model/project.ts'
import { selectCloudTiming } from '../../../projects/processingState.ts'
import { selectActiveProject } from '../../../projects/select.ts'
import { DebugRow, DebugSectionTitle } from '../../../ui/debug/DebugSections.tsx'
import { elapsedText } from './elapsedText.ts'

type CloudTiming = NonNullable<ReturnType<typeof useCloudTiming>>

/** Returns how long the cloud takes for a project, counted from its creation, or null for a local project. */
export function useCloudTiming() {
  const project = useSelector(selectActiveProject)
  const imageId = useSelector(selectActiveImageId)
  const timing = useSelector((state: RootState) => (project ? selectCloudTiming(state, project.id) : undefined))
  // A local project gets NaN as its start, and so does a creation time that cannot be parsed. The
  // finite checks below treat both alike.
  const start = project && isCloudProject(project) ? Date.parse(project.createdAt ?? '') : Number.NaN
  const isRunning = Number.isFinite(start) && !timing?.completedAt
  const [now, setNow] = useState(Date.now)
  // Depends on `isRunning` and not on `now`, so one interval lasts until completion and is not set
  // up again at each tick.
  useEffect(() => {
    if (!isRunning) return
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [isRunning])
  // Comes after the hooks, because React needs the same hooks in each render.
  if (!Number.isFinite(start)) return null
  // Turns a timestamp into the time since the start, or null if it is missing: a start of 10,000
  // and a stamp of 75,000 give 65,000 ms.
  const after = (stamp: number | null | undefined) => (stamp ? stamp - start : null)
  const returned = timing?.assetDataReturnedAt ?? {}
  // Completion freezes the elapsed time at `completedAt`. Before that, it grows with `now`.
  return {
    elapsedMs: (timing?.completedAt ?? now) - start,
    isComplete: !!timing?.completedAt,
    firstDataMs: after(timing?.firstDataReturnedAt),
    completeMs: after(timing?.completedAt),
    activeImageMs: after(returned[imageId ?? '']),
    assetsWithDataCount: Object.keys(returned).length,
    assetCount: project!.assetCount,
  }
}

export const CloudTimingSummary = ({ timing }: { timing: CloudTiming }) => (
  <div className="mb-3">
    <DebugSectionTitle>Cloud Timing</DebugSectionTitle>
    <DebugRow label="elapsed">{elapsedText(timing.elapsedMs)}</DebugRow>
    <DebugRow label="this image">{elapsedText(timing.activeImageMs)}</DebugRow>
    <DebugSectionTitle>Project Timer Summary</DebugSectionTitle>
    <DebugRow label="first data back">{elapsedText(timing.firstDataMs)}</DebugRow>
    <DebugRow label="fully complete">{timing.isComplete ? elapsedText(timing.completeMs) : 'running'}</DebugRow>
    <DebugRow label="assets with data">
      {timing.assetsWithDataCount} / {timing.assetCount}
    </DebugRow>
  </div>
)
