/*
 * Draws the tab of a project with its icon, name and image count, and while a scan runs also its
 * progress. One number, percent, steers all of the progress display: null hides the spinner, the
 * bar and the tooltip, and brings back the name as the title. useScanPercent derives it from the
 * project's record, the progress of the models and a local count of assessed images, which is used
 * if it is ahead. useJustEnded keeps the bar at 100 for a moment after a scan has completed.
 */
import { useEffect, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { selectScanModelsProgress } from '../../../clients/capabilities/scanModels.ts'
import type { RootState } from '../../../core/store.ts'
import { selectOrderedImageIds } from '../../../images/select.ts'
import { type Project, ProjectStatus } from '../../../projects/model/project.ts'
import {
  buildProjectProgressStages,
  computeProjectProgressPercent,
  stageRatio,
} from '../../../projects/model/scanProgress.ts'
import { shootTypeCategoryOf } from '../../../projects/model/shootTypes.ts'
import { selectActiveProjectId, selectProjectById, selectProjectUi } from '../../../projects/select.ts'
import { shootTypeIconOf } from '../../../projects/views/shootTypes.tsx'
import { selectAssessedImageCount } from '../../../projects/workflows/progress.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { ProgressBar } from '../../../ui/progress/ProgressBar.tsx'
import { ProgressLoader } from '../../../ui/progress/ProgressLoader.tsx'
import { toast } from '../../../ui/toasts/toast.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { DOUBLE_CLICK_NOTIFICATION_KEY } from '../../tabs/open.ts'
import { ProjectTabMenu } from './menus.tsx'
import { TabFrame, type TabViewProps } from './TabFrame.tsx'

/**
 * A click also clears the hint about double clicks, before TabFrame focuses the tab.
 */
export function ProjectTab(props: TabViewProps) {
  const { tab, isActive } = props
  const project = useSelector((state: RootState) => selectProjectById(state, tab.entityId))
  // Has to run before the early return, because hooks must be called in the same order on every
  // render. That is why it accepts an undefined project.
  const percent = useScanPercent(project, isActive)
  if (!project) return null
  const { id, name, assetCount, shootType } = project
  // A missing or unknown shoot type gets no icon.
  const Icon = shootType && shootType !== 'unknown' ? shootTypeIconOf(shootTypeCategoryOf(shootType)) : null
  return (
    <TabFrame
      {...props}
      testId={`project-tab-active-project-${id}`}
      menu={<ProjectTabMenu tab={tab} project={project} />}
      onClick={() => toast.clearToast(DOUBLE_CLICK_NOTIFICATION_KEY)}
    >
      <Tooltip
        text={
          percent !== null && (
            <Message id="tabBar.project.scanning.tooltip" values={{ percentComplete: percent.toFixed() }} />
          )
        }
        className="min-w-0 grow items-center gap-2"
      >
        {Icon && <Icon size={18} strokeWidth={1.5} aria-hidden className="hidden shrink-0 @min-[96px]:block" />}
        <span className="truncate text-clip @min-[96px]:text-ellipsis" title={percent === null ? name : undefined}>
          <span data-private="">{name}</span>
          {assetCount > 0 && ` (${assetCount})`}
        </span>
        {percent !== null && <ProgressLoader slow className="hidden @min-[96px]:block" />}
      </Tooltip>
      {percent !== null && (
        <ProgressBar
          value={percent}
          data-testid="project-tab-scan-progress"
          className="absolute inset-x-0 bottom-0 h-[2px] rounded-none"
        />
      )}
    </TabFrame>
  )
}

const DONE_FOR_MS = 1500

/** Returns the progress of the scan: 100 for a moment after it ends, and null if none is running. */
function useScanPercent(project: Project | undefined, isActive: boolean): number | null {
  const id = project?.id
  const { People, Failed } = ProjectStatus
  const status = project?.status ?? ProjectStatus.None
  const scanStartedAt = useSelector((state: RootState) => selectProjectUi(state, id)?.scanStartedAt)
  // The local count reads the images of the active project, so it may be used only if this tab
  // shows that very project.
  const isOpen = useSelector((state: RootState) => isActive && selectActiveProjectId(state) === id)
  const local = useAssessedSince(scanStartedAt, isOpen)
  const models = useSelector(selectScanModelsProgress)
  // A missing scanStartedAt stands for no running scan, and the People bit for a completed one.
  const isJustDone = useJustEnded(scanStartedAt !== undefined, (status & People) !== 0)

  // Comes first, so that a failed scan never shows 100.
  if (!project || status & Failed) return null
  // Has to precede the next check: a scan that has just ended has the People bit set and would
  // give null there.
  if (isJustDone) return 100
  if (!scanStartedAt || status & People) return null
  const counts = buildProjectProgressStages(project, models)
  // the page may know more about its images than the last event about the project says
  if (stageRatio(local) > stageRatio(counts.assessments)) counts.assessments = local
  return computeProjectProgressPercent({ status, counts })
}

/** Counts the images of the open project that were assessed since the scan started. */
function useAssessedSince(scanStartedAt: number | undefined, isOpen: boolean) {
  // For a tab that is not open both selectors return the constant 0, so changes to the images of
  // another project do not render it again.
  const isCounted = isOpen && scanStartedAt !== undefined
  const assessed = useSelector((state: RootState) => (isCounted ? selectAssessedImageCount(state) : 0))
  const total = useSelector((state: RootState) => (isCounted ? selectOrderedImageIds(state).length : 0))
  const before = useRef({ scanStartedAt, assessed })
  // A new scan takes a new baseline. It is replaced during the render, so the count returned below
  // already belongs to the new scan.
  if (before.current.scanStartedAt !== scanStartedAt) before.current = { scanStartedAt, assessed }
  // With 40 images assessed at the start and 55 now, 15 are processed. When the tab is no longer
  // open, assessed falls to 0 and the difference to -40, which is raised to 0.
  return { processed: Math.max(assessed - before.current.assessed, 0), total }
}

/**
 * True for DONE_FOR_MS after isScanning turns from true to false while isComplete is true. A
 * project that was already complete on mount does not count, since no scan was seen running.
 */
function useJustEnded(isScanning: boolean, isComplete: boolean): boolean {
  const [isJustEnded, setJustEnded] = useState(false)
  const wasScanning = useRef(isScanning)
  useEffect(() => {
    // The ref still holds the value of the previous run, so it must be read before the next line
    // overwrites it. isComplete has to be true in the same run in which the scan stops; if it
    // comes later, the end goes unnoticed.
    const hasEnded = wasScanning.current && !isScanning && isComplete
    wasScanning.current = isScanning
    setJustEnded(hasEnded)
    if (!hasEnded) return
    // The last argument is handed to setJustEnded, which sets it to false.
    const timer = setTimeout(setJustEnded, DONE_FOR_MS, false)
    // If a new scan starts within this time, the old timer must not fire into it; the effect then
    // sets the state to false itself.
    return () => clearTimeout(timer)
  }, [isScanning, isComplete])
  return isJustEnded
}
