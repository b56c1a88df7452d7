/*
 * Draws a tab from two selections by the tab's entityId: the progress of the copy and its status.
 * The progress gives the name and the bar at the bottom edge, and the status chooses between a
 * spinner and a dot for an interrupted copy.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { selectIngestionProgressOfProject, selectIngestStatusOfProject } from '../../../projects/select.ts'
import { ProgressBar } from '../../../ui/progress/ProgressBar.tsx'
import { ProgressLoader } from '../../../ui/progress/ProgressLoader.tsx'
import { CloseTabItems } from './menus.tsx'
import { TabFrame, type TabViewProps } from './TabFrame.tsx'

/** The tab of a shoot whose photographs are still being copied from a card. */
export function IngestionTab(props: TabViewProps) {
  const { tab } = props
  // May be undefined; the tab is then drawn without a name and with the bar at 0.
  const ingestion = useSelector((state: RootState) => selectIngestionProgressOfProject(state, tab.entityId))
  const status = useSelector((state: RootState) => selectIngestStatusOfProject(state, tab.entityId))
  return (
    <TabFrame {...props} testId={`project-tab-active-project-${ingestion?.id}`} menu={<CloseTabItems tab={tab} />}>
      <span data-private="" className="truncate">
        {ingestion?.projectName}
      </span>
      {status === 'Interrupted' ? <span className="size-[7px] shrink-0 rounded-full bg-voltorb" /> : <ProgressLoader />}
      <ProgressBar
        value={ingestion?.percentComplete ?? 0}
        className="absolute inset-x-0 bottom-0 h-[2px] rounded-none"
      />
    </TabFrame>
  )
}
