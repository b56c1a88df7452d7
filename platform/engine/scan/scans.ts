import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { isDamaged } from '../../damaged.ts'
import { exists, isFolder } from '../../files.ts'
import { ProjectStatus, SCAN_PROBLEMS } from '../contract.ts'
import { answersOf, askDrive } from '../drives/mounts.ts'
import { resumePlans, resumePlansOf } from '../files/resume.ts'
import { findImage, type ImageRow } from '../records/images.ts'
import { isBeingFilled } from '../records/ingests.ts'
import type { Project } from '../records/projects.ts'
import { isDiskFull } from '../requests/refusal.ts'
import { inTurn, inTurns } from '../turns.ts'
import { untilNextLook } from '../waits.ts'
import { analyse } from './analyse.ts'
import { changeFolder } from './changeFolder.ts'
import { developProject } from './develop.ts'
import { discoverMore } from './discover.ts'
import { group } from './group.ts'
import { isChanged } from './growth.ts'
import { folderContentsOf, markAsAway } from './knownShoot.ts'
import { readFiles } from './readFiles.ts'
import { scanMore, scanProject } from './scan.ts'
import { findScenesAnew } from './scenes.ts'
import { Interruption, isComplete, type Scan, type Tools } from './stage.ts'

const { Archived, Failed } = ProjectStatus

/** The time from the start of the engine until the window shows its first photographs. Scans wait for that. */
const FIRST_PHOTOGRAPHS_MS = untilNextLook(2500)

/** If nothing has changed in a folder for this time, all its photographs have arrived. */
const QUIET_MS = 60_000

const ANSWER_MS = 2000

/** How often folders of shoots that are not in use are checked. Each check wakes a disk or uses the network. */
const LEFT_ALONE_MS = untilNextLook(60_000)
const IN_USE_MS = 600_000
/** The pause between checks for more photographs while a shoot is being copied. */
const AHEAD_MS = untilNextLook(1000)

/** The pause before a folder with photographs of another shoot is checked again. */
const STRANGE_MS = untilNextLook(30_000)

/** Runs the scans, one at a time for each project, and watches the folders of all projects. */
export class Scans {
  #engine: Tools
  #running = new Map<string, { stop: AbortController; ended: Promise<void> }>()
  /** Projects whose scans failed. They are tried again when the folder comes back, or when the photographer asks. */
  #resting = new Set<string>()
  /** Projects that wait for space on the disk, with the occasion on which pages were last told. */
  #told = new Map<string, string>()

  /**
   * Projects whose photographs may still be being copied, with the time when new ones were last found. A negative one
   * means a single check, and more if it finds something.
   */
  #growing: Map<string, number>

  constructor(engine: Tools) {
    this.#engine = engine
    const growing = engine.database.all<{ id: string }>('select id from projects where growing')
    this.#growing = new Map(growing.map(({ id }) => [id, Number.POSITIVE_INFINITY]))
  }

  /** Scans the folder from the beginning. Everything that is known about unchanged files stays. */
  start(project: Project, formerStatus = project.attributes.status, areListed = () => {}): void {
    this.#engine.database.run('update projects set growing = 1 where id = ?', project.id)
    this.#run(project, async scan => {
      await scanProject(scan, formerStatus, areListed).finally(areListed)
      this.#growing.set(project.id, performance.now())
    })
  }
  /** Analyses a new shoot while it is still being copied from a card. Ends with `stop`, or when another scan starts. */
  readAhead(project: Project): void {
    this.#run(project, async own => {
      const scan = { ...own, trustsTimes: true }
      for (;;) {
        await inTurns(this.#engine.projects.around(project.id), () => discoverMore(scan))
        await readFiles(scan)
        await analyse(scan)
        await sleep(AHEAD_MS, undefined, { signal: scan.signal })
      }
    })
  }
  /** Adds new photographs of a project's folder. Resolves when they are on the list. */
  async addPhotographs(project: Project): Promise<void> {
    if (!isComplete(project))
      return await new Promise<void>(areListed => this.start(project, project.attributes.status, areListed))
    await new Promise<void>(areListed =>
      this.#run(project, async scan => {
        await scanMore(scan, areListed).finally(areListed)
        this.#growing.set(project.id, performance.now())
      }),
    )
  }
  /** Gives a project another folder, because its photographs are there now. */
  async moveTo(project: Project, folder: string): Promise<void> {
    await this.stop(project.id)
    await inTurn(project.id, async () => {
      await resumePlansOf(this.#engine, project.id, folder)
      await changeFolder(this.#engine, project, folder)
    })
  }
  /** Finds scenes, duplicates and people again, without reading any files. */
  regroup(project: Project): void {
    if (isComplete(project)) this.#run(project, scan => group(scan, true))
    else findScenesAnew(project.id)
  }

  /** Checks the folder of a complete project for changes, for example when the photographer opens it. */
  lookAgain({ id }: Project): void {
    if (!(this.#growing.get(id)! >= 0)) this.#growing.set(id, Number.NEGATIVE_INFINITY)
  }
  /** Does the same each time its tab is opened, but does not compare photographs whose disk does not tell changes. */
  lookForNew({ id }: Project): void {
    if (!this.#growing.has(id)) this.#growing.set(id, -1)
  }

  /**
   * Checks the folder again if another program has changed this photograph or its stars, so that the new state is
   * shown.
   */
  async compare(project: Project, image: ImageRow): Promise<void> {
    if (await isChanged(project.attributes.path, image, true)) this.lookAgain(project)
  }

  get isBusy(): boolean {
    return this.#running.size > 0
  }

  async stop(project: string): Promise<void> {
    const running = this.#running.get(project)
    running?.stop.abort()
    await running?.ended
  }

  /**
   * Checks the folders of all projects from now on. It continues scans that were interrupted by the end of the engine,
   * a missing folder or a full disk, and adds photographs that are still being copied.
   */
  watch(): void {
    const look = () => {
      const now = performance.now()
      const isForAll = now - this.#lookedAtAll >= LEFT_ALONE_MS
      if (isForAll) this.#lookedAtAll = now
      for (const project of this.#engine.projects.list()) {
        if (this.#lookingAt.has(project.id) || !(isForAll || this.#isInUse(project))) continue
        this.#lookingAt.add(project.id)
        void this.#lookAt(project)
          .catch(console.error)
          .finally(() => this.#lookingAt.delete(project.id))
      }
      setTimeout(look, untilNextLook(4000))
    }
    look()
  }
  /**
   * Projects whose folders are being checked. Each is checked separately, so a drive that hangs blocks only its own
   * shoots.
   */
  #lookingAt = new Set<string>()
  #lookedAtAll = Number.NEGATIVE_INFINITY

  /** Makes the next check include all projects: a drive was connected or removed, or a shoot was archived. */
  lookAtAll(): void {
    this.#lookedAtAll = Number.NEGATIVE_INFINITY
  }

  #isInUse(project: Project): boolean {
    const { status, available, last_accessed } = project.attributes
    if (status & Archived) return false
    if (Date.now() - Date.parse(last_accessed) < IN_USE_MS) return true
    return available && (!isComplete(project) || this.#growing.has(project.id))
  }

  async #lookAt(project: Project): Promise<void> {
    if (project.attributes.status & Failed) return // any event about the project would remove the reason from the page
    if (isBeingFilled(this.#engine.database, project)) return
    const available = (await this.#isThere(project)) && (project.attributes.available || (await this.#isBack(project)))
    if (available !== project.attributes.available) {
      this.#resting.delete(project.id)
      // If the engine ended just before a scan began, the known photographs can still be viewed until the folder is
      // back.
      const status = project.attributes.status || (available ? 0 : this.#statusOfKnown(project))
      this.#engine.projects.change(project, { available, status })
      this.#engine.projects.announce(project)
    }
    const early = FIRST_PHOTOGRAPHS_MS - performance.now()
    if (early > 0) await sleep(early)
    if (this.#running.has(project.id)) return
    // The pictures of a year take 40 GB. They are made again if the photographer restores the shoot.
    if (project.attributes.status & Archived) return await this.#engine.previews.forgetPictures(project.id)
    if (!available || this.#resting.has(project.id)) return
    const hasRoom = this.#engine.previews.hasRoom()
    if (isComplete(project)) {
      const [onScreen = ''] = this.#engine.workshop.looksAt
      const image = findImage(this.#engine.database, onScreen)
      if (image?.project === project.id) void this.compare(project, image).catch(console.error)
      if (hasRoom) await this.#lookForMore(project)
      void this.#develop(project)
      return
    }
    if (hasRoom) this.start(project)
    else this.#tellFull(project)
  }

  #statusOfKnown({ id }: Project): number {
    const known = this.#engine.database.get('select 1 from images where project = ? limit 1', id)
    return known ? ProjectStatus.Discovered : ProjectStatus.None
  }

  /**
   * Whether the folder of a project is there. A drive that answers nothing counts as away. It is not asked again until
   * it answers, because each question blocks a thread, which the pictures of other projects need.
   */
  async #isThere(project: Project): Promise<boolean> {
    const { id, attributes } = project
    const { path } = attributes
    const isEmptied = !attributes.asset_count && isComplete(project) // all photographs were moved away or deleted
    const isHere = isEmptied ? exists : isFolder
    const asked = this.#asked.get(path) ?? askDrive(path, () => isHere(path)).finally(() => this.#asked.delete(path))
    this.#asked.set(path, asked)
    let answers: number
    let isThere: boolean | undefined
    do {
      answers = answersOf(path)
      isThere = await Promise.race([asked, this.#isLate()])
    } while (isThere === undefined && answersOf(path) !== answers)
    if (!isThere) this.#strange.delete(id)
    return !!isThere
  }
  #asked = new Map<string, Promise<boolean>>()
  /**
   * Resolves when a drive should have answered. It also waits for our own disk, which is slow, too, if the computer is
   * busy.
   */
  async #isLate(): Promise<undefined> {
    await sleep(ANSWER_MS, undefined, { ref: false })
    await isFolder(dirname(this.#engine.database.file))
  }

  /**
   * Whether a folder that is there again has the same photographs. It may be another card, as all cards have the same
   * path.
   */
  async #isBack(project: Project): Promise<boolean> {
    if (performance.now() - (this.#strange.get(project.id) ?? Number.NEGATIVE_INFINITY) < STRANGE_MS) return false
    await resumePlans(this.#engine)
    const isBack = (await folderContentsOf(this.#engine, project)) === 'its own'
    if (isBack) this.#strange.delete(project.id)
    else this.#strange.set(project.id, performance.now())
    return isBack
  }
  /** Projects whose folders have photographs of other shoots, with the time of the last check. */
  #strange = new Map<string, number>()

  async #lookForMore(project: Project): Promise<void> {
    const { database, workshop } = this.#engine
    const foundAt = this.#growing.get(project.id)
    if (foundAt === undefined) return
    const isThorough = !Number.isFinite(foundAt) // this is the first check since the project was opened
    // Photographs may be moved during this check, which `lookAgain` tells: they need another one.
    if (foundAt < 0) this.#growing.delete(project.id)
    const where = { database: database.file, project: project.id, folder: project.attributes.path, isThorough }
    const hasGrown = await workshop.beside('hasGrown', where)
    const isTooEarly = hasGrown && (await workshop.beside('areBeingReplaced', where))
    if (this.#running.has(project.id) || !isComplete(project)) return // another scan was started meanwhile
    // Otherwise, a shoot that was to be checked only once would not be checked again.
    if (isTooEarly) this.#growing.set(project.id, this.#growing.get(project.id) ?? foundAt)
    else if (hasGrown)
      this.#run(project, async scan => {
        if ((await folderContentsOf(this.#engine, project)) !== 'its own') return markAsAway(this.#engine, project)
        await scanMore({ ...scan, trustsTimes: !isThorough })
        this.#growing.set(project.id, performance.now())
      })
    else if (foundAt === Number.POSITIVE_INFINITY) this.#growing.set(project.id, performance.now())
    else if (foundAt >= 0 && performance.now() - foundAt > QUIET_MS) {
      this.#growing.delete(project.id)
      database.run('update projects set growing = 0 where id = ?', project.id)
    }
  }

  /** Develops RAW files while no scan is running. */
  async #develop(project: Project): Promise<void> {
    const mayGoOn = () => {
      const { available, generate_previews, status } = project.attributes
      return !this.#running.size && available && generate_previews && !(status & Archived)
    }
    if (this.#isDeveloping || !mayGoOn()) return
    this.#isDeveloping = true
    await developProject(this.#engine, project, mayGoOn).catch(error => console.error('Developing stopped:', error))
    this.#isDeveloping = false
  }
  #isDeveloping = false

  /** Tells pages that the disk is full: once when they connect, then every five minutes. */
  #tellFull(project: Project): void {
    const occasion = `${this.#engine.events.openings} ${Math.floor(Date.now() / 300_000)}`
    if (this.#told.get(project.id) === occasion) return
    this.#told.set(project.id, occasion)
    this.#engine.projects.announce(project, SCAN_PROBLEMS.diskFull)
  }

  #run(project: Project, work: (scan: Scan) => Promise<void>): void {
    this.#told.delete(project.id)
    const before = this.stop(project.id)
    const stop = new AbortController()
    this.#resting.add(project.id)
    const ended = before
      .then(() => work({ engine: this.#engine, project, signal: stop.signal }))
      .then(() => {
        if (isComplete(project)) this.#resting.delete(project.id)
      })
      .catch(error => {
        if (isDamaged(error)) this.#engine.database.giveUp(error)
        if (stop.signal.aborted) return
        const passes = error instanceof Interruption || isDiskFull(error)
        if (passes) this.#resting.delete(project.id)
        console.error(`The scan of ${project.attributes.path} stopped:`, passes ? error.message : error)
        const isFull = isDiskFull(error) || error.message === SCAN_PROBLEMS.diskFull
        if (isFull) this.#tellFull(project)
        else this.#engine.projects.announce(project, error.message)
      })
      .finally(() => {
        if (this.#running.get(project.id)?.stop === stop) this.#running.delete(project.id)
      })
    this.#running.set(project.id, { stop, ended })
  }
}
