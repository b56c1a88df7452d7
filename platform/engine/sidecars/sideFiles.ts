// Decisions go into side files only when photographs leave their shoot: before a move, so that no crash can separate a
// photograph from its stars, and beside copies, so that the shoot itself does not change. Copies for other programs
// also get them inside (`inside.ts`). Styles write their settings into side files too, and into copies of DNG files.
// Scans read all of it back.
import { extname } from 'node:path'
import { stat } from '../../disk.ts'
import { isSameFile } from '../../stamp.ts'
import { TaskProcess } from '../../taskProcess.ts'
import { storesDecisionsInside } from '../contract.ts'
import { imageFileFinder, plain } from '../files/fileWorker/imageFiles.ts'
import type { Failure } from '../files/problems.ts'
import { isPhotograph } from '../folders/photographs.ts'
import { isRaw } from '../pictures/read/extension.ts'
import { keyOf, noteAt } from '../prints/notes.ts'
import {
  DECISIONS,
  isSaidInside,
  readingOf,
  sinceOf,
  toFileDecisions,
  withoutOwnFacts,
} from '../records/decisionsInFiles.ts'
import { showsFrameOf } from '../records/frames.ts'
import { findImages, fullPath, type ImageRow, pathBelow, type Source, typesOfOthers } from '../records/images.ts'
import { findLeftImages } from '../records/leftImages.ts'
import type { Tools } from '../scan/stage.ts'
import { type DecisionsToWrite, OF_PICTURE } from './decisions.ts'
import { stemOf, type WrittenSideFile } from './files.ts'
import type { DecidedPhotograph, EditedPhotograph, EditOutcome, PhotographOfImage, SideFileTasks } from './tasks.ts'

/**
 * Writes what the engine knows about photographs into their side files, and into copies made for other programs. Never
 * changes the originals.
 */
export class SideFiles {
  readonly process = new TaskProcess<SideFileTasks>(new URL('process.ts', import.meta.url))
  /** The images of copies, keyed by path. Some drives seem to be clouds, so their photographs have no print. */
  readonly #copies = new Map<string, string>()
  /** The originals of copies that were written into, without the extension, keyed by the copy's path. */
  readonly #originalsOfCopies = new Map<string, string>()
  /** Photographs whose edits are only in the side file, though editing programs look for them inside. */
  readonly #editedBeside = new Set<string>()
  readonly #tools: Pick<Tools, 'database' | 'projects'>

  constructor(tools: Pick<Tools, 'database' | 'projects'>) {
    this.#tools = tools
  }

  /**
   * Writes decisions into side files. Returns the photographs that could not be written, and those that should contain
   * their decisions themselves but don't. With `isForOthers`, they are copies to hand over, and may be written into.
   */
  async writeDecisions(photographs: PhotographOfImage[], language: string, isForOthers = false) {
    const { database, projects } = this.#tools
    const failures = new Map<string, Failure>()
    const columns = `images.id, project, images.path, types, stamp, rating, color, tagged, hide, crop, turned, taken,
      since, told, rotation, source, capture_time`
    const ids = photographs.map(({ image }) => image)
    const images = new Map(
      [...findLeftImages(database, ids), ...findImages(database, ids, columns)].map(image => [image.id, image]),
    )
    const others = typesOfOthers(database, ids)
    const known = photographs.flatMap(photograph => {
      const image = images.get(photograph.image)
      if (!image || !isPhotograph(extname(photograph.path).slice(1))) {
        failures.set(photograph.image, { problem: 'missing', detail: 'This photograph is not known' })
        return []
      }
      const original = fullPath(projects.get(image.project).attributes.path, image.path)
      const decisions = decisionsOf(image, original !== stemOf(photograph.path))
      // All cameras count from 1, so a JPEG of one camera can have the name of another camera's RAW file.
      const rawOfAnother = rawAmong(JSON.parse(image.types)).length ? [] : rawAmong(others.get(image.id))
      const shot = { source: sourceOf(image), capturedAt: image.capture_time }
      return { ...photograph, ...decisions, ...shot, stamp: image.stamp, rawOfAnother, original }
    })
    const copies = known.filter(({ path, original, rawOfAnother }) => original !== stemOf(path) && !rawOfAnother.length)
    const shotOf = ({ path, capturedAt }: CopyOfShot) => `${plain(stemOf(path))} ${capturedAt?.slice(0, 19)}`
    const all: CopyOfShot[] = [...copies, ...(await this.#rawFilesBeside(copies))]
    for (const sharing of Map.groupBy(all, shotOf).values()) if (sharing.length > 1) shareLatest(sharing)
    const decided = known.map(photograph => {
      // If nothing was decided, a damaged side file does not matter.
      const { told, since, reading } = photograph
      const isOnlyCompared = !reading?.ofAnother && DECISIONS.every(what => told[what] === undefined && !since[what])
      return { ...photograph, isOnlyCompared }
    })
    const outcomes = await this.process.run('writeDecisions', decided, language, isForOthers)
    const written: WrittenFile[] = []
    const beside: string[] = []
    for (const { image: id, path, original } of known) {
      const outcome = outcomes.get(id)!
      if ('problem' in outcome) {
        failures.set(id, outcome)
        continue
      }
      if (isForOthers && !outcome.isBesideOnly) this.#originalsOfCopies.set(path, original)
      const isBesideOnly = outcome.isBesideOnly || this.#editedBeside.has(path)
      if (isBesideOnly && !this.#originalsOfCopies.has(path)) beside.push(id)
      if (original === stemOf(path)) written.push({ image: images.get(id)!, outcome })
      else this.#copies.set(path, id)
    }
    this.#noteWritten(written)
    return { failures, beside }
  }

  /** Returns the RAW files that were handed over before the JPEGs that now get the same names. */
  async #rawFilesBeside(copies: PhotographOfImage[]): Promise<CopyOfShot[]> {
    const files = new Set(copies.flatMap(({ path, others = [] }) => [path, ...others]))
    const findImageFiles = imageFileFinder()
    const find = async (path: string): Promise<CopyOfShot[]> => {
      const { types } = await findImageFiles(stemOf(path))
      const raw = rawAmong(types).map(type => `${stemOf(path)}.${type}`)[0]
      const image = raw && !files.has(raw) ? await this.imageAt(raw) : undefined
      const shot = image && { source: sourceOf(image), capturedAt: image.capture_time }
      return shot ? [{ path: raw!, ...decisionsOf(image, true), ...shot }] : []
    }
    return (await Promise.all(copies.map(({ path }) => (isRaw(path) ? [] : find(path))))).flat()
  }

  /** Writes the settings of styles. The crop, the stars and all other decisions stay. */
  async writeEdits(photographs: EditedPhotograph[]): Promise<Map<string, EditOutcome>> {
    const own = await Promise.all(
      photographs.map(async edited => ({ ...edited, original: await this.#originalOfOwn(edited.path) })),
    )
    const outcomes = await this.process.run('writeEdits', own)
    const written: WrittenFile[] = []
    for (const { path, edits, original } of own)
      if (edits.length && !original && storesDecisionsInside(extname(path).slice(1))) this.#editedBeside.add(path)
    for (const [path, outcome] of outcomes) {
      const image = 'isNew' in outcome && this.#imageInShoot(path)
      if (image) written.push({ image, outcome })
    }
    this.#noteWritten(written)
    return outcomes
  }

  /**
   * Returns the original of a copy that was written into here. If the copy has a new time, somebody else has edited it
   * since.
   */
  async #originalOfOwn(path: string): Promise<string | undefined> {
    const original = this.#originalsOfCopies.get(path)
    if (!original) return undefined
    const [here, there] = await Promise.all(
      [original + extname(path), path].map(file => stat(file).catch(() => undefined)),
    )
    if (!here || !there || isSameFile({ ...here, size: there.size }, there)) return original
    this.#originalsOfCopies.delete(path)
    return undefined
  }

  /** Returns the image at the path, or the one that the file is a copy of. */
  async imageAt(path: string): Promise<ImageRow | undefined> {
    const { database } = this.#tools
    const known = this.#imageInShoot(path)
    const copied = this.#copies.get(path)
    if (known && (known.findings || !copied)) return known // the shoot of a copy may not have been scanned yet
    const ids = copied ? [copied] : await this.#imagesWithPrintOf(path)
    const images = findImages(database, ids)
    const original = images.find(({ gone }) => !gone) ?? images[0]
    return original ?? this.#withPathNow(path, findLeftImages(database, ids)[0]) ?? known
  }
  async #imagesWithPrintOf(path: string): Promise<string[]> {
    const note = await noteAt(path)
    const sql = 'select image from prints where print = ?'
    return note ? this.#tools.database.all<{ image: string }>(sql, keyOf(note)).map(({ image }) => image) : []
  }

  #imageInShoot(path: string): ImageRow | undefined {
    const { database, projects } = this.#tools
    for (const { id, attributes } of projects.list()) {
      if (!path.startsWith(attributes.path)) continue
      const images = database.all<ImageRow>(
        'select * from images where project = ? and path = ? and gone = 0',
        id,
        pathBelow(attributes.path, stemOf(path)),
      )
      const image = images.find(({ types }) => JSON.parse(types).includes(extname(path).slice(1))) ?? images[0]
      if (image) return image
    }
    return undefined
  }

  /** Returns the image with the path to which it was moved. */
  #withPathNow(path: string, image: ImageRow | undefined): ImageRow | undefined {
    const project = this.#tools.projects.list().find(({ id }) => id === image?.project)
    return image && project && { ...image, path: pathBelow(project.attributes.path, stemOf(path)) }
  }

  /** Notes what was written. Otherwise the next scan would take it for decisions made in other programs. */
  #noteWritten(written: WrittenFile[]): void {
    const { database } = this.#tools
    const changed = written.filter(({ outcome }) => outcome.now)
    if (!changed.length) return
    database.note(() => {
      for (const { image, outcome } of changed) {
        const { told, before, beside } = outcome.now!
        const reading = readingOf(image)
        // The same types in the same order as a scan will find them.
        const types = outcome.isNew ? [...JSON.parse(image.types), outcome.type].sort() : JSON.parse(image.types)
        // If somebody else has written into the file since, that still has to be read.
        const isKnown = reading && reading.beside === before
        const now = isKnown
          ? { ...reading, side: withoutOwnFacts(reading.own, told), beside, ofAnother: undefined }
          : reading
        const values = [JSON.stringify(types), now ? JSON.stringify(now) : null, image.id]
        database.run('update images set types = ?, told = ? where id = ?', ...values)
      }
    })
  }
}
type CopyOfShot = Pick<DecidedPhotograph, 'path' | 'told' | 'since' | 'reading' | 'beside'> & {
  source: Partial<Source>
  capturedAt: string | null
}
interface WrittenFile {
  image: ImageRow
  outcome: WrittenSideFile
}

const rawAmong = (types: string[] = []) => types.filter(type => isRaw(`.${type}`))

const sourceOf = ({ source }: ImageRow): Partial<Source> => JSON.parse(source ?? '{}')

/**
 * Returns the decisions to write. A copy also gets those that came from files, or were removed there, because it may
 * have been made before that.
 */
function decisionsOf(image: ImageRow, isCopy: boolean): DecisionsToWrite {
  const told = toFileDecisions(image)
  const reading = readingOf(image)
  const since = sinceOf(image)
  if (reading && !isCopy) return { told, since, reading }
  const { own = {}, at = {}, beside } = reading ?? {}
  // Decisions that were rescued from a damaged database have neither times nor a reading.
  const toldAt = reading ? Number(beside?.split(':')[1]) : Date.now()
  for (const what of DECISIONS) {
    const isTold = told[what] !== undefined || !isSaidInside(what, own, told)
    since[what] ??= at[what] ?? (isTold && toldAt ? toldAt : undefined)
  }
  return { told, since, reading }
}

/**
 * Gives copies that share a side file the latest stars, colour and pick. They are a RAW file and its JPEG, which lie in
 * two folders of the shoot. Crop, rotation and time stay with the picture for which they were decided. The side file
 * holds those of the RAW file, or else those of a JPEG with the same frame.
 */
function shareLatest(copies: CopyOfShot[]): void {
  for (const what of ['rating', 'label', 'pick'] as const) {
    const times = copies.map(({ told, since }) => since[what] ?? (told[what] === undefined ? -1 : 0))
    const latest = Math.max(...times)
    const { [what]: decision } = copies[times.indexOf(latest)]!.told
    const time = latest < 0 ? undefined : latest // what only a JPEG says has no time, but the others need it
    for (const copy of copies) {
      Object.assign(copy.told, { [what]: decision })
      copy.since[what] = time
    }
  }
  const main = copies.find(({ path }) => isRaw(path)) ?? copies[0]!
  const beside = { ...main, told: { ...main.told }, since: { ...main.since } }
  for (const what of OF_PICTURE) {
    if (main.told[what] !== undefined || main.since[what] !== undefined) continue
    const isFor = ({ source }: CopyOfShot) => what === 'taken' || showsFrameOf(main.source, source)
    const decided = copies.find(copy => copy.since[what] !== undefined && isFor(copy))
    Object.assign(beside.told, { [what]: decided?.told[what] })
    beside.since[what] = decided?.since[what]
  }
  for (const copy of copies) copy.beside = beside
}
