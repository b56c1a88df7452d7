import { ProjectStatus, SCAN_PROBLEMS } from '../contract.ts'
import { tellAdded } from '../files/tellAdded.ts'
import { inTurns } from '../turns.ts'
import { untilNextLook } from '../waits.ts'
import { analyse } from './analyse.ts'
import { countImages, discover, discoverMore } from './discover.ts'
import { group } from './group.ts'
import { folderContentsOf } from './knownShoot.ts'
import { readFiles } from './readFiles.ts'
import { expectFolder, Interruption, reach, type Scan, stages } from './stage.ts'
import { takeOverFromFormerShoot } from './takeOver.ts'

/**
 * Scans a folder until its project is complete. Each stage skips what is already known. That is how a scan continues
 * after the engine was killed, the disk was full or the drive was away, and why scanning an unchanged folder takes only
 * a moment.
 */
export async function scanProject(scan: Scan, formerStatus: number, areListed = () => {}): Promise<void> {
  const { analytics, events, projects } = scan.engine
  const { id } = scan.project
  const started = Date.now()
  const created = await inTurns(scan.engine.projects.around(scan.project.id), () => discover(scan, formerStatus))
  if (!created) return
  areListed()
  await readFiles(scan)
  await expectFolder(scan.project) // its drive may have been away for a moment: then most files are still to be read
  if (!(formerStatus & ProjectStatus.MetadataRead)) await takeOverFromFormerShoot(scan)
  else if (created.length) await takeOverFromFormerShoot(scan, created)
  projects.change(scan.project, countImages(scan)) // there are more if two cameras used the same names
  reach(scan, ProjectStatus.MetadataRead, 'metadata_read')
  const meta = { processing_time_ms: Date.now() - started }
  events.send('project_metadata_read', { data: { type: 'project', id }, meta })
  await analyseAll(scan, { renews: true })
  reach(scan, ProjectStatus.Assessments, 'assessments')
  await group(scan)
  const { asset_count } = scan.project.attributes
  analytics.send('scan_done', { project_id: id, image_count: asset_count, ms: Date.now() - started })
}

/**
 * Adds photographs that arrived, or were completely copied, after the project was complete. It stays complete
 * meanwhile.
 */
export async function scanMore(scan: Scan, areListed = () => {}): Promise<void> {
  const { engine, project } = scan
  const { database, projects } = engine
  await listAgain(scan)
  areListed()
  await analyseAll(scan)
  // Scenes do not change if another program has only written stars.
  if (!database.get('select 1 from projects where id = ? and grouped = 1', project.id)) await group(scan, true)
  const counts = countImages(scan)
  const processed = stages.map(stage => [`${stage}_processed`, counts.asset_count])
  projects.change(project, { ...counts, ...Object.fromEntries(processed) })
  projects.announce(project)
}

/** Lists the folder again, and tells pages which photographs are new or were moved. Returns whether there are any. */
async function listAgain(scan: Scan): Promise<boolean> {
  const { engine, project } = scan
  const { events, projects } = engine
  const started = Date.now()
  const { added, created, areOthersChanged } = await inTurns(projects.around(project.id), () => discoverMore(scan))
  await readFiles(scan)
  if (created.length) await takeOverFromFormerShoot(scan, created)
  const counts = countImages(scan)
  projects.change(project, { ...counts, metadata_read_processed: counts.asset_count })
  projects.announce(project)
  // This must wait until their capture times are known. Until then, the page would order all images by other times.
  tellAdded(engine, project, added)
  if (areOthersChanged)
    events.send('project_metadata_read', {
      data: { type: 'project', id: project.id },
      meta: { processing_time_ms: Date.now() - started },
    })
  return added.length > 0 || areOthersChanged
}

const SOON_MS = untilNextLook(2000)

/**
 * Analyses all photographs, which takes minutes. If another program moves some meanwhile, this soon lists the folder
 * again and continues with their new paths. It looks less and less often for photographs that it cannot find.
 */
async function analyseAll(scan: Scan, { renews = false } = {}): Promise<void> {
  const { engine, project } = scan
  for (let wait = SOON_MS; !(await analyse(scan, { renews, patience: wait })); ) {
    const started = performance.now()
    if ((await folderContentsOf(engine, project)) !== 'its own') throw new Interruption(SCAN_PROBLEMS.folderAway)
    const hasFound = await listAgain(scan)
    wait = (hasFound ? SOON_MS : 2 * wait) + 10 * (performance.now() - started) // mostly analyses, even on slow drives
  }
}
