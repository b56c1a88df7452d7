import { hash } from 'node:crypto'
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { isDamaged } from '../../damaged.ts'
import { TaskProcess } from '../../taskProcess.ts'
import type { CatalogFilters, Input, TrainingCatalog } from '../contract.ts'
import type { Drives } from '../drives/drives.ts'
import type { Events } from '../events.ts'
import { failAsCatalog, tryAgainWhileWritten } from './open.ts'
import { searchNotStarted } from './readCatalog.ts'
import type { CatalogTasks } from './reader.ts'

type IndexOrder = Input<'indexCatalog'>['body']

const READER = new URL('reader.ts', import.meta.url)
/** A disk that has not answered for this long never will. */
const STUCK_MS = 300_000
/** The next catalog waits no longer than this for the photographs of the last one, because their drive may hang. */
const LOOKING_MS = 20_000
/** The pause between two folders while shoots need the disks, which can take an hour. */
const BUSY_MS = 3000

/**
 * Finds, reads and counts the photographer's Lightroom catalogs. Never changes them. Catalogs are read in separate
 * processes, because any drive may hang, and any catalog may be damaged or come from a stranger.
 */
export class Catalogs {
  #events: Events
  #drives: Drives
  #folder: string
  /** Searches the photographer's drives, any of which may hang. */
  #walker = new TaskProcess<CatalogTasks>(READER)
  /** Opens catalogs, which may come from somebody else. */
  #reader = new TaskProcess<CatalogTasks>(READER)
  /** Answers from what was noted before, so it never waits for the photographer's drives. */
  #counter = new TaskProcess<CatalogTasks>(READER)
  /** The catalogs that were read in this run. */
  readonly known = new Set<string>()
  #readings = 0
  /**
   * Catalogs are read one after another. The first can soon be learned from, and each one's time limit covers only
   * itself.
   */
  #turn: Promise<void> = Promise.resolve()
  /** Whether shoots are being scanned or copied. They come first. */
  isBusy = (): boolean => false

  constructor(events: Events, drives: Drives, folder: string) {
    this.#events = events
    this.#drives = drives
    this.#folder = folder
  }

  /** Returns the path of the file that notes what a catalog holds. */
  indexOf = (file: string): string => join(this.#folder, hash('md5', file), 'index.db')

  recent = (): Promise<string[]> => this.#walker.run('recentCatalogs')
  imports = (file: string, limit: number) => this.#askReader(reader => reader.run('listImports', { file, limit }))
  countImported = (file: string, files: string[]) =>
    this.#askReader(reader => reader.run('countImported', { file, files }))

  /** Reads a catalog. Never fails, but reports the result as an event. */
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
    const leavingAlone = setTimeout(() => this.#useNewReader(reader), LOOKING_MS).unref()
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
      let looked = searchNotStarted
      while (!looked.isDone) {
        const { images: scanned_image_count, available: available_image_count } = looked
        const counts = { scanned_image_count, available_image_count, total_image_count: total }
        this.#events.send('lrcat_index_progress', send(counts))
        looked = await inTime(reader.run('findFiles', { file, index: unfinished, looked }), reader.kill)
      }
      await rename(unfinished, index) // the old index has answered until now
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

  /** Gives other catalogs a new process, because this one takes long and its process may have to be ended. */
  #useNewReader(reader: TaskProcess<CatalogTasks>): void {
    if (this.#reader === reader) this.#reader = new TaskProcess(READER)
  }
  #askReader<Answer>(ask: (reader: TaskProcess<CatalogTasks>) => Promise<Answer>): Promise<Answer> {
    const reader = this.#reader
    return inTime(ask(reader), reader.kill).catch(failAsCatalog)
  }

  /** Returns the number of images for each catalog. It is 0 if the catalog was never read. */
  async count(catalogs: TrainingCatalog[]): Promise<number[]> {
    const asked = catalogs.map(catalog => ({ ...catalog, index: this.indexOf(catalog.lrcat_path) }))
    const counts = await this.#counter.run('countImages', asked).catch(failAsCatalog)
    return counts.map(count => count ?? 0)
  }
  /** Returns the photographer's edits of those photographs of a catalog that can be read now. */
  edits = (catalog: TrainingCatalog, most: number) =>
    this.#askReader(reader => reader.run('readEdits', { ...catalog, index: this.indexOf(catalog.lrcat_path), most }))

  folders = (files: string[], filters: CatalogFilters) =>
    this.#byFile(files, this.#counter.run('listFolders', this.#parts(files, filters)))
  collections = (files: string[], filters: CatalogFilters) =>
    this.#byFile(files, this.#counter.run('listCollections', this.#parts(files, filters)))

  #parts = (files: string[], filters: CatalogFilters) => files.map(file => ({ index: this.indexOf(file), filters }))
  async #byFile<Found>(files: string[], finding: Promise<Found[]>): Promise<Record<string, Found>> {
    const found = await finding.catch(failAsCatalog)
    return Object.fromEntries(files.map((file, at) => [file, found[at]!]))
  }

  /** Yields the catalogs on a drive, one by one. Pauses for long while something else needs the disks. */
  async *search(drive: string, signal: AbortSignal): AsyncGenerator<string> {
    const others = (await this.#drives.list())
      .map(({ attributes }) => attributes.mount_point)
      .filter(mount => mount !== drive)
    let folders = [drive]
    while (folders.length && !signal.aborted) {
      if (this.isBusy()) await sleep(BUSY_MS)
      const walker = this.#walker
      const found = await inTime(walker.run('searchFolders', { folders, others }), () => {
        if (this.#walker === walker) this.#walker = new TaskProcess(READER) // the old process searches other drives too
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
