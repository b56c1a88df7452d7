/*
 * Waits until the start has settled, then asks the engine for the drive that holds the active
 * project and sends its attributes to analytics.
 */
import { projectDriveInfoEvent } from '../../analytics/events/drives.ts'
import { request } from '../../clients/engine/request.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectActiveProjectAvailable, selectActiveProjectPath } from '../../projects/select.ts'
import { settled } from '../start/settled.ts'

const selectReachablePath = (state: RootState) =>
  selectActiveProjectAvailable(state) ? selectActiveProjectPath(state) : undefined

/** Reports the type of drive with the open project, for usage statistics. */
export function driveReportWorkflow(store: AppStore): void {
  observe(store, selectReachablePath, async path => {
    if (!path) return
    await settled()
    // Another project may have been opened during the wait. Its path triggers a run of its own, so
    // this one ends.
    if (path !== selectReachablePath(store.getState())) return
    const { data } = await request('listDrives', { query: { _path: path } })
    // Accepts a single drive, a list or no data, and takes the first.
    const [drive] = [data?.data ?? []].flat()
    if (drive) trackAnalyticsEvent(projectDriveInfoEvent, drive.attributes)
  })
}
