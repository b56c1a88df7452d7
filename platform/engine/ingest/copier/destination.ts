import { basename, extname, join } from 'node:path'
import { isSameFile } from '../../../stamp.ts'
import { isSettingsFile } from '../../contract.ts'
import { type ImageFiles, imageFilesIn, plain } from '../../files/fileWorker/imageFiles.ts'
import { atOnce } from '../../folders/atOnce.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import type { Noted } from '../../prints/folder.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import { ArrivedPhotographs } from './duplicates.ts'
import { numberedPath, statOf } from './names.ts'

/** A photograph on a card that needs a name in the destination. */
interface CardPhotograph {
  /** Its path on the card, without extension. */
  from: string
  files: PlannedFile[]
}
/** A photograph that is being planned. */
export interface ArrivingPhotograph extends CardPhotograph {
  path: string
  to: Destination
  /** Its path relative to the destination, if that is free. */
  wanted: string
  name?: string
  wasThere?: PlannedFile['wasThere']
}

/** A destination folder, with the files in it and the names that a plan has assigned. */
export class Destination {
  readonly folder: string
  #lying: Map<string, ImageFiles>
  #names: Set<string>
  /** Extensions of the planned photographs, keyed by name. */
  #given = new Map<string, string[]>()
  #noted: Noted

  constructor(folder: string, lying: Map<string, ImageFiles>, noted: Noted) {
    this.folder = folder
    this.#lying = lying
    this.#noted = noted
    this.#names = new Set(Array.from(lying).flatMap(([name, files]) => (isTaken(files) ? plain(name) : [])))
  }
  static async at(folder: string, noted: Noted): Promise<Destination> {
    return new Destination(folder, await imageFilesIn(folder), noted)
  }

  /** Returns the extensions of the files with this name. */
  typesOf(name: string): string[] {
    const { types, besides } = this.#lying.get(name) ?? { types: [], besides: [] }
    return [...types, ...besides]
  }

  /** Reserves the name for these files. Other files of the same photograph can share it. */
  give(name: string, files: PlannedFile[]): string {
    const types = files.map(({ type }) => type)
    this.#given.set(plain(name), [...(this.#given.get(plain(name)) ?? []), ...types])
    return name
  }
  #isGiven(name: string, files: PlannedFile[]): boolean {
    return !!this.#given.get(plain(name))?.some(type => files.some(file => file.type === type))
  }

  freeName(wanted: string, files: PlannedFile[]): string {
    for (const name of namesFrom(wanted, files))
      if (!this.#names.has(plain(name)) && !this.#given.has(plain(name))) return this.give(name, files)
    return wanted
  }

  /** Returns the name of a copy that has kept the photograph's own name. */
  findCopy(wanted: string, files: PlannedFile[]): string | undefined {
    for (const name of namesFrom(wanted, files)) {
      if (!this.#names.has(plain(name))) return undefined
      if (!this.#isGiven(name, files) && this.#hasCopy(name, files)) return this.give(name, files)
    }
    return undefined
  }

  /**
   * Returns the names of copies that were renamed or written into since, in the order of `photographs`. Cards are slow:
   * if none of a few photographs has been here before, the others are not read, even if another camera has used the
   * same names.
   */
  async findRenamed(photographs: CardPhotograph[]): Promise<(string | undefined)[]> {
    const lying = Array.from(this.#lying, ([path, { types }]) => ({ path, types }))
    const arrived = await ArrivedPhotographs.of(this.folder, lying, this.#noted)
    const found = new Map<number, string[]>()
    const look = async (at: number) => {
      const { from, files } = photographs[at]!
      const type = files.find(({ type }) => isPhotograph(type))?.type
      const likely = type ? await arrived.findLikely(`${from}.${type}`) : []
      const its = likely.filter(({ file }) => extname(file) === `.${type}`)
      const names = its.map(({ file }) => basename(file, extname(file)))
      found.set(at, names)
    }
    const all = [...photographs.keys()]
    const hasNameHere = (at: number) => this.#names.has(plain(basename(photographs[at]!.from)))
    const marks = new Set(arrived.hasPrints ? [...someOf(all), ...someOf(all.filter(hasNameHere))] : [])
    await atOnce(
      all.filter(at => marks.has(at) || arrived.mayHaveAll(photographs[at]!.files)),
      look,
    )
    if (arrived.hasPrints && [...found.values()].some(names => names.length))
      await atOnce(
        all.filter(at => !found.has(at)),
        look,
      )
    return photographs.map(({ files }, at) => {
      const name = found.get(at)?.find(name => !this.#isGiven(name, files))
      return name && this.give(name, files)
    })
  }

  /** Compares only sizes and times. The bytes are compared during copying. */
  #hasCopy(name: string, files: PlannedFile[]): boolean {
    const found = files.flatMap(file => {
      const facts = isPhotograph(file.type) && statOf(join(this.folder, `${name}.${file.type}`))
      return facts ? isSameFile(facts, { size: file.size, mtimeMs: file.written }) : []
    })
    return found.length > 0 && found.every(Boolean)
  }
}
/** Settings of a developing program alone do not take a name: they were left behind by the photograph that comes again. */
const isTaken = ({ types, besides }: ImageFiles) =>
  types.length > 0 || besides.some(type => !isSettingsFile(extname(type).slice(1)))

/** Returns a sample that shows whether the card has been here before. */
const someOf = (photographs: number[]) =>
  photographs.filter((_, at) => at % Math.ceil(photographs.length / MARKS) === 0)
const MARKS = 64

function* namesFrom(wanted: string, files: PlannedFile[]): Generator<string> {
  const types = files.map(({ type }) => type)
  for (let number = 0; ; number++) yield numberedPath(wanted, number, types)
}
