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
  findIngest,
  type Ingest,
  type IngestOptions,
  noteLastPaths,
  plannedFiles,
  ShotState,
} from '../records/ingests.ts'
import type { Project } from '../records/projects.ts'
import type { Tools } from '../scan/stage.ts'
import { inTurn } from '../turns.ts'
import { untilNextLook } from '../waits.ts'
import type { BackupOrder, BackupOutcome } from './copier/backups.ts'
import type { MovedPhotograph } from './copier/moved.ts'
import type { Copier } from './copier/tasks.ts'
import type { Need } from './room.ts'
import { type ArrivedPhotograph, findArrived, shootOf } from './whereabouts.ts'

type Status = EngineEvents['ingest_backup_status_changed']['data']['attributes']['status']
type BackupFolder = Pick<BackupOrder, 'folder' | 'drive'>
interface Row extends ArrivedPhotograph {
  path: string
  files: string
}

const IN_HAND = 2
const ROWS = 100
const LOOKS_EVERY_MS = untilNextLook(500)
const TRIES = 10
/** A drive that has been away for a month will not come back. */
const AWAITED_MS = 30 * 24 * 3600_000

/**
 * Copies arrived photographs into backup folders. A separate process works on each folder, so that a slow, full or
 * missing drive delays nothing else. Interrupted backups continue when the engine starts again, because nobody can ask
 * for them. A backup also gets the rest when a drive that was away is back, the shoot's or its own. Another drive that
 * takes turns with it gets everything.
 */
export class Backups {
  #tools: Tools
  #copierFor: (folder: string) => Copier
  /** The runs that are being backed up, with their shoots. */
  #running = new Map<string, string>()
  /** The runs that were asked to continue while they were running. */
  #askedAgain = new Set<string>()
  #isFirstListener = true

  constructor(tools: Tools, copierFor: (folder: string) => Copier) {
    this.#tools = tools
    this.#copierFor = copierFor
    tools.events.opened = () => this.#reportToNewPage().catch(error => console.error('Backups cannot go on:', error))
  }

  /** Reports what backups miss to each page that starts listening, until somebody has read it. */
  async #reportToNewPage(): Promise<void> {
    if (this.#isFirstListener) {
      this.#isFirstListener = false
      for (const run of this.#runs()) if (this.#isPending(run)) this.begin(run)
      await this.lookForDrives()
    }
    this.remind()
  }
  /** Reports what nobody has read yet. "Backup complete" may have had to wait for a card that was then cancelled. */
  remind(shoot?: string): void {
    for (const run of this.#runs(shoot)) {
      const status = this.#statusOf(run)
      if (status === 'Interrupted' || this.#running.has(run) || !this.#isUnread(run)) continue
      this.#sendStatus(this.#ofRun(run)[0]!, status, status !== 'Complete')
    }
  }

  /** Notes that somebody has read what the backups of a shoot miss. */
  markRead(project: string): void {
    const known = allIngests(this.#tools.database).filter(ingest => ingest.project === project)
    for (const run of new Set(known.map(({ run }) => run)).difference(this.#running)) {
      this.#change(run, { isBackupRead: true })
      this.#deleteIfDone(run)
    }
  }

  /** Continues the backups of a shoot that leaves the list: what has arrived is still backed up. */
  continueWithoutShoot({ id, attributes }: Project): void {
    const { database } = this.#tools
    database.change(() => {
      noteLastPaths(database, id)
      this.#noteDeleted(id)
      for (const { id: ingest } of allIngests(database).filter(({ project }) => project === id)) {
        database.run(`delete from ingest_shots where ingest = ? and state = ${ShotState.Waiting}`, ingest)
        changeOptions(database, ingest, { shoot: attributes.path })
        database.run("update ingests set status = 'Forgotten' where id = ?", ingest)
      }
    })
    for (const run of this.#runs()) this.#deleteIfDone(run)
  }

  /** Notes which photographs the photographer has deleted here: backups do not miss them. */
  #noteDeleted(project: string, condition = 'true'): void {
    this.#tools.database.run(
      `update ingest_shots set state = ${ShotState.Deleted} where ingest in (select id from ingests where project = ?)
        and ${condition} and ${imageOfArrived('gone')} = ${DELETED}`,
      project,
    )
  }

  /** Continues backups whose drive is back, after drives have come or gone. */
  async lookForDrives(): Promise<void> {
    for (const run of this.#runs()) {
      const { isBackupRead, awayBackups } = this.#ofRun(run)[0]?.options ?? {}
      const isLeft = isBackupRead && awayBackups?.length === 0 // only the next card tries again what a disk refused
      if (this.#running.has(run)) this.#askedAgain.add(run)
      else if (this.#isUnexplained(run) || (!isLeft && (await this.#noteMissingDrives(run)))) this.begin(run)
      else this.#deleteIfDone(run)
    }
  }

  /**
   * Saves which backups miss photographs because a drive is away, their own or that of the shoot. Returns whether one
   * of these drives is back. `before` are the backups whose drive was away.
   */
  async #noteMissingDrives(run: string, before = this.#ofRun(run)[0]?.options.awayBackups ?? []): Promise<boolean> {
    const [first] = this.#ofRun(run)
    if (!first) return false
    const { backups, awayBackups, places } = first.options
    const { lostIn } = this.#count(run)
    const away: string[] = []
    for (const [at, folder] of backups.entries()) {
      if (!lostIn[at]) continue
      // The list of drives may be out of date on a busy machine, so the disk is asked.
      const exists = (place = '') => this.#copierFor(folder).run('exists', place)
      const { path = '' } = (await this.#findFolder(first, at)) ?? {}
      const canBeMade = async () => !!places[folder]?.below && (await exists(dirname(path)))
      const isThere = (await exists(path)) || (path && (await canBeMade()))
      if (!isThere || !(await exists(await shootOf(this.#tools, first)))) away.push(folder)
    }
    if (away.join() !== awayBackups?.join()) this.#change(run, { awayBackups: away })
    return backups.some((folder, at) => lostIn[at] && before.includes(folder) && !away.includes(folder))
  }

  /**
   * Copies the photographs of a run as they arrive, until all are backed up. Retries what failed before. If somebody has
   * read that, `isBackupRead` keeps it from being reported again.
   */
  begin(run: string, isBackupRead = false): void {
    const { database } = this.#tools
    const [first, ...others] = this.#ofRun(run)
    if (!first?.options.backups.length) return
    if (this.#running.has(run)) return void this.#askedAgain.add(run)
    this.#running.set(run, first.project)
    const { awayBackups } = first.options
    this.#change(run, { isBackupRead, awayBackups: null })
    for (const { id } of [first, ...others])
      database.note(() => database.run(`update ingest_shots set backed = backed & ~${LOST} where ingest = ?`, id))
    const telling = setInterval(() => this.#sendStatus(first, 'Copying'), LOOKS_EVERY_MS)
    void Promise.all(first.options.backups.map((_, at) => this.#backUp(run, at)))
      .catch(error => console.error('A backup was broken off:', error))
      .then(async () => {
        const isBack = await this.#noteMissingDrives(run, awayBackups ?? [])
        clearInterval(telling)
        this.#running.delete(run)
        if (isBack || (this.#askedAgain.delete(run) && this.#isUnfinished(run))) return this.begin(run)
        // "Backup complete" has to be true for all cards of the shoot. So the others try again, and the last one tells.
        const status = this.#statusOf(run)
        const isMissing = (other: string) => this.#running.has(other) || this.#count(other).missing > 0
        const isWhole = status !== 'Interrupted' && !this.#count(run).missing
        const others = isWhole ? [...this.#runs(first.project)].filter(isMissing) : []
        for (const other of others) this.begin(other, this.#ofRun(other)[0]?.options.isBackupRead)
        if (!others.length) this.#sendStatus(this.#ofRun(run)[0] ?? first, status)
        if (status === 'Interrupted') this.remind(first.project) // the page no longer shows what others miss
        this.#deleteIfDone(run)
      })
      .catch(error => console.error('A backup cannot be followed:', error))
  }
  /** Whether photographs are missing, or may still arrive. */
  #isUnfinished(run: string): boolean {
    return (
      !!this.#count(run).lost || this.#isPending(run) || this.#ofRun(run).some(({ status }) => status === 'Copying')
    )
  }
  #deleteIfDone(run: string): void {
    if (this.isNeeded(run)) return
    this.#tools.database.run("delete from ingests where run = ? and status = 'Forgotten'", run)
  }
  /** Whether the run's ingests must stay: they list what is still to be copied, or what is missing. */
  isNeeded(run: string): boolean {
    const isRecent = ({ options }: Ingest) => Date.now() - options.startedAt < AWAITED_MS
    const isAwaited = this.#count(run).missing > 0 && this.#ofRun(run).some(isRecent)
    return this.#running.has(run) || this.#isPending(run) || this.#isUnread(run) || isAwaited
  }
  #isPending(run: string): boolean {
    return this.#ofRun(run).some(({ id, options }) =>
      options.backups.some((_, at) => this.#tools.database.get(`${PENDING} limit 1`, id, triedBits(at))),
    )
  }
  /** Whether nobody has read yet what the backup misses or, while the shoot is on the list, that it misses nothing. */
  #isUnread(run: string): boolean {
    const { isBackupRead, shoot } = this.#ofRun(run)[0]?.options ?? {}
    return this.#count(run).lost > 0 || (isBackupRead === false && !shoot)
  }
  /** Whether backups miss photographs, and the engine ended before it noted whether their drives were away. */
  #isUnexplained(run: string): boolean {
    return this.#count(run).lost > 0 && !this.#ofRun(run)[0]!.options.awayBackups
  }

  /** Returns the space that running backups still need. */
  needs(): Need[] {
    const { Waiting, Copied } = ShotState
    const left = (at: number) => `state in (${Waiting}, ${Copied}) and backed & ${triedBits(at)} = 0`
    const { database } = this.#tools
    const running = allIngests(database).filter(({ run }) => this.#running.has(run))
    return running.flatMap(({ id, options: { backups } }) =>
      backups.map((folder, at) => ({ folder, role: 'under way', bytes: bytesOf(database, id, left(at)) })),
    )
  }

  // ---------------------------------------------------------------------------------------- copying

  /**
   * If another drive has taken the place of the first one meanwhile, that drive gets everything too. Otherwise none
   * would have all photographs.
   */
  async #backUp(run: string, at: number): Promise<void> {
    do await this.#copyAll(run, at)
    while ((await this.#findFolderNow(run, at))?.isOther)
  }

  /** Prepares the backup folder. Returns undefined while its drive is away. */
  async #beginAt(run: string, at: number): Promise<BackupFolder | undefined> {
    for (;;) {
      const folder = await this.#followFolder(run, at)
      if (!folder) return undefined
      const copier = this.#copierFor(folder)
      const drive = await retryWhenEnded(() => copier.run('beginBackup', folder)).catch(error =>
        console.error('A backup cannot begin:', folder, error),
      )
      if (drive === undefined) return undefined
      const found = await this.#findFolderNow(run, at) // drives may have changed before the folder was prepared
      if (found?.path === folder && !found.isOther) return { folder, drive }
    }
  }

  async #copyAll(run: string, at: number): Promise<void> {
    const { database } = this.#tools
    const to = await this.#beginAt(run, at)
    const copier = this.#copierFor(to?.folder ?? '')
    const stop = (error: unknown) => ({ state: 'stopped' as const, detail: String(error) })
    let isAway = !to
    let moved = new Map<string, MovedPhotograph>()
    for (let left = Number.POSITIVE_INFINITY; ; ) {
      const ingests = this.#ofRun(run)
      const rows = ingests.flatMap(({ id }) => database.all<Row>(`${PENDING} limit ${ROWS}`, id, triedBits(at)))
      if (!rows.length && !ingests.some(({ status }) => status === 'Copying')) {
        if (!isAway) moved = await this.#findMoved(copier, ingests, at)
        if (isAway || !moved.size || moved.size >= left) return // found, but still not copied
        left = moved.size
        const isPending = `state = ${ShotState.Copied}, backed = backed & ~${lostBit(at)}`
        for (const row of moved.values()) this.#updateRow(row, isPending)
        continue
      }
      if (!rows.length) await sleep(LOOKS_EVERY_MS)
      const waiting = rows.values()
      const copyNext = async () => {
        for (const row of waiting) {
          const ingest = findIngest(database, row.ingest) ?? ingests[0]! // the shoot may have left the list meanwhile
          const copy = () => this.#copy(copier, to!, ingest, row, moved.get(keyOf(row)))
          const copied = isAway ? undefined : await retryWhenEnded(copy).catch(stop)
          if (copied?.state === 'stopped') isAway = true
          if (copied && copied.state !== 'copied') console.error('A backup is missing:', to?.folder, copied.detail)
          this.#updateRow(row, `backed = backed | ${copied?.state === 'copied' ? doneBit(at) : lostBit(at)}`)
        }
      }
      await Promise.all(Array.from({ length: IN_HAND }, copyNext))
    }
  }
  #updateRow({ ingest, position }: Pick<Row, 'ingest' | 'position'>, change: string): void {
    const { database } = this.#tools
    const sql = `update ingest_shots set ${change} where ingest = ? and position = ?`
    database.note(() => database.run(sql, ingest, position))
  }

  /** Copies one photograph. Meanwhile the photographer may rename, move, edit or delete it. */
  async #copy(
    copier: Copier,
    to: BackupFolder,
    ingest: Ingest,
    row: Row,
    moved: MovedPhotograph | undefined,
  ): Promise<BackupOutcome> {
    const path = join(dirname(row.place), basename(row.path))
    const files = plannedFiles(row)
    const place = moved ?? (await findArrived(this.#tools, ingest, row))
    if (!place) return { state: 'stopped', problem: 'folderAway', detail: 'The drive of the shoot is away' }
    const copied = await copier.run('backUpShot', { ...place, ...to, path, files })
    const isPart = copied.state === 'copied' && moved?.isWhole === false
    return isPart ? { state: 'failed', detail: `A file of ${path} has gone` } : copied
  }

  /** Searches the shoot's folder for missing photographs, but not while they are being renamed here. */
  async #findMoved(copier: Copier, ingests: Ingest[], at: number): Promise<Map<string, MovedPhotograph>> {
    const [first] = ingests
    const folder = first && (await shootOf(this.#tools, first))
    if (!folder) return new Map()
    const where = { database: this.#tools.database.file, project: first.project, folder }
    const ids = ingests.map(({ id }) => id)
    // Deleted photographs may have come back from the trash, and copies of them may still exist.
    const { Copied, Deleted } = ShotState
    const isMissing = `state = ${Copied} and backed & ${lostBit(at)} or state = ${Deleted} and not backed & ${doneBit(at)}`
    const moved = await inTurn(first.project, () => {
      this.#noteDeleted(first.project, `backed & ${lostBit(at)}`)
      return copier.run('findMoved', where, ids, isMissing)
    })
    return new Map(moved.map(row => [keyOf(row), row]))
  }

  /** Returns the current path of a backup folder. Another drive with the same name counts if it has this folder. */
  async #findFolder({ options: { backups, places } }: Ingest, at: number) {
    const folder = backups[at]!
    const found = await findPlace(folder, places[folder], this.#tools.drives)
    return found?.isOther && !(await this.#copierFor(folder).run('holdsAnything', folder)) ? undefined : found
  }

  /** Asks for the drives first, because the news about a change takes a while. */
  async #findFolderNow(run: string, at: number) {
    await this.#tools.drives.list()
    const [first] = this.#ofRun(run)
    return first && (await this.#findFolder(first, at))
  }

  /**
   * Saves the current path of a backup folder and returns it. On another drive than before, nothing is backed up yet.
   */
  async #followFolder(run: string, at: number): Promise<string | undefined> {
    const { database, drives } = this.#tools
    const [first] = this.#ofRun(run)
    const found = first && (await this.#findFolder(first, at))
    if (!found) return undefined
    const { path, isOther } = found
    if (!isOther && path === first.options.backups[at]) return path
    const places = { [path]: await placeOf(path, drives) }
    const [now] = this.#ofRun(run) // other backups may have come back too
    if (now) this.#change(run, { backups: now.options.backups.with(at, path), places })
    if (isOther)
      for (const { id } of this.#ofRun(run))
        database.run(`update ingest_shots set backed = backed & ~${triedBits(at)} where ingest = ?`, id)
    return path
  }

  // ---------------------------------------------------------------------------------------- records

  #statusOf(run: string): Status {
    const ingests = this.#ofRun(run)
    if (!ingests.length) return 'Interrupted' // the photographer has cancelled it
    if (!ingests.every(({ status }) => status === 'Complete' || status === 'Forgotten')) return 'Interrupted'
    const { project } = ingests[0]!
    const { backed, lost } = this.#countShoot(project)
    if (lost) return backed ? 'CompletedWithErrors' : 'Failed'
    // If another card was pulled out too early, its photographs may be nowhere else.
    const isPulled = (other: Ingest) => other.project === project && other.status === 'Interrupted'
    if (allIngests(this.#tools.database).some(isPulled)) return 'Interrupted'
    return [...this.#running.values()].includes(project) ? 'Copying' : 'Complete'
  }

  #sendStatus({ run, project, options: { backups } }: Ingest, status: Status, isReminder = false): void {
    const { total, backed } = this.#count(run)
    const { lost, incomplete } = this.#countShoot(project)
    this.#tools.events.send('ingest_backup_status_changed', {
      data: {
        type: 'ingest_backup',
        id: project,
        attributes: {
          status,
          assets_backed_up: backed,
          // With a total of 0 the page would get no report, and would show a cancelled backup for ever.
          total_backups: (total || Number(status === 'Interrupted')) * backups.length,
          num_destinations: backups.length,
          failed_files: lost,
          failed_destinations: incomplete,
          ...(isReminder && { is_reminder: true }),
        },
      },
    })
    if (status === 'Complete') this.markRead(project)
  }

  /** Counts for all cards of a shoot, because the page has one message for it. */
  #countShoot(project: string) {
    const counts = Array.from(this.#runs(project), run => this.#count(run))
    const sum = (what: 'backed' | 'lost') => counts.reduce((all, count) => all + count[what], 0)
    return {
      backed: sum('backed'),
      lost: sum('lost'),
      incomplete: [...new Set(counts.flatMap(({ incomplete }) => incomplete))],
    }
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
    const { backups: folders = [], isBackupRead } = ingests[0]?.options ?? {}
    const lostIn = folders.map((_, at) => sum(lostBit(at)))
    const missing = lostIn.reduce((all, lost) => all + lost, 0)
    return {
      total: rows.reduce((all, { count }) => all + count, 0),
      backed: folders.reduce((all, _, at) => all + sum(doneBit(at)), 0),
      lostIn,
      missing,
      /** What is missing and nobody has read yet. */
      lost: isBackupRead ? 0 : missing,
      incomplete: isBackupRead ? [] : folders.filter((_, at) => lostIn[at]),
    }
  }

  /** Returns the runs of all shoots, or of one. */
  #runs(shoot?: string): Set<string> {
    const ingests = allIngests(this.#tools.database).filter(({ project }) => !shoot || project === shoot)
    return new Set(ingests.map(({ run }) => run))
  }
  #ofRun(run: string): Ingest[] {
    return allIngests(this.#tools.database).filter(ingest => ingest.run === run)
  }
  #change(run: string, change: Partial<IngestOptions>): void {
    for (const { id } of this.#ofRun(run)) changeOptions(this.#tools.database, id, change)
  }
}

/** Retries work whose process has ended. A system that is short of memory may end it several times. */
async function retryWhenEnded<Result>(work: () => Promise<Result>): Promise<Result> {
  for (let left = TRIES; ; left--) {
    try {
      return await work()
    } catch (error) {
      if (!left) throw error
      await sleep(LOOKS_EVERY_MS)
    }
  }
}

// Two bits for each folder: whether the photograph is backed up there, and whether it could not be.
const doneBit = (folder: number) => 1 << (2 * folder)
const lostBit = (folder: number) => 2 << (2 * folder)
const LOST = 0xaaaaaaaa // in any folder
const triedBits = (folder: number) => doneBit(folder) | lostBit(folder)

const keyOf = ({ ingest, position }: Pick<Row, 'ingest' | 'position'>) => `${ingest} ${position}`

const PENDING = `select ingest, position, path, place, lies, files from ingest_shots
  where ingest = ? and state = ${ShotState.Copied} and backed & ? = 0`

/** Leaves out folders that lie in one another. They would hold photographs twice, or back up the backup. */
export function withoutOverlaps(wanted: string[], others: string[]): { backups: string[]; skipped: string[] } {
  const overlap = (a: string, b: string) => a === b || a.startsWith(b + sep) || b.startsWith(a + sep)
  const backups: string[] = []
  for (const folder of wanted) if (![...others, ...backups].some(other => overlap(folder, other))) backups.push(folder)
  return { backups, skipped: wanted.filter(folder => !backups.includes(folder)) }
}
