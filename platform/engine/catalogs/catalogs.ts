import { hash } from 'node:crypto'
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { isDamaged } from '../../damaged.ts'
import { TaskProcess } from '../../taskProcess.ts'
import type { CatalogFilters, Input, TrainingCatalog } from '../contract.ts'
import type { Drives } from '../drives/drives.ts'
import type { Events } from '../events.ts'
import { tryAgainWhileWritten } from './open.ts'
import { nothingYet } from './readCatalog.ts'
import type { CatalogTasks } from './reader.ts'

type IndexOrder = Input<'indexCatalog'>['body']

const READER = new URL('reader.ts', import.meta.url)
/** A disk that does not answer for so long will not. */
const STUCK_MS = 300_000
/** The next catalog does not wait longer for the photographs of the one before: their drive may be stuck. */
const LOOKING_MS = 20_000
/** Between two looks while the photographer's shoots need the disks: that can take an hour. */
const BUSY_MS = 3000

/** The catalogs of the photographer's editing program: found, read and counted, never changed. */
export class Catalogs {
  #events: Events
  #drives: Drives
  #folder: string
  /** Looks through the photographer's drives, any of which may hang. */
  #walker = new TaskProcess<CatalogTasks>(READER)
  /** Opens catalogs, any of which may come from somebody else. */
  #reader = new TaskProcess<CatalogTasks>(READER)
  /** Of what was noted before: nobody waits for a drive. */
  #counter = new TaskProcess<CatalogTasks>(READER)
  /** Those that were read in this run. */
  readonly known = new Set<string>()
  #readings = 0
  /** One is read after another: so the first can soon be learned from, and the time that others take counts for none. */
  #turn: Promise<void> = Promise.resolve()
  /** The photographer's shoots come first. */
  isBusy = (): boolean => false

  constructor(events: Events, drives: Drives, folder: string) {
    this.#events = events
    this.#drives = drives
    this.#folder = folder
  }

  /** Where it is noted what a catalog holds. */
  indexOf = (file: string): string => join(this.#folder, hash('md5', file), 'index.db')

  recent = (): Promise<string[]> => this.#walker.run('recentCatalogs')
  imports = (file: string, limit: number) => this.#opened(reader => reader.run('listImports', { file, limit }))
  countImported = (file: string, files: string[]) =>
    this.#opened(reader => reader.run('countImported', { file, files }))

  /** Never fails: an event tells how it went. */
  async read(order: IndexOrder): Promise<void> {
    const { lrcat_path: file, index_id: id } = order
    const turn = this.#turn
    const { promise, resolve: letNextRead } = Promise.withResolvers<void>()
    this.#turn = promise
    await turn
    const started = performance.now()
    const tell = () => {
      const seconds = (performance.now() - started) / 1000
      return {
        lrcat_file: file,
        batch_id: order.index_batch_id,
        requested_at: order.requested_at,
        indexing_duration_in_seconds: seconds,
        total_duration_in_seconds: seconds,
      }
    }
    const send = <Attributes>(attributes: Attributes) => ({
      data: { type: 'lrcat_index', id, attributes: { ...tell(), ...attributes } },
    })
    const index = this.indexOf(file)
    const unfinished = `${index}.${++this.#readings}`
    const reader = this.#reader
    const leavingAlone = setTimeout(() => this.#leaveAlone(reader), LOOKING_MS).unref()
    let total = 0
    try {
      const found = await tryAgainWhileWritten(() =>
        inTime(reader.run('readCatalog', { file, index: unfinished }), reader.kill),
      )
      total = found.images
      this.#events.send(
        'lrcat_index_start',
        send({
          catalog_root_folder_paths: found.roots,
          catalog_folder_count: found.folders,
          catalog_collection_count: found.collections,
          total_image_count: total,
          total_starred_images: found.starred,
          total_colored_images: found.coloured,
          total_flag_images: found.flagged,
        }),
      )
      setTimeout(letNextRead, LOOKING_MS).unref()
      let looked = nothingYet
      while (!looked.isDone) {
        const { images: scanned_image_count, available: available_image_count } = looked
        const counts = { scanned_image_count, available_image_count, total_image_count: total }
        this.#events.send('lrcat_index_progress', send(counts))
        looked = await inTime(reader.run('findFiles', { file, index: unfinished, looked }), reader.kill)
      }
      await rename(unfinished, index) // until now the former one has answered
      this.known.add(file)
      const counted = [
        order.catalogs_image_count_filter_options,
        order.catalogs_available_image_count_filter_options,
        order.catalogs_edited_image_count_filter_options,
        order.catalogs_exports_and_edited_image_count_filter_options,
      ].map(filters => ({ lrcat_path: file, filters: filters ?? {} }))
      const [all = 0, there = 0, edited = 0, exported = 0] = await this.count(counted)
      this.#events.send(
        'lrcat_index_completed',
        send({
          succeeded: true,
          total_image_count: total,
          available_image_count: looked.available,
          analytics_catalogs_image_count: all,
          analytics_catalogs_available_image_count: there,
          analytics_edited_images_count: edited,
          analytics_exports_and_edited_images_count: exported,
        }),
      )
    } catch (error) {
      console.warn(`The catalog ${file} could not be read:`, error)
      await rm(unfinished, { force: true })
      this.#events.send(
        'lrcat_index_completed',
        send({
          succeeded: false,
          reason: isDamaged(error) ? 'damaged' : 'unreadable',
          reason_detail: String(error),
          total_image_count: total,
          available_image_count: 0,
          analytics_catalogs_image_count: 0,
          analytics_catalogs_available_image_count: 0,
          analytics_edited_images_count: 0,
          analytics_exports_and_edited_images_count: 0,
        }),
      )
    } finally {
      clearTimeout(leavingAlone)
      letNextRead()
    }
  }

  /** Its catalog takes long: should it have to be ended, no other one is to suffer. */
  #leaveAlone(reader: TaskProcess<CatalogTasks>): void {
    if (this.#reader === reader) this.#reader = new TaskProcess(READER)
  }
  #opened<Answer>(ask: (reader: TaskProcess<CatalogTasks>) => Promise<Answer>): Promise<Answer> {
    const reader = this.#reader
    return inTime(ask(reader), reader.kill)
  }

  /** In the order of the catalogs; 0 for those that were never read. */
  async count(catalogs: TrainingCatalog[]): Promise<number[]> {
    const asked = catalogs.map(catalog => ({ ...catalog, index: this.indexOf(catalog.lrcat_path) }))
    return (await this.#counter.run('countImages', asked)).map(count => count ?? 0)
  }
  /** What the photographer did with photographs of a catalog that are at hand. */
  edits = (catalog: TrainingCatalog, most: number) =>
    this.#opened(reader => reader.run('readEdits', { ...catalog, index: this.indexOf(catalog.lrcat_path), most }))

  folders = (files: string[], filters: CatalogFilters) =>
    this.#byFile(files, this.#counter.run('listFolders', this.#parts(files, filters)))
  collections = (files: string[], filters: CatalogFilters) =>
    this.#byFile(files, this.#counter.run('listCollections', this.#parts(files, filters)))

  #parts = (files: string[], filters: CatalogFilters) => files.map(file => ({ index: this.indexOf(file), filters }))
  async #byFile<Found>(files: string[], finding: Promise<Found[]>): Promise<Record<string, Found>> {
    const found = await finding
    return Object.fromEntries(files.map((file, at) => [file, found[at]!]))
  }

  /** Gives the catalogs of a drive one by one; with long pauses while something else needs the disks. */
  async *search(drive: string, signal: AbortSignal): AsyncGenerator<string> {
    const others = (await this.#drives.list())
      .map(({ attributes }) => attributes.mount_point)
      .filter(mount => mount !== drive)
    let folders = [drive]
    while (folders.length && !signal.aborted) {
      if (this.isBusy()) await sleep(BUSY_MS)
      const walker = this.#walker
      const found = await inTime(walker.run('walkOn', { folders, others }), () => {
        if (this.#walker === walker) this.#walker = new TaskProcess(READER) // the former one looks through other drives, too
      })
      folders = found.folders
      yield* found.catalogs
    }
  }
}

async function inTime<Answer>(work: Promise<Answer>, giveUp: () => void): Promise<Answer> {
  const timer = Promise.withResolvers<never>()
  const waiting = setTimeout(() => {
    timer.reject(new Error('It takes too long: the drive does not answer, or the catalog has no end'))
    giveUp()
  }, STUCK_MS)
  return await Promise.race([work, timer.promise]).finally(() => clearTimeout(waiting))
}
