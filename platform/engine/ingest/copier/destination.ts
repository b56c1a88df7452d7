import { hash } from 'node:crypto'
import { join } from 'node:path'
import { statSync } from '../../../disk.ts'
import { clockShift } from '../../../stamp.ts'
import { type Lying, lyingIn, plain } from '../../files/hand/onDisk.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import { readHead } from '../../pictures/read/captureTimes.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import { numbered } from './names.ts'

/** A photograph on a card that is to have a name here. */
export interface Guest {
  /** Its path on the card, without extension. */
  from: string
  files: PlannedFile[]
}
/** A photograph on its way into a plan. */
export interface Arriving extends Guest {
  path: string
  to: Destination
  /** Its path below the destination, if that is free. */
  wanted: string
  name?: string
  wasThere?: PlannedFile['wasThere']
}
interface Copy {
  name: string
  type: string
  written: number
}

/** A folder that photographs go to: what lies there, and the names that those of a plan get. */
export class Destination {
  readonly folder: string
  #lying: Map<string, Lying>
  #names: Set<string>
  /** Extensions of the photographs of the plan, by their names. */
  #given = new Map<string, string[]>()
  #bySize: Map<number, Copy[]> | undefined
  /** Of files that lie there: in a burst, each is compared with many. */
  #starts = new Map<string, Promise<string>>()

  constructor(folder: string, lying: Map<string, Lying>) {
    this.folder = folder
    this.#lying = lying
    this.#names = new Set(Array.from(lying.keys(), plain))
  }
  static async at(folder: string): Promise<Destination> {
    return new Destination(folder, await lyingIn(folder))
  }

  /** Files that lie there under a name. */
  typesOf(name: string): string[] {
    const { types, besides } = this.#lying.get(name) ?? { types: [], besides: [] }
    return [...types, ...besides]
  }

  /** The name stays with these files: also beside others that belong to the same photograph. */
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

  /** Where a copy lies under the photograph's own name. */
  findCopy(wanted: string, files: PlannedFile[]): string | undefined {
    for (const name of namesFrom(wanted, files)) {
      if (!this.#names.has(plain(name))) return undefined
      if (!this.#isGiven(name, files) && this.#hasCopy(name, files)) return this.give(name, files)
    }
    return undefined
  }

  /**
   * Where copies lie that have got other names since, in the order of the photographs of a card. Sizes and times are the
   * hint, the first bytes tell frames of a burst apart; all bytes are compared when it is copied.
   */
  async findRenamed(guests: Guest[]): Promise<(string | undefined)[]> {
    const sample = guests.slice(0, SAMPLE)
    const usual = this.#usualShift(sample)
    const alike = usual ? await Promise.all(sample.map(guest => this.#copiesOf(guest, usual))) : []
    const shift = alike.some(names => names.length) ? usual : 0
    const found: (string | undefined)[] = []
    for (let at = 0; at < guests.length; at += AT_ONCE) {
      const some = guests.slice(at, at + AT_ONCE)
      for (const [index, names] of (await Promise.all(some.map(guest => this.#copiesOf(guest, shift)))).entries()) {
        const { files } = some[index]!
        const name = names.find(name => !this.#isGiven(name, files))
        found.push(name && this.give(name, files))
      }
    }
    return found
  }

  async #copiesOf({ from, files }: Guest, shift: number): Promise<string[]> {
    const first = files.find(({ type }) => isPhotograph(type))
    const near = this.#like(first).filter(
      ({ name, type, written }) =>
        clockShift(written + shift, first!.written) === 0 &&
        type === first!.type &&
        !this.#isGiven(name, files) &&
        this.#hasCopy(name, files),
    )
    if (!near.length) return []
    const own = await startOf(`${from}.${first!.type}`)
    const starts = await Promise.all(near.map(({ name, type }) => this.#startOf(`${name}.${type}`)))
    return near.filter((_, at) => own && starts[at] === own).map(({ name }) => name)
  }

  #startOf(file: string): Promise<string> {
    const known = this.#starts.get(file) ?? startOf(join(this.folder, file))
    this.#starts.set(file, known)
    return known
  }

  /** By how much the clock has probably changed since these were copied. */
  #usualShift(guests: Guest[]): number {
    const counts = new Map<number, number>()
    for (const { files } of guests) {
      const first = files.find(({ type }) => isPhotograph(type))
      const shifts = new Set(this.#like(first).map(({ written }) => clockShift(written, first!.written)))
      for (const shift of shifts) if (!Number.isNaN(shift)) counts.set(shift, (counts.get(shift) ?? 0) + 1)
    }
    return [...counts].sort(([, one], [, other]) => other - one)[0]?.[0] ?? 0
  }

  #like(file: PlannedFile | undefined): Copy[] {
    if (!file) return []
    if (!this.#bySize) {
      this.#bySize = new Map()
      for (const [name, { types }] of this.#lying)
        for (const type of types.filter(isPhotograph)) {
          const { size = -1, mtimeMs: written = 0 } = lookAt(join(this.folder, `${name}.${type}`)) ?? {}
          const copy = { name, type, written }
          if (!this.#bySize.get(size)?.push(copy)) this.#bySize.set(size, [copy])
        }
    }
    return this.#bySize.get(file.size) ?? []
  }

  /** By sizes and times alone: the bytes are compared when it is copied. */
  #hasCopy(name: string, files: PlannedFile[]): boolean {
    const found = files.flatMap(file => {
      const facts = isPhotograph(file.type) && lookAt(join(this.folder, `${name}.${file.type}`))
      return facts ? facts.size === file.size && !Number.isNaN(clockShift(file.written, facts.mtimeMs)) : []
    })
    return found.length > 0 && found.every(Boolean)
  }
}
const SAMPLE = 50
const AT_ONCE = 32

const START = 64 * 1024
/** Tells its first bytes from others; nothing for one that cannot be read. */
const startOf = (file: string) =>
  readHead(file, START).then(
    start => hash('sha1', start),
    () => '',
  )

function* namesFrom(wanted: string, files: PlannedFile[]): Generator<string> {
  const types = files.map(({ type }) => type)
  for (let number = 0; ; number++) yield numbered(wanted, number, types)
}

/** Without a pause: for the many files of a card that takes a tenth of the time. */
export const lookAt = (file: string) => {
  try {
    return statSync(file)
  } catch {
    return undefined
  }
}
