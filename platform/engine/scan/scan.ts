import { ProjectStatus } from '../contract.ts'
import { inTurn } from '../turns.ts'
import { analyse } from './analyse.ts'
import { discover } from './discover.ts'
import { group } from './group.ts'
import { readFiles } from './readFiles.ts'
import { reach, type Scan } from './stage.ts'

/** From a folder to a complete project. Each stage passes over what it already knows. */
export async function scanProject(scan: Scan, formerStatus: number): Promise<void> {
  const { events } = scan.engine
  const data = { type: 'project', id: scan.project.id }
  const started = Date.now()
  if (!(await inTurn(scan.project.id, () => discover(scan, formerStatus)))) return
  await readFiles(scan)
  reach(scan, ProjectStatus.MetadataRead, 'metadata_read')
  events.send('project_metadata_read', { data, meta: { processing_time_ms: Date.now() - started } })
  await analyse(scan)
  reach(scan, ProjectStatus.Assessments, 'assessments')
  await group(scan)
}
