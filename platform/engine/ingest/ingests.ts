import { join, relative } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { type IngestProblem, type IngestResource, ProjectStatus } from '../contract.ts'
import { findPlace, placeOf } from '../drives/places.ts'
import {
  addIngest,
  addShots,
  allIngests,
  asResource,
  bytesOf,
  changeOptions,
  findIngest,
  type Ingest,
  isBeingFilled,
  plannedFiles,
  type ShotRow,
  ShotState,
} from '../records/ingests.ts'
import { newId, type Project } from '../records/projects.ts'
import { isDiskFull, Refusal } from '../requests/refusal.ts'
import { knownShoot } from '../scan/knownShoot.ts'
import type { Scans } from '../scan/scans.ts'
import type { Tools } from '../scan/stage.ts'
import { inTurn } from '../turns.ts'
import { Backups, withoutOverlaps } from './backups.ts'
import type { PlannedOrder } from './copier/order.ts'
import type { Copier } from './copier/tasks.ts'
import { copyCard, rowsOf } from './copying.ts'
import { expectRoom, type Need } from './room.ts'

interface Run {
  /** False when nothing more should be started. */
  goesOn: boolean
  /** Whether it continues in a moment, in the new folder of its shoot. */
  waits?: boolean
  ended: Promise<void>
}

const TOLD_EVERY_MS = 500
const LOOKS_FOR_ROOM_EVERY_MS = 1000
/** Photographs being copied are finished first, unless a drive hangs. */
const ENDS_WITHIN_MS = 5000

/**
 * Copies photographs from cards and folders into shoots. The whole plan is saved before the first byte, so that a kill
 * loses nothing. A new shoot is scanned meanwhile, and opens when everything has arrived. The ingest stays on the list
 * until the page has opened the shoot and deletes it, so the last steps are not lost if either of them ends.
 */
export class Ingests {
  #tools: Tools
  #scans: Scans
  #cards: Copier
  #copier: Copier
  #backups: Backups
  #runs = new Map<string, Run>()

  constructor(tools: Tools, scans: Scans, cards: Copier, copierFor: (folder: string) => Copier) {
    this.#tools = tools
    this.#scans = scans
    this.#cards = cards
    this.#copier = copierFor('')
    this.#backups = new Backups(tools, copierFor)
    this.#dropPlans()
    // The engine has ended during these ingests. Whoever started one decides whether it continues.
    tools.database.run("update ingests set status = 'Interrupted' where status = 'Copying'")
  }

  get isBusy(): boolean {
    return this.#runs.size > 0
  }

  drivesChanged(): void {
    this.#backups.lookForDrives().catch(error => console.error('Backups cannot go on:', error))
  }

  list(): IngestResource[] {
    const known = allIngests(this.#tools.database).filter(({ status }) => status !== 'Forgotten')
    return known.map(ingest => asResource(this.#tools.database, ingest))
  }

  /**
   * Starts the ingest that a page has asked for in the file. Ingests start one after another, because two could be for
   * the same shoot.
   */
  start(file: string): Promise<{ ingests: IngestResource[]; size: number }> {
    return inTurn('ingests', async () => {
      this.#dropPlans() // a plan that failed may still be there
      const order = await this.#cards.run('planIngest', file, this.#tools.database.file)
      if (typeof order === 'string') throw new Refusal(400, order)
      const project = await this.#projectOf(order)
      if (project && this.#isCopyingInto(project.id))
        throw new Refusal(409, 'An ingest is already running for this project')
      const folder = project?.attributes.path ?? order.newProject!.path
      const working = [folder, ...order.jobs.flatMap(({ source, destination }) => [source, destination])]
      const { backups, skipped } = withoutOverlaps(order.backups, working)
      const size = order.jobs.reduce((sum, { size }) => sum + size, 0)
      const needs: Need[] = [
        ...order.jobs.map(({ destination, missing }) => ({
          folder: destination,
          role: 'destination' as const,
          bytes: missing,
        })),
        ...backups.map(folder => ({ folder, role: 'backup' as const, bytes: size })),
        ...this.#needsOfRunning(),
        ...this.#backups.needs(),
      ]
      await expectRoom(needs, size, this.#tools.drives, folder => this.#cards.run('roomAt', folder))

      const ingests = await this.#keepPlan({ ...order, backups }, project)
      for (const ingest of ingests) this.#takeOverInterrupted(ingest)
      if (skipped.length)
        this.#tools.events.send('ingest_backups_skipped', {
          data: { type: 'ingest_backup', id: ingests[0]!.project, attributes: { skipped_destinations: skipped } },
        })
      this.#begin(ingests[0]!.run)
      return { ingests: ingests.map(ingest => asResource(this.#tools.database, ingest)), size }
    })
  }

  #needsOfRunning(): Need[] {
    const copying = allIngests(this.#tools.database).filter(({ status }) => status === 'Copying')
    const left = `state = ${ShotState.Waiting}`
    return copying.map(({ id, destination: folder }) => ({
      folder,
      role: 'under way',
      bytes: bytesOf(this.#tools.database, id, left),
    }))
  }

  /** Saves the plan. When this returns, all of it is on the disk. */
  async #keepPlan(order: PlannedOrder, known: Project | undefined): Promise<Ingest[]> {
    const { database } = this.#tools
    const { renameFiles, copyDuplicates, backups } = order
    const shoot = known?.attributes.path ?? order.newProject!.path
    const folders = [shoot, ...order.jobs.map(({ destination }) => destination), ...backups]
    const places = await Promise.all(folders.map(folder => placeOf(folder, this.#tools.drives)))
    const shared = {
      renameFiles,
      copyDuplicates,
      backups,
      places: Object.fromEntries(folders.map((folder, at) => [folder, places[at]!])),
      isForExistingProject: !!known && !isBeingFilled(database, known),
      startedAt: Date.now(),
    }
    const volumes = await Promise.all(order.jobs.map(({ source }) => this.#volumeOf(source)))
    const run = newId()
    try {
      database.change(() => {
        const { id: project } = known ?? this.#tools.projects.create(order.project, order.newProject!, {})
        for (const [at, { id, source, destination }] of order.jobs.entries()) {
          const options = { ...shared, ...volumes[at]! }
          addIngest(database, { id, run, project, source, destination, options, status: 'Planning', problem: null })
        }
      })
      const next = (job: string) => this.#cards.run('takePlanned', job)
      for (const { id } of order.jobs)
        for (let count = 0, shots = await next(id); shots; shots = await next(id))
          count += addShots(database, id, count, shots)
      const ingests = this.#ofRun(run)
      this.#setStatus(ingests, 'Copying')
      return ingests
    } catch (error) {
      this.#dropPlans()
      throw error
    }
  }

  /**
   * Takes over from interrupted ingests of the same card, so that nobody gets a photograph twice. What has arrived is
   * skipped, and the former ingests keep only what the new one does not include.
   */
  #takeOverInterrupted(ingest: Ingest): void {
    const { database } = this.#tools
    const { id, project, source, destination, options } = ingest
    const former = allIngests(database).filter(
      other =>
        other.status === 'Interrupted' &&
        other.project === project &&
        other.source === source &&
        other.options.volume === options.volume,
    )
    const { Waiting, Unreadable } = ShotState
    for (const other of former) {
      const isMissing = `state in (${Waiting}, ${Unreadable})`
      const hasBackups = other.options.backups.every(folder => options.backups.includes(folder))
      const again = (columns: string) => `(${columns}) in (select ${columns} from ingest_shots where ingest = ?)`
      const file = `path, files ->> '$[0].size', files ->> '$[0].written'`
      const isSameCard = database.get(`select 1 from ingest_shots where ingest = ? and ${again(file)}`, other.id, id)
      if (!isSameCard) continue // all cards of a camera look alike
      options.copyDuplicates = false
      this.#setStatus([ingest], 'Copying')
      const inVain = `delete from ingest_shots where ingest = ? and`
      database.change(() => {
        database.run(`${inVain} ${isMissing} and ${again('path')}`, other.id, id)
        // The new ingest finds the photographs that have arrived, so they are counted and backed up once.
        if (hasBackups && other.destination === destination)
          database.run(`${inVain} ${again('path, target')}`, other.id, id)
      })
      if (!database.get(`select 1 from ingest_shots where ingest = ? and ${isMissing}`, other.id))
        this.#setStatus([other], 'Complete')
    }
  }

  /** Continues an interrupted ingest, given its id or that of the project. Copies only what is missing. */
  resume(id: string): Promise<void> {
    return inTurn('ingests', () => this.#resume(id))
  }

  async #resume(id: string): Promise<void> {
    const ending = [...this.#runs.values()].filter(({ goesOn }) => !goesOn).map(({ ended }) => ended)
    await Promise.race([Promise.all(ending), sleep(ENDS_WITHIN_MS, undefined, { ref: false })])
    const interrupted = allIngests(this.#tools.database).filter(({ status }) => status === 'Interrupted')
    const runs = new Set(interrupted.filter(ingest => ingest.id === id || ingest.project === id).map(({ run }) => run))
    let obstacle: IngestProblem | undefined
    let hasBegun = this.#isCopyingInto(id) || findIngest(this.#tools.database, id)?.status === 'Copying' // asked twice
    for (const run of runs) {
      const ingests = interrupted.filter(ingest => ingest.run === run)
      const problem = await this.#findObstacle(ingests)
      if (problem) {
        obstacle = problem
        this.#setStatus(ingests, 'Interrupted', problem)
        continue // the card of another run may be there
      }
      hasBegun = true
      this.#setStatus(ingests, 'Copying')
      this.#begin(run)
    }
    if (hasBegun) return
    if (!obstacle) throw new Refusal(404, 'There is nothing to resume')
    throw new Refusal(409, 'The card or the folder is away', { meta: { problem: obstacle } })
  }

  /** Returns what keeps the ingests from continuing, if anything. */
  async #findObstacle(ingests: Ingest[]): Promise<IngestProblem | undefined> {
    const found = await Promise.all(ingests.map(ingest => this.#findCard(ingest)))
    if (!found.some(Boolean) && !ingests.some(({ problem }) => problem === 'unreadable')) return 'cardAway'
    await this.#followDrive(ingests[0]!)
    const areThere = this.#ofRun(ingests[0]!.run).map(ingest => this.#isInPlace(ingest))
    return (await Promise.all(areThere)).includes(false) ? 'folderAway' : undefined
  }

  /** Updates the folder of the shoot if its drive has another letter or name by now. */
  async #followDrive({ project: id, options: { places } }: Ingest): Promise<void> {
    const project = this.#tools.projects.get(id)
    const { path } = project.attributes
    const found = await findPlace(path, places[path], this.#tools.drives)
    if (!found || found.path === path) return
    await this.#scans.moveTo(project, found.path)
    this.#tools.projects.announce(project)
  }

  /**
   * Whether the destination is on the same drive as before. Not every drive has a fixed id, so one that holds the
   * arrived photographs counts too.
   */
  async #isInPlace({ id, destination, options: { places } }: Ingest): Promise<boolean> {
    const found = await findPlace(destination, places[destination], this.#tools.drives)
    if (!found?.isOther) return found?.path === destination
    const arrived = this.#tools.database.all<ShotRow>(
      `select target as path, files from ingest_shots where ingest = ? and state = ${ShotState.Copied} limit 3`,
      id,
    )
    const sample = arrived.map(({ path, files }) => ({ path, files: plannedFiles({ files }) }))
    return !sample.length || !!(await this.#cards.run('findCard', [destination], sample))
  }

  /** Removes an ingest. Photographs that have arrived stay. */
  async remove(id: string): Promise<void> {
    const ingest = findIngest(this.#tools.database, id)
    if (!ingest) return
    const run = this.#runs.get(ingest.run)
    if (run) run.goesOn = false
    await Promise.race([run?.ended, sleep(ENDS_WITHIN_MS, undefined, { ref: false })])
    if (ingest.status === 'Complete' && this.#backups.isNeeded(ingest.run))
      this.#tools.database.run("update ingests set status = 'Forgotten' where id = ?", id)
    else this.#tools.database.run('delete from ingests where id = ?', id)
    if (ingest.status === 'Interrupted') this.#backups.remind(ingest.project)
    const project = this.#tools.projects.list().find(({ id }) => id === ingest.project)
    if (project && ingest.status !== 'Complete') this.#scans.lookForNew(project)
  }

  /** Pauses copying into a shoot while `work` changes its folder, then continues in the new one. */
  async whilePaused(project: Project, work: () => Promise<void>): Promise<void> {
    const its = allIngests(this.#tools.database).filter(ingest => ingest.project === project.id)
    const runs = new Map(its.flatMap(({ run }) => (this.#runs.has(run) ? [[run, this.#runs.get(run)!]] : [])))
    for (const run of runs.values()) Object.assign(run, { goesOn: false, waits: true })
    const ended = Promise.all(Array.from(runs.values(), ({ ended }) => ended))
    await Promise.race([ended, sleep(ENDS_WITHIN_MS, undefined, { ref: false })])
    await work()
    for (const [id, run] of runs)
      if (this.#runs.has(id))
        run.waits = false // its drive hangs
      else if (this.#ofRun(id).some(({ status }) => status === 'Copying')) this.#copyInBackground(id)
  }

  /** Stops copying into a shoot that leaves the list. What has arrived is still backed up. */
  stopCopyingInto(project: Project): void {
    const own = allIngests(this.#tools.database).filter(ingest => ingest.project === project.id)
    for (const { run } of own) if (this.#runs.has(run)) this.#runs.get(run)!.goesOn = false
    this.#backups.continueWithoutShoot(project)
  }
  /** Notes that somebody has read what the backups of a shoot miss. */
  markBackupRead = (project: string) => this.#backups.markRead(project)

  // ---------------------------------------------------------------------------------------- copying

  #begin(run: string): void {
    this.#backups.begin(run)
    this.#copyInBackground(run)
  }
  #copyInBackground(run: string): void {
    const own: Run = { goesOn: true, ended: Promise.resolve() }
    this.#runs.set(run, own)
    own.ended = this.#copy(run, own)
      .catch(error => {
        console.error('An ingest was broken off:', error)
        own.goesOn = false
        return this.#breakOff(run, isDiskFull(error) ? 'diskFull' : null)
      })
      .finally(() => this.#runs.delete(run))
  }

  /**
   * Marks the run as interrupted. If the database is on the full disk, the page is told now, and the database is
   * updated once there is space.
   */
  async #breakOff(run: string, problem: IngestProblem | null): Promise<void> {
    for (;;) {
      const ingests = this.#ofRun(run)
      try {
        return this.#setStatus(ingests, 'Interrupted', problem)
      } catch {
        this.#sendStatus(ingests.map(ingest => ({ ...ingest, status: 'Interrupted', problem })))
        await sleep(LOOKS_FOR_ROOM_EVERY_MS)
      }
    }
  }

  async #copy(run: string, own: Run): Promise<void> {
    const { database } = this.#tools
    const ingests = this.#ofRun(run)
    const project = this.#tools.projects.get(ingests[0]!.project)
    // Whoever copies into a shoot uses it: it leaves the archive, and the page does not archive it soon. It is then read
    // anew, because one stage is missing: its pictures were deleted, and perhaps some of its photographs, too.
    const { Archived, Assessments } = ProjectStatus
    const { status: former } = project.attributes
    const status = former & Archived ? former & ~(Archived | Assessments) : former
    this.#tools.projects.change(project, { status, last_accessed: new Date().toISOString() })
    this.#tools.projects.announce(project)
    const folder = project.attributes.path
    const obstacle = await this.#copier.run(
      'begin',
      ingests.map(({ source }) => source),
      [...new Set(ingests.map(({ destination }) => destination))],
      folder,
    )
    if (obstacle) return this.#setStatus(ingests, 'Interrupted', obstacle)
    // If a drive went just before this, its photographs would end up in an empty folder where it was mounted.
    await this.#tools.drives.list()
    if ((await Promise.all(ingests.map(ingest => this.#isInPlace(ingest)))).includes(false))
      return this.#setStatus(ingests, 'Interrupted', 'folderAway')
    let timer: NodeJS.Timeout | undefined
    const tell = () => {
      timer ??= setTimeout(() => {
        timer = undefined
        this.#sendStatus(this.#ofRun(run))
      }, TOLD_EVERY_MS)
    }
    const isNew = isBeingFilled(database, project) // not a shoot that is only being read anew
    if (isNew) this.#scans.readAhead(project)
    const problems = await Promise.all(
      ingests.map(ingest =>
        copyCard(this.#tools, this.#copier, ingest, folder, {
          goesOn: () => own.goesOn && !!findIngest(database, ingest.id), // its shoot may have been deleted
          tell,
        }),
      ),
    ).finally(() => clearTimeout(timer))
    if (isNew) void this.#scans.stop(project.id)
    if (own.waits || !this.#tools.projects.list().includes(project) || !this.#ofRun(run).length) return
    const has = (state: number) =>
      ingests.some(({ id }) => database.get('select 1 from ingest_shots where ingest = ? and state = ?', id, state))
    if (!own.goesOn || has(ShotState.Waiting)) this.#setStatus(ingests, 'Interrupted', problems.find(Boolean))
    // If somebody has already retried, unreadable photographs no longer hold up the shoot, nor their card.
    else if (has(ShotState.Unreadable) && !ingests[0]!.options.isLastTry)
      this.#setStatus(ingests, 'Interrupted', 'unreadable')
    else await this.#finish(ingests, project)
  }

  async #finish(ingests: Ingest[], project: Project): Promise<void> {
    // The folder had no photographs before. Now it is treated like any new shoot.
    if (project.attributes.status & ProjectStatus.Failed) {
      this.#tools.projects.change(project, { status: ProjectStatus.None })
      this.#tools.projects.announce(project)
    }
    if (project.attributes.status !== ProjectStatus.None) await this.#scans.addPhotographs(project)
    this.#setStatus(ingests, 'Complete')
    if (project.attributes.status === ProjectStatus.None) this.#scans.start(project)
  }

  // ---------------------------------------------------------------------------------------- records

  #ofRun(run: string): Ingest[] {
    return allIngests(this.#tools.database).filter(ingest => ingest.run === run)
  }

  #setStatus(ingests: Ingest[], status: Ingest['status'], problem: IngestProblem | null = null): void {
    const { database } = this.#tools
    database.change(() => {
      for (const ingest of ingests) {
        // Somebody has read which photographs are missing, and asks for one more try.
        if (ingest.problem === 'unreadable' && status === 'Copying') ingest.options.isLastTry = true
        const { copyDuplicates, isLastTry } = ingest.options
        changeOptions(database, ingest.id, { copyDuplicates, isLastTry })
        const values = [status, problem, ingest.source, ingest.id]
        const columns = 'status = ?, problem = ?, source = ?'
        database.run(`update ingests set ${columns} where id = ? and status != 'Forgotten'`, ...values)
      }
    })
    for (const ingest of ingests) Object.assign(ingest, { status, problem })
    this.#sendStatus(ingests)
  }

  #sendStatus(ingests: Ingest[]): void {
    for (const ingest of ingests)
      this.#tools.events.send('ingest_status_changed', { data: asResource(this.#tools.database, ingest) })
  }

  #isCopyingInto(project: string): boolean {
    return allIngests(this.#tools.database).some(
      ingest => ingest.project === project && (ingest.status === 'Copying' || ingest.status === 'Planning'),
    )
  }

  async #projectOf({ project, newProject }: PlannedOrder): Promise<Project | undefined> {
    const { database, projects } = this.#tools
    if (!newProject) return projects.get(project)
    const isFilled = (project: Project) =>
      project.attributes.path === newProject.path && isBeingFilled(database, project)
    return projects.list().find(isFilled) ?? (await knownShoot(this.#tools, newProject.path))
  }

  /** Deletes plans that were not completely saved. Nothing has been copied for them yet. */
  #dropPlans(): void {
    const { database, projects } = this.#tools
    for (const { id, project, options } of allIngests(database).filter(({ status }) => status === 'Planning')) {
      database.run('delete from ingests where id = ?', id)
      const its = projects.list().find(({ id }) => id === project)
      const isWanted = options.isForExistingProject || allIngests(database).some(other => other.project === project)
      if (its && !isWanted) projects.remove(its)
    }
  }

  // ---------------------------------------------------------------------------------------- cards

  async #volumeOf(source: string): Promise<Pick<Ingest['options'], 'volume' | 'below'>> {
    const drive = await this.#tools.drives.holding(source)
    const { mount_point = source } = drive?.attributes ?? {}
    return { volume: drive?.id ?? '', below: relative(mount_point, source) }
  }

  /**
   * Finds the card, which may have another path now. Returns true if it is there or nothing is missing. Another card of
   * the same camera has the same name, so its photographs are compared.
   */
  async #findCard(ingest: Ingest): Promise<boolean> {
    const { volume, below } = ingest.options
    const drives = await this.#tools.drives.list()
    const own = drives.filter(({ id }) => id === volume)
    const places = [...own, ...drives].map(({ attributes }) => join(attributes.mount_point, below))
    const missing = rowsOf(this.#tools.database, ingest.id).map(shot => ({ ...shot, files: plannedFiles(shot) }))
    const sample = [...missing.filter(({ files }) => files.length).take(3)]
    if (!sample.length) return true
    const found = await this.#cards.run('findCard', [...new Set([ingest.source, ...places])], sample)
    if (!found) return false
    ingest.source = found
    return true
  }
}
