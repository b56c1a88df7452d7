import { basename, dirname, join, sep } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { EngineEvents } from '../contract.ts'
import { atRest } from '../files/atRest.ts'
import { findImage, fullPath } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import type { Tools } from '../scan/stage.ts'
import type { BackedUp } from './copier/backups.ts'
import type { Copier } from './copier/tasks.ts'
import { isOnItsDrive } from './driveOf.ts'
import { allIngests, type Ingest, plannedFiles, ShotState } from './records.ts'

type Status = EngineEvents['ingest_backup_status_changed']['data']['attributes']['status']
interface Row {
  ingest: string
  position: number
  path: string
  place: string
  files: string
}

const IN_HAND = 2
const ROWS = 100
const LOOKS_EVERY_MS = 500
const TRIES = 10
/** A drive that has not come back for a month will not. */
const AWAITED_MS = 30 * 24 * 3600_000

/**
 * Copies of what has arrived, in other folders. Each has a process of its own, so that a slow, full or missing drive holds
 * up nothing else. What an end of the engine interrupts goes on with the next start, since nobody can ask for it.
 */
export class Backups {
  #tools: Tools
  #copierFor: (folder: string) => Copier
  #running = new Set<string>()
  /** Those of them that were asked to go on meanwhile. */
  #askedAgain = new Set<string>()

  constructor(tools: Tools, copierFor: (folder: string) => Copier) {
    this.#tools = tools
    this.#copierFor = copierFor
  }

  /** Those that an earlier run of the engine left unfinished, once somebody hears how they end. */
  async resume(): Promise<void> {
    const { database, events } = this.#tools
    await events.firstListener
    for (const { id, run, options } of allIngests(database))
      if (options.backups.some((_, at) => database.get(`${PENDING} limit 1`, id, triedBits(at)))) this.begin(run)
    await this.lookForDrives()
  }

  /** Drives have come or gone: what a backup misses because its drive was away follows. */
  async lookForDrives(): Promise<void> {
    for (const run of new Set(allIngests(this.#tools.database).map(({ run }) => run))) {
      if (this.#running.has(run)) this.#askedAgain.add(run)
      else if (await this.#noteDrives(run)) this.begin(run)
      else this.#forget(run)
    }
  }

  /**
   * Keeps which of its folders miss photographs because a drive is away, theirs or that of the shoot, for later runs of
   * the engine too. Gives whether one is back.
   */
  async #noteDrives(run: string): Promise<boolean> {
    const { database, drives } = this.#tools
    let isBack = false
    for (const { id, destination, options } of this.#ofRun(run)) {
      const away: string[] = []
      for (const [at, folder] of options.backups.entries()) {
        if (!database.get('select 1 from ingest_shots where ingest = ? and backed & ?', id, lostBit(at))) continue
        const copier = this.#copierFor(folder)
        const areThere = [folder, destination].map(
          async place =>
            (await isOnItsDrive(place, options, drives, copier)) && // on a busy machine it takes a while to hear of one that went
            (await copier.run('exists', place)),
        )
        if ((await Promise.all(areThere)).includes(false)) away.push(folder)
        else if (options.awayBackups?.includes(folder)) isBack = true
      }
      const kept = JSON.stringify({ ...options, awayBackups: away })
      if (away.join() !== (options.awayBackups ?? []).join())
        database.change(() => database.run('update ingests set options = ? where id = ?', kept, id))
    }
    return isBack
  }

  /** Follows the copies of a run until all are there. What could not be copied before is tried once more. */
  begin(run: string): void {
    const { database } = this.#tools
    const [first, ...others] = this.#ofRun(run)
    if (!first?.options.backups.length) return
    if (this.#running.has(run)) return void this.#askedAgain.add(run)
    this.#running.add(run)
    for (const { id } of [first, ...others])
      database.note(() => database.run(`update ingest_shots set backed = backed & ~${LOST} where ingest = ?`, id))
    const telling = setInterval(() => this.#tell(run, first, 'Copying'), LOOKS_EVERY_MS)
    void Promise.all(first.options.backups.map((folder, at) => this.#backUp(run, folder, at)))
      .catch(error => console.error('A backup was broken off:', error))
      .then(async () => {
        const isBack = await this.#noteDrives(run)
        clearInterval(telling)
        this.#running.delete(run)
        if (isBack || (this.#askedAgain.delete(run) && this.#count(run).lost)) return this.begin(run)
        this.#tell(run, first, this.#ending(run))
        this.#forget(run)
      })
      .catch(error => console.error('A backup cannot be followed:', error))
  }
  #forget(run: string): void {
    if (this.isNeeded(run)) return
    this.#tools.database.run("delete from ingests where run = ? and status = 'Forgotten'", run)
  }
  /** Its ingest says what is still to be copied. */
  isNeeded(run: string): boolean {
    const isAwaited = ({ options: { awayBackups, startedAt } }: Ingest) =>
      !!awayBackups?.length && Date.now() - startedAt < AWAITED_MS
    return this.#running.has(run) || this.#ofRun(run).some(isAwaited)
  }

  async #backUp(run: string, folder: string, at: number): Promise<void> {
    const { database, projects } = this.#tools
    const copier = this.#copierFor(folder)
    const stop = (error: unknown) => ({ state: 'stopped' as const, detail: String(error) })
    let isAway = await this.#isAway(folder, this.#ofRun(run)[0]!, copier)
    for (;;) {
      const ingests = this.#ofRun(run)
      const rows = ingests.flatMap(({ id }) => database.all<Row>(`${PENDING} limit ${ROWS}`, id, triedBits(at)))
      if (!rows.length && !ingests.some(({ status }) => status === 'Copying')) return
      if (!rows.length) await sleep(LOOKS_EVERY_MS)
      const left = rows.values()
      const copyNext = async () => {
        for (const row of left) {
          const project = projects.list().find(({ id }) => id === ingests[0]!.project)
          if (!project) return
          const copy = () => this.#copy(copier, folder, project, row)
          const copied = isAway ? undefined : await persistently(copy).catch(stop)
          if (copied?.state === 'stopped') isAway = true
          if (copied && copied.state !== 'copied') console.error('A backup is missing:', folder, copied.detail)
          const bit = copied?.state === 'copied' ? doneBit(at) : lostBit(at)
          const sql = 'update ingest_shots set backed = backed | ? where ingest = ? and position = ?'
          database.note(() => database.run(sql, bit, row.ingest, row.position))
        }
      }
      await Promise.all(Array.from({ length: IN_HAND }, copyNext))
    }
  }

  async #isAway(folder: string, { options }: Ingest, copier: Copier): Promise<boolean> {
    try {
      if (!(await isOnItsDrive(folder, options, this.#tools.drives, copier))) return true
      await persistently(() => copier.run('beginBackup', folder))
      return false
    } catch (error) {
      console.error('A backup cannot begin:', folder, error)
      return true
    }
  }

  /** The photographer may rename photographs meanwhile, or work on them. */
  async #copy(copier: Copier, folder: string, project: Project, row: Row): Promise<BackedUp> {
    const path = join(dirname(row.place), basename(row.path))
    const files = plannedFiles(row)
    let from = await this.#find(project, row)
    for (let asItIs = false; ; ) {
      const copied = await copier.run('backUpShot', { from, folder, path, files, asItIs })
      if (copied.state === 'copied' || copied.state === 'stopped') return copied
      const now = await this.#find(project, row)
      if (now === from && (asItIs || copied.state === 'failed')) return copied
      asItIs = now === from
      from = now
    }
  }

  /** Where it lies by now. */
  async #find({ attributes: { path: folder } }: Project, { ingest, position, place }: Row): Promise<string> {
    const { database } = this.#tools
    const sql = 'select image from ingest_shots where ingest = ? and position = ?'
    const { image } = database.get<{ image: string | null }>(sql, ingest, position) ?? {}
    if (image) await atRest(image)
    return fullPath(folder, (image && findImage(database, image)?.path) || place)
  }

  #ending(run: string): Status {
    const { backed, lost } = this.#count(run)
    const ingests = this.#ofRun(run)
    if (!ingests.length) return 'Interrupted' // the photographer has cancelled it
    if (!ingests.every(({ status }) => status === 'Complete' || status === 'Forgotten')) return 'Interrupted'
    return lost ? (backed ? 'CompletedWithErrors' : 'Failed') : 'Complete'
  }

  #tell(run: string, { project, options: { backups } }: Ingest, status: Status): void {
    const { total, backed, lost, lostIn } = this.#count(run)
    this.#tools.events.send('ingest_backup_status_changed', {
      data: {
        type: 'ingest_backup',
        id: project,
        attributes: {
          status,
          assets_backed_up: backed,
          // Of one without photographs the page would not hear, and show a cancelled one for ever.
          total_backups: (total || Number(status === 'Interrupted')) * backups.length,
          num_destinations: backups.length,
          failed_files: lost,
          failed_destinations: backups.filter((_, at) => lostIn[at]),
        },
      },
    })
  }

  #count(run: string) {
    const { Waiting, Copied } = ShotState
    const ingests = this.#ofRun(run)
    const rows = ingests.flatMap(({ id }) =>
      this.#tools.database.all<{ backed: number; count: number }>(
        `select backed, count(*) as count from ingest_shots where ingest = ? and state in (${Waiting}, ${Copied}) group by 1`,
        id,
      ),
    )
    const sum = (bit: number) => rows.reduce((all, { backed, count }) => all + (backed & bit ? count : 0), 0)
    const folders = ingests[0]?.options.backups ?? []
    const lostIn = folders.map((_, at) => sum(lostBit(at)))
    return {
      total: rows.reduce((all, { count }) => all + count, 0),
      backed: folders.reduce((all, _, at) => all + sum(doneBit(at)), 0),
      lost: lostIn.reduce((all, lost) => all + lost, 0),
      lostIn,
    }
  }

  #ofRun(run: string): Ingest[] {
    return allIngests(this.#tools.database).filter(ingest => ingest.run === run)
  }
}

/** A process may be ended by a system that is short of memory, also several times: the next one goes on. */
async function persistently<Result>(work: () => Promise<Result>): Promise<Result> {
  for (let left = TRIES; ; left--) {
    try {
      return await work()
    } catch (error) {
      if (!left) throw error
      await sleep(LOOKS_EVERY_MS)
    }
  }
}

// Of each folder: whether the photograph has arrived, and whether it never will.
const doneBit = (folder: number) => 1 << (2 * folder)
const lostBit = (folder: number) => 2 << (2 * folder)
const LOST = 0xaaaaaaaa // in any folder
const triedBits = (folder: number) => doneBit(folder) | lostBit(folder)

const PENDING = `select ingest, position, path, place, files from ingest_shots
  where ingest = ? and state = ${ShotState.Copied} and backed & ? = 0`

/** Folders that lie in one another would hold photographs twice, or back up the backup. */
export function withoutOverlaps(wanted: string[], others: string[]): { backups: string[]; skipped: string[] } {
  const overlap = (a: string, b: string) => a === b || a.startsWith(b + sep) || b.startsWith(a + sep)
  const backups: string[] = []
  for (const folder of wanted) if (![...others, ...backups].some(other => overlap(folder, other))) backups.push(folder)
  return { backups, skipped: wanted.filter(folder => !backups.includes(folder)) }
}
