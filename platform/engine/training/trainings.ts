/*
 * Keeps training orders in the `training` column of the styles table and works through the open
 * ones, one style after another. `order` writes an order and `resume` starts the loop, which finds
 * the catalogs, lets the learner process choose photographs, measures their light and stores the
 * learned model. An absent drive leaves the order open for a later `resume`, while other errors
 * close it unless a catalog may still be being written. In the other direction, `noteGiven`
 * records the edits a style has made, and `correct` looks for changes to them and turns these into
 * a new order. `orderedAt` identifies an order, so that work begun for an older one is dropped.
 */
import { randomUUID } from 'node:crypto'
import { dirname, join } from 'node:path'
import { isFolder } from '../../files.ts'
import { TaskProcess } from '../../taskProcess.ts'
import type { Catalogs } from '../catalogs/catalogs.ts'
import { failAsCatalog, mayBeWritten, tryAgainWhileWritten } from '../catalogs/open.ts'
import type { EngineStyle, TrainingCatalog } from '../contract.ts'
import type { Drives } from '../drives/drives.ts'
import { findPlace, placeOf } from '../drives/places.ts'
import type { Events } from '../events.ts'
import type { Seen } from '../pictures/find/lightSeen.ts'
import { measureLight } from '../pictures/pictures.ts'
import type { Database } from '../records/database.ts'
import type { Workshop } from '../scan/workshop.ts'
import type { GivenEdit } from './corrections.ts'
import type { LearnerPlaces, LearnerTasks } from './learner.ts'
import type { Order } from './order.ts'

const LOOKED_AT_TOGETHER = 200
const TOLD_EVERY_MS = 1000
/** While Lightroom imports a shoot, its catalog looks damaged again and again. */
const WRITTEN_FOR_MS = 30 * 60_000
/** After this time, nobody corrects a photograph any more. */
const AWAITED_MS = 180 * 24 * 3_600_000

/** The drive with the photographs is away and may come back. */
class Away extends Error {}
/** The style was deleted, or has a new order. */
class Outdated extends Error {}

const catalogsOf = ({ lrcats }: Order) => lrcats.map(({ lrcat_path }) => lrcat_path)
/**
 * Checks each folder once, however many files it holds. The folder becomes the message of `Away`,
 * which `#learnAll` hands on as the style's `missing_folder`. An empty folder counts as absent,
 * because `isFolder` wants at least one entry.
 */
async function expectFolders(files: readonly string[]): Promise<void> {
  for (const folder of new Set(files.map(file => dirname(file)))) if (!(await isFolder(folder))) throw new Away(folder)
}

/**
 * Matches the folders in which drives are mounted, not the drives themselves: `/Volumes` and
 * `/run/media/user` match, `/Volumes/Card` does not.
 */
const DRIVES = /^\/(Volumes|mnt|media(\/[^/]+)?|run\/media\/[^/]+)$/
/** Whether the folder's drive is away. If the folder around it still exists, the photographer has deleted it. */
async function isDriveAway(folder: string): Promise<boolean> {
  if (await isFolder(folder)) return false
  // `/Volumes/Card` has the parent `/Volumes`, which remains when the card goes, so the pattern
  // has to decide. For `/Volumes/Card/Shoot` the parent `/Volumes/Card` decides: if it still has
  // content, only the shoot was deleted.
  return DRIVES.test(dirname(folder)) || !(await isFolder(dirname(folder)))
}

interface Tools {
  catalogs: Catalogs
  database: Database
  drives: Drives
  events: Events
  workshop: Workshop
}

/**
 * Lets styles learn how the photographer edits. Each order stays in the database until the style has learned it, even
 * if the engine ends or a drive goes.
 */
export class Trainings {
  #tools: Tools
  #lights: string
  #learner = new TaskProcess<LearnerTasks>(new URL('learner.ts', import.meta.url))
  #isLearning = false
  #correcting: Promise<void> = Promise.resolve()
  /** Milliseconds since 1970, keyed by style. */
  #unreadableSince = new Map<string, number>()

  constructor(tools: Tools, folder: string) {
    this.#tools = tools
    this.#lights = join(folder, 'lights.db')
  }

  /**
   * Orders a style to learn. Until it has, it still works as before. Its look stays the same, and earlier corrections
   * still count.
   */
  order(id: string, order: Omit<Order, 'orderedAt'>): void {
    const { database } = this.#tools
    // Takes `isDone` out, so that the order is open again, and keeps the rest, such as `belief`
    // and `corrections`, unless the new order brings its own.
    const { isDone: _, lrcats: __, kind = this.#kindOf(id), orderedAt: before = 0, ...known } = this.#orderOf(id) ?? {}
    // The time must differ from that of the previous order, even within one millisecond or after
    // the clock was set back. With 5000 stored and a clock at 5000 or 4000, the new order gets
    // 5001.
    const whole = { ...known, kind, ...order, orderedAt: Math.max(Date.now(), before + 1) }
    database.change(() => {
      this.#change(id, { status: order.corrections ? 'Training' : 'Preprocessing', missing_folder: undefined })
      database.run('update styles set training = ? where id = ?', JSON.stringify(whole), id)
    })
    void this.resume()
  }

  /** Continues training that was interrupted when the engine ended, or when a drive went. */
  async resume(): Promise<void> {
    if (this.#isLearning) return
    this.#isLearning = true
    await this.#learnAll().finally(() => {
      this.#isLearning = false
    })
  }

  async #learnAll(): Promise<void> {
    const tried = new Set<string>()
    // Asks the database anew before each style, so that orders placed during the loop are seen. A
    // style without any order also has no `isDone`, hence the second condition.
    const next = () =>
      this.#tools.database
        .all<{ id: string }>("select id from styles where training ->> '$.isDone' is null and training is not null")
        .find(({ id }) => !tried.has(id))
    for (let style = next(); style; style = next()) {
      const order = this.#orderOf(style.id)!
      try {
        await this.#learn(style.id, order)
        this.#unreadableSince.delete(style.id)
        tried.add(style.id)
      } catch (error) {
        // Not added to `tried`, so the loop takes the style again with its new order. A deleted
        // style no longer has a row and is not found again.
        if (error instanceof Outdated) continue
        // An order that waits stays open in the database. Without this line, `next` would return
        // the same style forever.
        tried.add(style.id)
        if (error instanceof Away) this.#waitForDrive(style.id, error.message)
        else if (mayBeWritten(error) && this.#isPatientWith(style.id))
          console.warn('Learning waits for a catalog:', error)
        else this.#fail(style.id, error)
      }
    }
  }

  /**
   * Measures from the first unreadable attempt, not the latest: after a first failure at 10:00,
   * one at 10:29 still waits and one at 10:30 is final. Success or `#fail` clears the time. It is
   * held in memory, so a restart begins the wait again.
   */
  #isPatientWith(id: string): boolean {
    const since = this.#unreadableSince.get(id) ?? Date.now()
    this.#unreadableSince.set(id, since)
    return Date.now() - since < WRITTEN_FOR_MS
  }

  /**
   * Notes which photographs were edited by which style. If the photographer changes them in Lightroom, the style learns
   * from that.
   */
  noteGiven(given: readonly (GivenEdit & { style: string })[]): void {
    const { database } = this.#tools
    const styles = "select id, training ->> '$.belief' as belief from styles"
    const own = new Map(
      database.all<{ id: string; belief: number | null }>(styles).map(({ id, belief }) => [id, belief]),
    )
    database.note(() => {
      for (const { file, style, settings, givenAt } of given) {
        database.run('delete from given where file = ?', file) // a new style replaces the last one
        if (!own.has(style)) continue
        // Stores the belief the style has at this moment, because later learning replaces the one
        // in its order. A style without one counts as 0.
        const text = JSON.stringify({ ...settings, belief: own.get(style) ?? 0 })
        database.run('insert into given values (?, ?, ?, ?)', file, style, text, givenAt)
      }
    })
  }

  /** Lets styles learn again if the photographer changed what they had made. */
  correct(): Promise<void> {
    // Runs calls one after another. The caller receives the failure of its own run, but the stored
    // promise swallows it, since otherwise one failure would keep all later corrections from
    // running.
    this.#correcting = this.#correcting.then(() => this.#correctAll())
    const correcting = this.#correcting
    this.#correcting = correcting.catch(() => {})
    return correcting
  }

  async #correctAll(): Promise<void> {
    const { catalogs, database, events } = this.#tools
    database.run('delete from given where given_at < ?', Date.now() - AWAITED_MS)
    const places = this.#placesOf([...catalogs.known].map(lrcat_path => ({ lrcat_path })))
    for (const { id } of database.all<{ id: string }>('select distinct style as id from given')) {
      const order = this.#orderOf(id)
      // A style that is still learning is left alone, because a new order would make its running
      // one outdated. Its given edits stay for a later call.
      if (!order?.isDone || this.#styleOf(id)?.status !== 'Complete') continue
      const found = await this.#findCatalogs(id, order)
      const isThere = await Promise.all(catalogsOf(found.order).map(file => isFolder(dirname(file))))
      if (isThere.includes(false)) continue // later: until then, the style works as before
      const began = performance.now()
      const { found: corrections, kept } = await this.#learner
        .run('findCorrections', id, database.file, places)
        .catch(failAsCatalog)
      if (this.#orderOf(id)?.orderedAt !== order.orderedAt) continue // later: the style has a new order
      // From here to `this.order` nothing is awaited, so no other order can come between the check
      // above and the new one.
      const duration_ms = Math.round(performance.now() - began)
      for (const { lrcat_path, files } of corrections)
        events.send('edit_correction_collection_completed', {
          data: {
            type: 'catalog',
            id: lrcat_path,
            attributes: { succeeded: true, correction_count: files.length, duration_ms },
          },
        })
      const files = [...new Set(corrections.flatMap(correction => correction.files))] // some are in several catalogs
      if (!files.length) continue
      const correction_count = (this.#styleOf(id)?.correction_count ?? 0) + files.length
      // These edits now belong to the order. If they stayed here, the next call could find and
      // count the same corrections again.
      database.run(
        'delete from given where style = ? and file in (select value from json_each(?))',
        id,
        JSON.stringify(files),
      )
      this.#change(id, { correction_count })
      // `isDone: undefined` disappears when the order is written as JSON, which opens it again.
      // Earlier corrections stay in front of the new ones.
      this.order(id, { ...order, isDone: undefined, corrections: [...(order.corrections ?? []), ...corrections], kept })
      const attributes = { image_count: files.length, sharelink_id: '', asset_location_id: '' }
      events.send('edit_correction_upload_completed', { data: { type: 'style', id, attributes } })
    }
  }

  /** Returns the catalogs that a style has learned from, or is about to. */
  async catalogsOf(id: string): Promise<(TrainingCatalog & { image_count: number })[]> {
    const lrcats = this.#orderOf(id)?.lrcats ?? []
    const counts = await this.#tools.catalogs.count(lrcats)
    return lrcats.map((catalog, at) => ({ ...catalog, image_count: counts[at]! }))
  }

  findLooks = (lrcats: TrainingCatalog[]) =>
    tryAgainWhileWritten(() => this.#learner.run('findLooks', lrcats, this.#placesOf(lrcats)))

  /**
   * Returns the current paths of the order's catalogs and of what is known about them. Their drives may have another
   * letter or name now.
   */
  async #findCatalogs(id: string, order: Order): Promise<{ order: Order; places: LearnerPlaces }> {
    const { database, drives } = this.#tools
    const catalogs = [...order.lrcats, ...(order.corrections ?? [])]
    const found = new Map<string, string>()
    const moved = new Map<string, string>()
    for (const { lrcat_path: file } of catalogs) {
      const place = order.places?.[file]
      const { path = file } = (await findPlace(file, place, drives)) ?? {}
      found.set(file, path)
      // Cuts off the part below the drive, which leaves the former and the present beginning of
      // the path. If `below` is `Shoot/a.lrcat`, a move from `/Volumes/Old/Shoot/a.lrcat` to
      // `/Volumes/New/Shoot/a.lrcat` gives `/Volumes/Old/` and `/Volumes/New/`.
      if (path !== file) moved.set(file.slice(0, -place!.below.length), path.slice(0, -place!.below.length))
      // A place is recorded once, and only while the catalog's folder is there.
      if (place || !(await isFolder(dirname(file)))) continue
      // Also changes the order that was passed in, because the callers write that object back
      // later and would otherwise lose the places.
      const places = (order.places = { ...order.places, [file]: await placeOf(file, drives) })
      // Merges the places alone into the stored order, so that a newer order written during the
      // awaits above is not replaced by this one.
      database.run('update styles set training = json_patch(training, ?) where id = ?', JSON.stringify({ places }), id)
    }
    const asFound = <Part extends { lrcat_path: string }>(part: Part) => ({
      ...part,
      lrcat_path: found.get(part.lrcat_path)!,
    })
    // The index is looked up by the path in the order, but keyed by the present path, which is the
    // one the learner receives.
    const indexes = Array.from(found, ([former, now]) => [now, this.#tools.catalogs.indexOf(former)])
    return {
      order: { ...order, lrcats: order.lrcats.map(asFound), corrections: order.corrections?.map(asFound) },
      places: { ...this.#placesOf([]), indexes: Object.fromEntries(indexes), moved: [...moved] },
    }
  }

  async #learn(id: string, ordered: Order): Promise<void> {
    const { database, events } = this.#tools
    // `order` has the present paths and goes to the learner. `ordered` keeps the paths as they
    // were ordered and is what gets stored at the end.
    const { order, places } = await this.#findCatalogs(id, ordered)
    // Used in `finally`, where an `Away` thrown here takes the place of the task's result or
    // error.
    const expectCatalogs = () => expectFolders(catalogsOf(order))
    await expectCatalogs()
    // If a drive goes meanwhile, neither results nor failures count.
    const { total, unseen } = await this.#learner.run('choose', order, places).finally(expectCatalogs)
    await this.#measureLight(id, order, places, total, unseen)

    this.#change(id, { status: 'Uploading', missing_folder: undefined })
    const uploaded = { uploaded: total, total, remaining_seconds: 0 }
    events.send('edit_training_upload_progress', { data: { type: 'style', id, attributes: uploaded } })
    const learned = await this.#learner.run('learn', order, places).finally(expectCatalogs)
    // Comes before the check for a result, so that a replaced order does not count as failed.
    // Nothing is awaited from here until the model is stored.
    this.#expectSameOrder(id, order)
    if (!learned) throw new Error('There are too few edited photographs to learn from')
    const { model, belief, kind, images, score, isWhiteKnown } = learned
    // The score scales the share between half and whole: a share of 0.5 with a score of 0.8 gives
    // 0.5 × 1.8 / 2 = 0.45, and a score of 1 leaves it at 0.5.
    const { share } = order
    database.change(() => {
      this.#change(id, {
        status: 'Complete',
        preset_type: kind,
        image_count: images,
        model_id: randomUUID(),
        model_downloaded: true,
        keeps_white_balance: !isWhiteKnown,
        ...(share !== undefined && { cluster_score: (share * (1 + score)) / 2 }),
        revision: (this.#styleOf(id)?.revision ?? 0) + 1,
      })
      // `isDone` takes the order out of the queue, but it is kept, because `#correctAll` needs its
      // catalogs and `noteGiven` its belief.
      const done = JSON.stringify({ ...ordered, belief, isDone: true })
      database.run('update styles set model = ?, training = ? where id = ?', JSON.stringify(model), done, id)
    })
    const total_bytes = JSON.stringify(model).length
    const downloaded = { downloaded_bytes: total_bytes, total_bytes }
    events.send('edit_upload_completed', { data: { type: 'style', id, attributes: { upload_succeeded: true } } })
    events.send('edit_model_download_progress', { data: { type: 'style', id, attributes: downloaded } })
    const completed = { download_succeeded: true }
    events.send('edit_model_download_completed', { data: { type: 'style', id, attributes: completed } })
  }

  /** Examines the light in all photographs that are not known yet. Pictures that somebody waits for go first. */
  async #measureLight(id: string, order: Order, places: LearnerPlaces, total: number, unseen: readonly string[]) {
    const started = performance.now()
    // Photographs already known count as processed: with 1000 in total and 400 unseen, progress
    // starts at 600.
    let processed = total - unseen.length
    let toldAt = Number.NEGATIVE_INFINITY
    const tell = () => {
      const now = performance.now()
      if (now - toldAt < TOLD_EVERY_MS && processed < total) return
      toldAt = now
      const done = processed - (total - unseen.length)
      // The speed comes from this run alone. If 100 of those 400 took 20 seconds, the other 300
      // are expected to take 60.
      const remaining_seconds = done ? Math.ceil(((now - started) / 1000 / done) * (total - processed)) : 0
      const attributes = { processed, total, remaining_seconds }
      this.#tools.events.send('edit_training_preprocessing_progress', { data: { type: 'style', id, attributes } })
    }
    tell()
    // 450 photographs become portions of 200, 200 and 50. Results are noted after each portion, so
    // an interruption costs little.
    const portions = Array.from({ length: Math.ceil(unseen.length / LOOKED_AT_TOGETHER) }, (_, at) =>
      unseen.slice(at * LOOKED_AT_TOGETHER, (at + 1) * LOOKED_AT_TOGETHER),
    )
    const read = (files: string[] | undefined) => files && this.#learner.run('readShots', files, places)
    let reading = read(portions[0])
    for (const [at, files] of portions.entries()) {
      const sources = new Map((await reading)!.map((source, at) => [files[at]!, source]))
      this.#expectSameOrder(id, order)
      // Reads the next portion's sources while the light of this one is measured, so that the two
      // need not wait for each other.
      reading = read(portions[at + 1])
      reading?.catch(() => {}) // a failure is handled when its turn comes
      const seen: [string, Seen | undefined][] = []
      let gone: string | undefined
      await this.#tools.workshop.forEach(files, async file => {
        const light = await measureLight(sources.get(file)!)
        // A missing file is left out of `seen`, as it may come back with its drive. Other problems
        // are noted without light.
        if ('problem' in light && light.problem === 'missing') {
          gone ??= sources.get(file)!.file
          return
        }
        seen.push([file, 'problem' in light ? undefined : light])
        processed++
        tell()
      })
      // Must precede the check for the drive, which may throw: what was measured in this portion
      // is then already noted.
      await this.#learner.run('note', seen, places)
      if (gone && (await isDriveAway(dirname(gone)))) throw new Away(dirname(gone))
      if (this.#styleOf(id)?.missing_folder) this.#change(id, { missing_folder: undefined })
    }
    processed = total // some may have been deleted
    tell()
  }

  #waitForDrive(id: string, missing_folder: string): void {
    // Each attempt while the drive is away ends here, so the same folder is neither logged nor
    // written again.
    if (this.#styleOf(id)?.missing_folder === missing_folder) return
    console.warn('Learning waits for a drive:', missing_folder)
    this.#change(id, { missing_folder })
  }

  /**
   * Closes the order, so that it is not tried again. A style that already has a model goes back to
   * `Complete` and keeps working with it.
   */
  #fail(id: string, error: unknown): void {
    const { database, events } = this.#tools
    console.error(`The style ${id} could not learn:`, error)
    const order = this.#orderOf(id)
    this.#unreadableSince.delete(id)
    if (!order) return
    const hasModel = !!this.#styleOf(id)?.model_id
    database.change(() => {
      this.#change(id, { status: hasModel ? 'Complete' : 'Failed' })
      database.run('update styles set training = ? where id = ?', JSON.stringify({ ...order, isDone: true }), id)
    })
    events.send('edit_upload_completed', { data: { type: 'style', id, attributes: { upload_succeeded: false } } })
  }

  #expectSameOrder(id: string, { orderedAt }: Order): void {
    // Also throws for a deleted style, whose order is undefined.
    if (this.#orderOf(id)?.orderedAt !== orderedAt) throw new Outdated()
  }
  #orderOf(id: string): Order | undefined {
    const row = this.#tools.database.get<{ training: string | null }>('select training from styles where id = ?', id)
    return row?.training ? JSON.parse(row.training) : undefined
  }
  #styleOf(id: string): EngineStyle | undefined {
    const row = this.#tools.database.get<{ style: string }>('select style from styles where id = ?', id)
    return row && JSON.parse(row.style)
  }
  /** Returns undefined if the style has not learned yet. */
  #kindOf(id: string): EngineStyle['preset_type'] | undefined {
    const style = this.#styleOf(id)
    return style?.model_id ? style.preset_type : undefined
  }
  #change(id: string, change: Partial<EngineStyle>): void {
    // A field set to undefined is dropped by `JSON.stringify`, which is how `missing_folder` is
    // cleared.
    const style = { ...this.#styleOf(id), ...change, updated_at: new Date().toISOString() }
    this.#tools.database.run('update styles set style = ? where id = ?', JSON.stringify(style), id)
  }
  #placesOf(lrcats: readonly Pick<TrainingCatalog, 'lrcat_path'>[]): LearnerPlaces {
    const indexes = lrcats.map(({ lrcat_path: path }) => [path, this.#tools.catalogs.indexOf(path)])
    return { lights: this.#lights, indexes: Object.fromEntries(indexes), moved: [] }
  }
}
