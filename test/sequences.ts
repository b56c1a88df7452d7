import { cp, mkdir, readFile, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import sharp from 'sharp'
import type { MetadataPatch } from '../platform/engine/contract.ts'
import { isRaw } from '../platform/engine/pictures/read/extension.ts'
import { kindOf } from '../platform/engine/prints/known.ts'
import type { PhotographOfImage } from '../platform/engine/sidecars/tasks.ts'
import { jpegFile, rawFile } from './camera.ts'
import { type Order, runFromTerminal, type Trial } from './everyOrder.ts'
import { randomFrom, textOf, withMetadata } from './markedShoot.ts'
import { namesOf, openQuickEngine, type QuickEngine, type Shown } from './quickEngine.ts'

/**
 * Sequences: everything that other programs do to photographs, in every order. Of three photographs, the first has five stars,
 * the second is a reject, and nothing is decided about the third. After each step the folder is looked at. Does each photograph
 * still have what was decided about it, and nothing else?
 */
interface Kind {
  types: ('JPG' | 'NEF')[]
  /** How exactly the files tell when they were taken, or that all, or only the last two, were taken in one second. */
  times: 'fractions' | 'seconds' | 'one second' | 'two in one second'
  /** Whether each photograph has got a star before: in its JPEG, or in the side file of its RAW file. */
  hasStars: boolean
  /** Whether the photographer refreshes the shoot after each step. If not, the engine looks at the folder by itself. */
  refreshes: boolean
}
const KINDS = new Map<string, Kind>()
for (const types of [['JPG'], ['NEF'], ['JPG', 'NEF']] as Kind['types'][])
  for (const times of ['fractions', 'seconds', 'one second', 'two in one second'] as const)
    for (const hasStars of [false, true])
      for (const refreshes of [false, true]) {
        const name = [types.join('+'), times, hasStars ? 'with stars' : [], refreshes ? 'refreshed' : []]
        KINDS.set(name.flat().join(', '), { types, times, hasStars, refreshes })
      }

/** Sequences after which nobody can tell from the files which photograph is which, or what was decided last. */
const UNDECIDABLE: ((steps: string, kind: Kind) => boolean)[] = [
  // The star that it had before culling comes back with its metadata, as if another program had just given it.
  (steps, { hasStars }) => hasStars && /(\d) retouched without metadata.*, \1 retouched(,|$)/.test(steps),
  // The reject may be meant for the converted file, which has taken it over meanwhile.
  steps => /2 converted into a folder.*2 deleted.*2 put back/.test(steps),
  // Its side file, which is copied with it, tells that it is a reject.
  steps => /all moved into a folder here.*2 copied/.test(steps),
  // The copy has stars of its own, so it may be wanted in place of the reject.
  (steps, { hasStars }) =>
    /2 replaced by its copy/.test(steps) && (hasStars || /2 rated where it was copied/.test(steps)),
  // The copy's side file still tells the former star, and is younger than the decision.
  (steps, { types, hasStars }) =>
    hasStars &&
    types.includes('NEF') &&
    /1 copied.*all moved into a folder here, 1 (deleted|replaced by its copy)/.test(steps),
  // The two that are left look like halves of a pair, each with its own decisions.
  steps => /1 retouched and put aside, 1 without its JPEG, 1 deleted/.test(steps),
  // All were taken in one second, and the names tell something else by now.
  (steps, { times }) =>
    times === 'one second' &&
    /converted into a folder.*(renamed|changed names).*(deleted|RAW file|converted)/.test(steps),
]

// ------------------------------------------------------------------------------------------ the files

interface File {
  /** The number of its photograph. */
  number: number
  type: string
  content: Buffer
  /** The photograph's own file, a copy of it or one that was converted, or something else that was made of it. */
  is: 'own' | 'copy' | 'made'
  /** Whether it was rated as a photograph of its own. */
  isRated?: true
}
const pathOf = (name: string) => name.slice(0, name.lastIndexOf('.'))

const BEGINNING = Date.UTC(2026, 4, 16, 13)
const momentOf = ({ times }: Kind, number: number) => {
  const second = times === 'one second' ? 0 : times === 'two in one second' ? Math.min(2, number) : number
  return BEGINNING + 7000 * second + (times === 'fractions' ? 10 * number : 0)
}
const tagsOf = (kind: Kind, number: number) => ({
  capturedAt: momentOf(kind, number),
  orientation: 1,
  camera: 'Camera',
  serial: '1',
  lens: '35mm',
})

const pictures = new Map<string, Promise<Buffer>>()
/** Returns a picture of noise: another one for each name. */
function pictureOf(name: string): Promise<Buffer> {
  if (!pictures.has(name)) {
    const random = randomFrom([...name].reduce((seed, letter) => (31 * seed + letter.charCodeAt(0)) | 0, 0))
    const noise = { raw: { width: 40, height: 30, channels: 3 as const } }
    const pixels = Buffer.from(Array.from({ length: 40 * 30 * 3 }, () => random.below(256)))
    pictures.set(name, sharp(pixels, noise).jpeg({ quality: 90 }).toBuffer())
  }
  return pictures.get(name)!
}

/** The stars that are given to a copy, or to something else that was made of a photograph. */
const OF_COPY = 2

/** What a sequence remembers of its files. */
interface State {
  files: Map<string, File>
  bin: [name: string, file: File][]
  /** The stars that were given here last. */
  stars: number[]
  /** Whose own RAW file or JPEG was away: "2 RAW". Its copies may have become rejects then. */
  wereAway: Set<string>
  /** How often a JPEG was saved anew. */
  saved: number
}

class Sequence implements Order {
  readonly state: State
  readonly kind: Kind
  readonly engine: QuickEngine

  constructor(kind: Kind, engine: QuickEngine, state?: State) {
    this.kind = kind
    this.engine = engine
    this.state = state ?? { files: new Map(), bin: [], stars: [0, 5, 0, 0], wereAway: new Set(), saved: 0 }
  }
  close = () => this.engine.close()

  async begin(): Promise<void> {
    await this.#shoot()
    await this.engine.look(true)
    const [first, second] = [1, 2].map(number => this.kind.types.map(type => `IMG_${number}.${type}`))
    await this.#rate(first!, 5)
    await this.engine.decide(second!, { hide: true })
  }
  #rate = (names: string[], stars: number) =>
    this.engine.decide(names, { rating: String(stars) as MetadataPatch['rating'] })

  async #shoot(): Promise<void> {
    for (const number of [1, 2, 3]) {
      if (this.kind.hasStars && this.kind.types.includes('NEF')) {
        const content = Buffer.from(textOf({ rating: '1' }))
        await this.#write(`IMG_${number}.xmp`, { number, type: 'xmp', is: 'own', content }, momentOf(this.kind, number))
      }
      for (const type of this.kind.types) {
        const picture = await pictureOf(`${number}`)
        const tags = tagsOf(this.kind, number)
        const content = type === 'NEF' ? rawFile(picture, tags) : jpegFile(picture, tags)
        const isRated = this.kind.hasStars && type === 'JPG'
        const told = isRated ? withMetadata(content, { rating: '1' }) : content
        await this.#write(
          `IMG_${number}.${type}`,
          { number, type, is: 'own', content: told },
          momentOf(this.kind, number),
        )
      }
    }
  }

  /** Returns what other programs may do now. */
  steps(): Record<string, () => Promise<void>> {
    const steps: Record<string, () => Promise<void>> = {}
    for (const number of this.kind.times === 'two in one second' ? [2, 3] : [1, 2]) {
      const own = this.#ownOf(number)
      const others = [...this.state.files].filter(([, file]) => file.number === number && file.is !== 'own')
      const add = (what: string, work: () => Promise<void>) => {
        steps[`${number} ${what}`] = work
      }
      const move = async (to: (name: string) => string) => {
        for (const [name] of own) await this.#move(name, to(name))
      }
      const [main] = own
      if (main) {
        const names = own.map(([name]) => name)
        add('rated here', () => this.#rate(names, (this.state.stars[number] = 4)))
        add('renamed', () => move(name => join(dirname(name), `Smith_${number}${extname(name)}`)))
        add('sorted', () => move(name => `Best/${basename(name)}`))
        add('deleted', async () => {
          for (const [name] of own) await this.#delete(name)
        })
        const copy = async (to: (name: string) => string) => {
          for (const [name, file] of own) await this.#write(to(name), { ...file, is: 'copy' })
        }
        add('copied', () => copy(name => `${pathOf(name)} copy${extname(name)}`))
        add('copied into a folder', () => copy(name => `Copies/${basename(name)}`))
        const backups = others.filter(([, { is }]) => is === 'copy').map(([name]) => name)
        const typesOf = (names: string[]) => names.map(extname).sort().join()
        if (backups.length && typesOf(backups) === typesOf(names))
          add('replaced by its copy', async () => {
            for (const name of names) await this.#remove(name)
            for (const name of backups) {
              const to = names.find(own => extname(own) === extname(name))!
              await this.#move(name, to)
              this.state.files.get(to)!.is = 'own'
            }
          })
        const next = this.#ownOf(number + 1)
        const areWhole = [own, next].every(files => new Set(files.map(([name]) => pathOf(name))).size === 1)
        if (areWhole && own.length === next.length)
          add('has changed names with the next', () => this.#exchange(own, next))
        add('exported', () => this.#export(number, `${pathOf(main[0])}-Edit.jpg`))
        add('exported into a folder', () => this.#export(number, `Web/${basename(pathOf(main[0]))}.jpg`))
      }
      /** Notes that its copies show another picture by now. */
      const outdateCopies = (type: string) => {
        for (const [, file] of others) if (file.is === 'copy' && file.type === type) file.is = 'made'
      }
      const jpeg = own.find(([, { type }]) => type === 'JPG')
      if (jpeg) {
        const save = async (isBare: boolean) => {
          outdateCopies('JPG')
          const picture = await pictureOf(`${number} saved ${++this.state.saved}`)
          const whole = jpegFile(picture, tagsOf(this.kind, number))
          const content = isBare ? picture : this.kind.hasStars ? withMetadata(whole, { rating: '1' }) : whole
          await this.#write(jpeg[0], { ...jpeg[1], content })
        }
        add('retouched', () => save(false))
        if (!others.length && !this.state.saved)
          add('retouched and put aside', async () => {
            const original = `Originals/${basename(jpeg[0])}`
            await this.#move(jpeg[0], original)
            this.state.files.set(original, { ...jpeg[1], is: 'copy' })
            await save(false)
          })
        add('retouched without metadata', () => save(true))
      }
      const raw = own.find(([, { type }]) => type === 'NEF')
      const beside = own.filter(([, { type }]) => type === 'xmp')
      if (raw) {
        const dng = async (name: string): Promise<File> => {
          const content = rawFile(await pictureOf(`${number} ${name}`), tagsOf(this.kind, number))
          return { number, type: 'DNG', content, is: 'copy' }
        }
        add('converted', async () => {
          outdateCopies('NEF')
          const converted = await dng('converted')
          await this.#remove(raw[0])
          await this.#write(`${pathOf(raw[0])}.DNG`, { ...converted, is: 'own' })
        })
        add('converted into a folder', async () =>
          this.#write(`DNG/${basename(pathOf(raw[0]))}.dng`, await dng('converted')),
        )
        const converted = others.find(([name]) => name.startsWith('DNG/'))
        if (converted)
          add('replaced by what it was converted to', async () => {
            outdateCopies('NEF')
            await this.#remove(raw[0])
            await this.#move(converted[0], `${pathOf(raw[0])}.DNG`)
            converted[1].is = converted[1].isRated ? 'made' : 'own'
          })
        add('merged', async () => this.#write(`${pathOf(raw[0])}-HDR.dng`, { ...(await dng('merged')), is: 'made' }))
      }
      if (jpeg && raw) {
        if (pathOf(jpeg[0]) === pathOf(raw[0])) add('parted', () => this.#move(jpeg[0], `JPEG/${basename(jpeg[0])}`))
        add('without its JPEG', () => this.#delete(jpeg[0]))
        add('without its RAW file', async () => {
          for (const [name] of [raw, ...beside]) await this.#delete(name)
        })
      }
      if (this.state.bin.some(([, file]) => file.number === number))
        add('put back', async () => {
          for (const [name, file] of this.state.bin.splice(0))
            if (file.number !== number) this.state.bin.push([name, file])
            else await this.#write(name, file, momentOf(this.kind, number))
        })
      const [other] = others
      if (!other) continue
      add('rated where it was copied', () => {
        other[1].isRated = true
        return this.#rate([other[0]], OF_COPY)
      })
      add('without what was made of it', async () => {
        for (const [name] of others) await this.#remove(name)
      })
    }
    steps['all copied and the copies chosen and left'] = () => this.#chooseCopy()
    steps['all moved into a folder here'] = () => this.#moveAll()
    return steps
  }

  /** Copies all photographs with their decisions, as "Ship" does, and lets the shoot use the copies for a while. */
  async #chooseCopy(): Promise<void> {
    const { folder } = this.engine
    const copy = `${folder} copy`
    await cp(folder, copy, { recursive: true, preserveTimestamps: true })
    await this.#writeDecisions(copy, true)
    await this.engine.choose(copy)
    await this.engine.choose(folder)
    await rm(copy, { recursive: true })
  }

  /** Moves all photographs into a folder, as the viewer does: with their decisions beside them, and off the list. */
  async #moveAll(): Promise<void> {
    const { folder } = this.engine
    const photographs = await this.#writeDecisions(folder)
    for (const { name } of photographs) {
      const sideFile = `${pathOf(name)}.xmp`
      const content = await readFile(join(folder, sideFile)).catch(() => undefined) // there is none if nothing was decided
      if (content) this.state.files.set(sideFile, { ...this.state.files.get(name)!, type: 'xmp', content })
    }
    for (const name of [...this.state.files.keys()]) await this.#move(name, `All/${name}`)
    await this.engine.forget(photographs.map(({ image }) => image))
  }

  /** Writes what was decided about all photographs into a folder that has them, and returns them. */
  async #writeDecisions(folder: string, areForOthers = false): Promise<(PhotographOfImage & { name: string })[]> {
    const photographs = this.engine.images().flatMap(image => {
      const names = namesOf(image).filter(name => this.state.files.has(name) && !name.endsWith('.xmp'))
      const [name, ...others] = names.sort((one, other) => Number(isRaw(other)) - Number(isRaw(one)))
      return name
        ? { image: image.id, name, path: join(folder, name), others: others.map(other => join(folder, other)) }
        : []
    })
    const { failures } = await this.engine.sideFiles.writeDecisions(photographs, 'en', areForOthers)
    for (const { detail } of failures.values()) throw new Error(`Nothing can be written: ${detail}`)
    return photographs
  }

  #ownOf = (number: number) => [...this.state.files].filter(([, file]) => file.number === number && file.is === 'own')

  async #exchange(own: [string, File][], next: [string, File][]): Promise<void> {
    const [one, other] = [pathOf(own[0]![0]), pathOf(next[0]![0])]
    for (const [name] of own) await this.#move(name, `aside${extname(name)}`)
    for (const [name] of next) await this.#move(name, one + extname(name))
    for (const [name] of own) await this.#move(`aside${extname(name)}`, other + extname(name))
  }
  async #export(number: number, name: string): Promise<void> {
    const content = jpegFile(await pictureOf(`${number} exported`), tagsOf(this.kind, number))
    await this.#write(name, { number, type: 'jpg', is: 'made', content })
  }
  async #write(wanted: string, file: File, time?: number): Promise<void> {
    const name = this.state.files.get(wanted)?.number === file.number ? wanted : this.#free(wanted)
    const path = join(this.engine.folder, name)
    await mkdir(dirname(path), { recursive: true })
    await writeFile(path, file.content)
    if (time) await utimes(path, time / 1000, time / 1000)
    this.state.files.set(name, file)
  }
  async #move(from: string, wanted: string): Promise<void> {
    if (from === wanted) return
    const name = this.#free(wanted)
    await mkdir(dirname(join(this.engine.folder, name)), { recursive: true })
    await rename(join(this.engine.folder, from), join(this.engine.folder, name))
    this.state.files.set(name, this.state.files.get(from)!)
    this.state.files.delete(from)
  }
  async #delete(name: string): Promise<void> {
    this.state.bin.push([name, this.state.files.get(name)!])
    await this.#remove(name)
  }
  async #remove(name: string): Promise<void> {
    await rm(join(this.engine.folder, name))
    this.state.files.delete(name)
  }
  #free(wanted: string): string {
    let name = wanted
    while (this.state.files.has(name)) name = `${pathOf(name)}_${extname(name)}`
    return name
  }

  // ------------------------------------------------------------------------------------------ checking

  /** Returns what is wrong with the images that are shown. */
  async faults(): Promise<string[]> {
    await this.engine.look(this.kind.refreshes)
    const faults: string[] = []
    const shown = new Map<string, Shown>()
    for (const image of this.engine.images())
      for (const name of namesOf(image)) {
        if (shown.has(name)) faults.push(`${name} is listed twice`)
        shown.set(name, image)
      }
    for (const number of [1, 2, 3]) {
      const its = [...this.state.files].filter(([, file]) => file.number === number && file.type !== 'xmp')
      const own = its.filter(([, { is }]) => is === 'own')
      for (const kind of ['RAW', 'JPEG'])
        if (!own.some(([, { type }]) => kindOf(type) === kind)) this.state.wereAway.add(`${number} ${kind}`)
      const stars = this.state.stars[number]! || Number(!!this.kind.hasStars)
      const copies = its.filter(([, { is }]) => is === 'copy')
      for (const [name, { is, type }] of its) {
        const image = shown.get(name)
        const [rating, isReject] = [image?.rating ?? 0, !!image?.hide]
        const tell = (isRight: boolean, what: string) => isRight || faults.push(`${name} ${what}`)
        tell(!!image, 'is not listed')
        if (!image) continue
        if (is === 'own') {
          // If nothing was decided about it, it takes over what was decided about a copy that is deleted.
          const isTakenOver = rating === OF_COPY && !this.state.stars[number]
          tell(rating === stars || isTakenOver, `has ${rating} stars, not ${stars}`)
          tell(isReject === (number === 2), isReject ? 'is a reject' : 'is no reject')
        } else {
          tell(
            [0, 1, OF_COPY, 4, 5].includes(rating) && (number === 1 || rating !== 5),
            `has ${rating} stars of another one`,
          )
          const isOne = own.some(([other]) => shown.get(other) === image)
          const isConverted = number === 2 && is === 'copy' && this.state.wereAway.has(`${number} ${kindOf(type)}`)
          tell(!isReject || isOne || isConverted, 'is a reject')
        }
      }
      const areKept = its.some(([name]) => [stars, OF_COPY].includes(shown.get(name)?.rating ?? 0))
      const isLost = number === 1 && !own.length && copies.length && !areKept
      if (isLost) faults.push(`no copy of ${number} has its ${stars} stars`)
    }
    return faults
  }
}

export const trial: Trial<Kind> = {
  module: import.meta.url,
  kinds: KINDS,
  undecidable: UNDECIDABLE,
  open: (kind, home, state) => new Sequence(kind, openQuickEngine(home), state as State),
}
if (import.meta.main) await runFromTerminal(trial)
