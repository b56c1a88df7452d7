import { basename, dirname, join, sep } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { EngineEvents } from '../contract.ts'
import { findPlace, placeOf } from '../drives/places.ts'
import { imageOfArrived } from '../records/arrivedImages.ts'
import { DELETED } from '../records/images.ts'
import {
  allIngests,
  bytesOf,
  changeOptions,
  type Ingest,
  type IngestOptions,
  plannedFiles,
  rememberPlaces,
  ShotState,
} from '../records/ingests.ts'
import type { Project } from '../records/projects.ts'
import type { Tools } from '../scan/stage.ts'
import { inTurn } from '../turns.ts'
import type { BackedUp, BackingUp } from './copier/backups.ts'
import type { Moved } from './copier/moved.ts'
import type { Copier } from './copier/tasks.ts'
import type { Need } from './room.ts'
import { type Arrived, findArrived, isDeleted, shootOf } from './whereabouts.ts'

type Status = EngineEvents['ingest_backup_status_changed']['data']['attributes']['status']
type BackupFolder = Pick<BackingUp, 'folder' | 'drive'>
interface Row extends Arrived {
  path: string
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
  #isFirstListener = true

  constructor(tools: Tools, copierFor: (folder: string) => Copier) {
    this.#tools = tools
    this.#copierFor = copierFor
    tools.events.opened = () => this.#greet().catch(error => console.error('Backups cannot go on:', error))
  }

  /** Whoever begins to listen hears what backups miss, until somebody has read it. */
  async #greet(): Promise<void> {
    if (this.#isFirstListener) {
      this.#isFirstListener = false
      for (const run of this.#runs()) if (this.#isPending(run)) this.begin(run)
      await this.lookForDrives()
    }
    for (const run of this.#runs())
      if (!this.#running.has(run) && this.#isUnread(run)) this.#tell(this.#ofRun(run)[0]!, this.#ending(run), true)
  }

  /** Somebody has read what the backups of a shoot miss. */
  markRead(project: string): void {
    const known = allIngests(this.#tools.database).filter(ingest => ingest.project === project)
    for (const run of new Set(known.map(({ run }) => run)).difference(this.#running)) {
      this.#change(run, { isBackupRead: true })
      this.#forget(run)
    }
  }

  /** A shoot leaves the list: what has arrived is backed up all the same. */
  goOnWithout({ id, attributes }: Project): void {
    const { database } = this.#tools
    const { Waiting, Deleted } = ShotState
    database.change(() => {
      rememberPlaces(database, id)
      const isDeleted = `${imageOfArrived('gone')} = ${DELETED}`
      database.run(
        `update ingest_shots set state = ${Deleted}
          where ingest in (select id from ingests where project = ?) and ${isDeleted}`,
        id,
      )
      for (const { id: ingest } of allIngests(database).filter(({ project }) => project === id)) {
        database.run(`delete from ingest_shots where ingest = ? and state = ${Waiting}`, ingest)
        changeOptions(database, ingest, { shoot: attributes.path })
        database.run("update ingests set status = 'Forgotten' where id = ?", ingest)
      }
    })
    for (const run of this.#runs()) this.#forget(run)
  }

  /** Drives have come or gone: what a backup misses because its drive was away follows. */
  async lookForDrives(): Promise<void> {
    for (const run of this.#runs()) {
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
    const [first] = this.#ofRun(run)
    if (!first) return false
    const { backups, awayBackups = [], places } = first.options
    const { lostIn } = this.#count(run)
    const away: string[] = []
    for (const [at, folder] of backups.entries()) {
      if (!lostIn[at]) continue
      const exists = (place = '') => this.#copierFor(folder).run('exists', place) // on a busy machine it takes a while to hear of one that went
      const { path = '' } = (await this.#find(first, at)) ?? {}
      const canBeMade = async () => !!places?.[folder]?.below && (await exists(dirname(path)))
      const isThere = (await exists(path)) || (path && (await canBeMade()))
      if (!isThere || !(await exists(await shootOf(this.#tools, first)))) away.push(folder)
    }
    if (away.join() !== awayBackups.join()) this.#change(run, { awayBackups: away })
    return backups.some((folder, at) => lostIn[at] && awayBackups.includes(folder) && !away.includes(folder))
  }

  /** Follows the copies of a run until all are there. What could not be copied before is tried once more. */
  begin(run: string): void {
    const { database } = this.#tools
    const [first, ...others] = this.#ofRun(run)
    if (!first?.options.backups.length) return
    if (this.#running.has(run)) return void this.#askedAgain.add(run)
    this.#running.add(run)
    this.#change(run, { isBackupRead: false })
    for (const { id } of [first, ...others])
      database.note(() => database.run(`update ingest_shots set backed = backed & ~${LOST} where ingest = ?`, id))
    const telling = setInterval(() => this.#tell(first, 'Copying'), LOOKS_EVERY_MS)
    void Promise.all(first.options.backups.map((_, at) => this.#backUp(run, at)))
      .catch(error => console.error('A backup was broken off:', error))
      .then(async () => {
        const isBack = await this.#noteDrives(run)
        clearInterval(telling)
        this.#running.delete(run)
        if (isBack || (this.#askedAgain.delete(run) && this.#count(run).lost)) return this.begin(run)
        this.#tell(this.#ofRun(run)[0] ?? first, this.#ending(run))
        this.#forget(run)
      })
      .catch(error => console.error('A backup cannot be followed:', error))
  }
  #forget(run: string): void {
    if (this.isNeeded(run)) return
    this.#tools.database.run("delete from ingests where run = ? and status = 'Forgotten'", run)
  }
  /** Its ingest says what is still to be copied, or what is missing. */
  isNeeded(run: string): boolean {
    const isAwaited = ({ options: { awayBackups, startedAt } }: Ingest) =>
      !!awayBackups?.length && Date.now() - startedAt < AWAITED_MS
    return this.#running.has(run) || this.#isPending(run) || this.#isUnread(run) || this.#ofRun(run).some(isAwaited)
  }
  #isPending(run: string): boolean {
    return this.#ofRun(run).some(({ id, options }) =>
      options.backups.some((_, at) => this.#tools.database.get(`${PENDING} limit 1`, id, triedBits(at))),
    )
  }
  #isUnread(run: string): boolean {
    return this.#count(run).lost > 0 && !this.#ofRun(run)[0]!.options.isBackupRead
  }

  /** Room that those under way still take. */
  needs(): Need[] {
    const { Waiting, Copied } = ShotState
    const left = (at: number) => `state in (${Waiting}, ${Copied}) and backed & ${triedBits(at)} = 0`
    return Array.from(this.#running, run => this.#ofRun(run))
      .flat()
      .flatMap(({ id, options: { backups } }) =>
        backups.map((folder, at) => ({
          folder,
          role: 'under way' as const,
          bytes: bytesOf(this.#tools.database, id, left(at)),
        })),
      )
  }

  // ---------------------------------------------------------------------------------------- copying

  /** Where another drive has taken the place of the first meanwhile, that gets all: else none would have them. */
  async #backUp(run: string, at: number): Promise<void> {
    do await this.#copyAll(run, at)
    while ((await this.#findNow(run, at))?.isOther)
  }

  /** Nothing while its drive is away. */
  async #beginAt(run: string, at: number): Promise<BackupFolder | undefined> {
    for (;;) {
      const folder = await this.#settle(run, at)
      if (!folder) return undefined
      const drive = await beginOn(this.#copierFor(folder), folder)
      if (drive === undefined) return undefined
      const found = await this.#findNow(run, at) // drives may have changed places before that one was looked at
      if (found?.path === folder && !found.isOther) return { folder, drive }
    }
  }

  async #copyAll(run: string, at: number): Promise<void> {
    const { database } = this.#tools
    const to = await this.#beginAt(run, at)
    const copier = this.#copierFor(to?.folder ?? '')
    const stop = (error: unknown) => ({ state: 'stopped' as const, detail: String(error) })
    let isAway = !to
    let moved = new Map<string, Moved>()
    for (let left = Number.POSITIVE_INFINITY; ; ) {
      const ingests = this.#ofRun(run)
      const rows = ingests.flatMap(({ id }) => database.all<Row>(`${PENDING} limit ${ROWS}`, id, triedBits(at)))
      if (!rows.length && !ingests.some(({ status }) => status === 'Copying')) {
        if (!isAway) moved = await this.#findMoved(copier, ingests, at)
        if (isAway || !moved.size || moved.size >= left) return // what was found again in vain stays missing
        left = moved.size
        const isPending = `state = ${ShotState.Copied}, backed = backed & ~${lostBit(at)}`
        for (const row of moved.values()) this.#enter(row, isPending)
        continue
      }
      if (!rows.length) await sleep(LOOKS_EVERY_MS)
      const waiting = rows.values()
      const copyNext = async () => {
        for (const row of waiting) {
          const copy = () => this.#copy(copier, to!, ingests[0]!, row, moved.get(keyOf(row)))
          const copied = isAway ? undefined : await persistently(copy).catch(stop)
          if (copied === 'deleted') {
            this.#enter(row, `state = ${ShotState.Deleted}`)
            continue
          }
          if (copied?.state === 'stopped') isAway = true
          if (copied && copied.state !== 'copied') console.error('A backup is missing:', to?.folder, copied.detail)
          this.#enter(row, `backed = backed | ${copied?.state === 'copied' ? doneBit(at) : lostBit(at)}`)
        }
      }
      await Promise.all(Array.from({ length: IN_HAND }, copyNext))
    }
  }
  #enter({ ingest, position }: Pick<Row, 'ingest' | 'position'>, change: string): void {
    const { database } = this.#tools
    const sql = `update ingest_shots set ${change} where ingest = ? and position = ?`
    database.note(() => database.run(sql, ingest, position))
  }

  /** The photographer may rename photographs meanwhile, move them elsewhere, work on them, or delete them. */
  async #copy(
    copier: Copier,
    to: BackupFolder,
    ingest: Ingest,
    row: Row,
    moved: Moved | undefined,
  ): Promise<BackedUp | 'deleted'> {
    const path = join(dirname(row.place), basename(row.path))
    const files = plannedFiles(row)
    const places = moved ? [moved] : await findArrived(this.#tools, ingest, row)
    if (!places) return { state: 'stopped', problem: 'folderAway', detail: 'The drive of the shoot is away' }
    const copied = await copier.run('backUpShot', { ...to, places, path, files })
    if (copied.state === 'copied' && moved?.isWhole === false)
      return { state: 'failed', detail: `A file of ${path} has gone` }
    return copied.state === 'failed' && (await isDeleted(this.#tools, ingest, row)) ? 'deleted' : copied
  }

  /** Not while they get new names here. */
  async #findMoved(copier: Copier, ingests: Ingest[], at: number): Promise<Map<string, Moved>> {
    const [first] = ingests
    const folder = first && (await shootOf(this.#tools, first))
    if (!folder) return new Map()
    const where = { database: this.#tools.database.file, project: first.project, folder }
    const ids = ingests.map(({ id }) => id)
    // What was deleted here may have come back from the trash, and copies of it may have stayed.
    const { Copied, Deleted } = ShotState
    const isMissing = `state = ${Copied} and backed & ${lostBit(at)} or state = ${Deleted} and not backed & ${doneBit(at)}`
    const moved = await inTurn(first.project, () => copier.run('findMoved', where, ids, isMissing))
    return new Map(moved.map(row => [keyOf(row), row]))
  }

  /** Where a backup folder lies by now. Another drive of the same name is the right one where the folder holds anything. */
  async #find({ options: { backups, places } }: Ingest, at: number) {
    const folder = backups[at]!
    const found = await findPlace(folder, places?.[folder], this.#tools.drives)
    return found?.isOther && !(await this.#copierFor(folder).run('holdsAnything', folder)) ? undefined : found
  }

  /** It takes a while to hear of a change. */
  async #findNow(run: string, at: number) {
    await this.#tools.drives.list()
    const [first] = this.#ofRun(run)
    return first && (await this.#find(first, at))
  }

  /** Keeps where it lies by now. On another drive than before nothing is backed up yet. */
  async #settle(run: string, at: number): Promise<string | undefined> {
    const { database, drives } = this.#tools
    const [first] = this.#ofRun(run)
    const found = first && (await this.#find(first, at))
    if (!found) return undefined
    const { path, isOther } = found
    if (!isOther && path === first.options.backups[at]) return path
    const places = { [path]: await placeOf(path, drives) }
    const [now] = this.#ofRun(run) // those beside it may have come back, too
    if (now) this.#change(run, { backups: now.options.backups.with(at, path), places })
    if (isOther)
      for (const { id } of this.#ofRun(run))
        database.run(`update ingest_shots set backed = backed & ~${triedBits(at)} where ingest = ?`, id)
    return path
  }

  // ---------------------------------------------------------------------------------------- records

  #ending(run: string): Status {
    const { backed, lost } = this.#count(run)
    const ingests = this.#ofRun(run)
    if (!ingests.length) return 'Interrupted' // the photographer has cancelled it
    if (!ingests.every(({ status }) => status === 'Complete' || status === 'Forgotten')) return 'Interrupted'
    return lost ? (backed ? 'CompletedWithErrors' : 'Failed') : 'Complete'
  }

  #tell({ run, project, options: { backups } }: Ingest, status: Status, isReminder = false): void {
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
          ...(isReminder && { is_reminder: true }),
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

  #runs = () => new Set(allIngests(this.#tools.database).map(({ run }) => run))
  #ofRun(run: string): Ingest[] {
    return allIngests(this.#tools.database).filter(ingest => ingest.run === run)
  }
  #change(run: string, change: Partial<IngestOptions>): void {
    for (const { id } of this.#ofRun(run)) changeOptions(this.#tools.database, id, change)
  }
}

async function beginOn(copier: Copier, folder: string): Promise<number | undefined> {
  try {
    return await persistently(() => copier.run('beginBackup', folder))
  } catch (error) {
    console.error('A backup cannot begin:', folder, error)
    return undefined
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

const keyOf = ({ ingest, position }: Pick<Row, 'ingest' | 'position'>) => `${ingest} ${position}`

const PENDING = `select ingest, position, path, place, lies, files from ingest_shots
  where ingest = ? and state = ${ShotState.Copied} and backed & ? = 0`

/** Folders that lie in one another would hold photographs twice, or back up the backup. */
export function withoutOverlaps(wanted: string[], others: string[]): { backups: string[]; skipped: string[] } {
  const overlap = (a: string, b: string) => a === b || a.startsWith(b + sep) || b.startsWith(a + sep)
  const backups: string[] = []
  for (const folder of wanted) if (![...others, ...backups].some(other => overlap(folder, other))) backups.push(folder)
  return { backups, skipped: wanted.filter(folder => !backups.includes(folder)) }
}
