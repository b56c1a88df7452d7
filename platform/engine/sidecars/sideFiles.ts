import { extname } from 'node:path'
import { isAway, photographsOf, withSideFile } from '../../stamp.ts'
import { TaskProcess } from '../../taskProcess.ts'
import type { Crop } from '../contract.ts'
import { onDisk } from '../files/hand/onDisk.ts'
import type { Failure } from '../files/problems.ts'
import { cropToTell, turnToTell } from '../pictures/toldTurn.ts'
import { findImage, findImages, fullPath, type ImageRow, pathBelow, type Source } from '../records/images.ts'
import { findLeft, findLeftByStamp } from '../records/leftImages.ts'
import { isPhotograph } from '../scan/folder.ts'
import { stampOf } from '../scan/shots.ts'
import type { Tools } from '../scan/stage.ts'
import type { Decisions } from './decisions.ts'
import type { EditedPhotograph, EditOutcome, SideFileTasks } from './tasks.ts'

/** A photograph, or a copy of it, and the image that it belongs to. */
export interface Photograph {
  image: string
  path: string
}

/** Writes what the engine knows of photographs into the files beside them; never into the photographs themselves. */
export class SideFiles {
  readonly process = new TaskProcess<SideFileTasks>(new URL('process.ts', import.meta.url))
  /** Those that lie outside all projects, with the images that they are, or were copied from: what is known of these holds. */
  readonly copies = new Map<string, string>()
  readonly #tools: Pick<Tools, 'database' | 'projects'>

  constructor(tools: Pick<Tools, 'database' | 'projects'>) {
    this.#tools = tools
  }

  /** Gives those that could not be written. */
  async writeDecisions(photographs: Photograph[], language: string): Promise<Map<string, Failure>> {
    const { database } = this.#tools
    const failures = new Map<string, Failure>()
    const columns = `images.id, project, images.path, types, stamp, rating, color, tagged, hide, crop, turned, taken,
      rotation, source`
    const ids = photographs.map(({ image }) => image)
    const images = new Map(
      [...findLeft(database, ids), ...findImages(database, ids, columns)].map(image => [image.id, image]),
    )
    const known = photographs.filter(({ image, path }) => {
      if (images.has(image) && isPhotograph(extname(path).slice(1))) return true
      failures.set(image, { problem: 'missing', detail: 'This photograph is not known' })
      return false
    })
    const isOriginal = (image: ImageRow, path: string) =>
      fullPath(this.#tools.projects.get(image.project).attributes.path, image.path) === stemOf(path)
    const outcomes = await this.process.run(
      'writeDecisions',
      known.map(({ image: id, path }) => {
        const image = images.get(id)!
        const { types, stamp } = image
        const decisions = decisionsOf(image)
        // Where nothing was decided, a damaged side file is no hindrance.
        const isOnlyCompared = Object.values(decisions).every(decision => decision === null)
        return { image: id, path, decisions, isOnlyCompared, read: { types, stamp }, isCopy: !isOriginal(image, path) }
      }),
      language,
    )
    const begun: { image: ImageRow; type: string }[] = []
    for (const { image: id, path } of known) {
      const image = images.get(id)!
      const outcome = outcomes.get(id)
      if (!isOriginal(image, path)) this.copies.set(path, id)
      if (!outcome) continue
      if ('problem' in outcome) failures.set(id, outcome)
      else if (outcome.isNew && isOriginal(image, path)) begun.push({ image, type: outcome.type })
    }
    this.#noteBegun(begun)
    return failures
  }

  /** Only the crop, the stars and all else that was decided stay. */
  async writeEdits(photographs: EditedPhotograph[]): Promise<Map<string, EditOutcome>> {
    const outcomes = await this.process.run('writeEdits', photographs)
    const begun: { image: ImageRow; type: string }[] = []
    for (const [path, outcome] of outcomes) {
      const image = 'isNew' in outcome && outcome.isNew && !this.copies.has(path) && (await this.imageAt(path))
      if (image) begun.push({ image, type: outcome.type })
    }
    this.#noteBegun(begun)
    return outcomes
  }

  /** The image whose photograph lies there, or that of which it is a copy: copies keep size and time. */
  async imageAt(path: string, lying = onDisk()): Promise<ImageRow | undefined> {
    const { database } = this.#tools
    const known = this.#imageInShoot(path)
    if (known?.findings) return known
    const copied = this.copies.get(path)
    const original = copied && (findImage(database, copied) ?? this.#leftAt(path, findLeft(database, [copied])[0]))
    if (original || known) return original || known // the shoot that they are in by now may not have looked at it yet
    const { types } = await lying(stemOf(path))
    const stamp = await stampOf(types.map(type => ({ type, path: `${stemOf(path)}.${type}` })))
    if (isAway(stamp)) return undefined
    const stamps: [string, string] = [photographsOf(stamp), withSideFile(stamp)]
    return (
      database.get<ImageRow>('select * from images where stamp in (?, ?)', ...stamps) ??
      this.#leftAt(path, findLeftByStamp(database, stamps))
    )
  }

  #imageInShoot(path: string): ImageRow | undefined {
    const { database, projects } = this.#tools
    for (const { id, attributes } of projects.list()) {
      if (!path.startsWith(attributes.path)) continue
      const image = database.get<ImageRow>(
        'select * from images where project = ? and path = ? and gone = 0',
        id,
        pathBelow(attributes.path, stemOf(path)),
      )
      if (image) return image
    }
    return undefined
  }

  /** One that was moved is looked at where it lies now. */
  #leftAt(path: string, image: ImageRow | undefined): ImageRow | undefined {
    const project = this.#tools.projects.list().find(({ id }) => id === image?.project)
    return image && project && { ...image, path: pathBelow(project.attributes.path, stemOf(path)) }
  }

  /** Else the next look at the folder would read the photographs anew, as if others had changed them. */
  #noteBegun(begun: { image: ImageRow; type: string }[]): void {
    const { database } = this.#tools
    if (!begun.length) return
    database.note(() => {
      for (const { image, type } of begun) {
        const types = JSON.stringify([...JSON.parse(image.types), type].sort()) // as it will be found
        const stamp = image.stamp && withSideFile(image.stamp)
        database.run('update images set types = ?, stamp = ? where id = ?', types, stamp, image.id)
      }
    })
  }
}

const stemOf = (path: string) => path.slice(0, path.length - extname(path).length)
function decisionsOf({ rating, color, tagged, hide, crop, turned, taken, rotation, source }: ImageRow): Decisions {
  const stored = { ...(JSON.parse(source ?? '{}') as Partial<Source>), rotation }
  const chosen: Crop | null = crop && JSON.parse(crop)
  return {
    rating,
    color,
    tagged,
    hide,
    crop: chosen ? JSON.stringify(cropToTell(chosen, stored)) : crop,
    turned: turned && turnToTell(turned, stored),
    taken,
  }
}
