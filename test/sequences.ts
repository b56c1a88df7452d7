import { mkdir, mkdtemp, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, dirname, extname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads'
import sharp from 'sharp'
import { answerImages } from '../platform/engine/answers/images.ts'
import type { MetadataPatch } from '../platform/engine/contract.ts'
import type { Engine } from '../platform/engine/engine.ts'
import { Events } from '../platform/engine/events.ts'
import { readCaptureTimes } from '../platform/engine/pictures/read/captureTimes.ts'
import { findPhotographs } from '../platform/engine/prints/folder.ts'
import { kindOf } from '../platform/engine/prints/known.ts'
import { Database } from '../platform/engine/records/database.ts'
import type { ImageRow } from '../platform/engine/records/images.ts'
import { type Project, Projects } from '../platform/engine/records/projects.ts'
import { discover, discoverMore } from '../platform/engine/scan/discover.ts'
import { readFiles } from '../platform/engine/scan/readFiles.ts'
import { folderContents } from '../platform/engine/scan/recognise.ts'
import { readShots } from '../platform/engine/scan/shots.ts'
import { jpegFile, rawFile } from './camera.ts'
import { randomFrom, textOf, withMetadata } from './markedShoot.ts'

/**
 * Sequences: everything that other programs do to photographs, in every order. Of three photographs, the first has five stars,
 * the second is a reject, and nothing is decided about the third. After each step the folder is looked at. Does each photograph
 * still have what was decided about it, and nothing else?
 */
interface Kind {
  types: ('JPG' | 'NEF')[]
  /** How exactly the files tell when they were taken, or that all were taken in one second. */
  times: 'fractions' | 'seconds' | 'one second'
  /** Whether each photograph has got a star before: in its JPEG, or in the side file of its RAW file. */
  hasStars: boolean
  /** Whether the photographer refreshes the shoot after each step. If not, the engine looks at the folder by itself. */
  refreshes: boolean
}
const KINDS = new Map<string, Kind>()
for (const types of [['JPG'], ['NEF'], ['JPG', 'NEF']] as Kind['types'][])
  for (const times of ['fractions', 'seconds', 'one second'] as const)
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
  // The copy has stars of its own, so it may be wanted in place of the reject.
  (steps, { hasStars }) =>
    /2 replaced by its copy/.test(steps) && (hasStars || /2 rated where it was copied/.test(steps)),
  // The two that are left look like halves of a pair, each with its own decisions.
  steps => /1 retouched and put aside, 1 without its JPEG, 1 deleted/.test(steps),
  // All were taken in one second, and the names tell something else by now.
  (steps, { times }) =>
    times === 'one second' &&
    /converted into a folder.*(renamed|changed names).*(deleted|RAW file|converted)/.test(steps),
]

interface Answer {
  count: number
  undecidable: number
  /** What is wrong, keyed by the shortest sequence that shows it. */
  wrong: [steps: string, faults: string[]][]
}

/** More threads hardly help, as they wait for the disk. */
const THREADS = 4

/** Tries all sequences of so many steps, in several threads. `after` may name the first steps: "1 copied, 1 renamed". */
export async function tryAll(name: string, steps: number, after = ''): Promise<Answer> {
  const kind = KINDS.get(name)
  const beginning = after.split(', ').filter(Boolean)
  const execArgv = ['--import', new URL('quickExiftool.ts', import.meta.url).href]
  const parts = Array.from({ length: THREADS }, async (_, part): Promise<Answer> => {
    const worker = new Worker(new URL(import.meta.url), { execArgv, workerData: { kind, steps, part, beginning } })
    return await new Promise((resolve, reject) => worker.on('message', resolve).on('error', reject))
  })
  const answers = await Promise.all(parts)
  const wrong = new Map(answers.flatMap(answer => answer.wrong))
  const sum = (what: 'count' | 'undecidable') => answers.reduce((sum, answer) => sum + answer[what], 0)
  return { count: sum('count'), undecidable: sum('undecidable'), wrong: [...wrong].sort() }
}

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
const momentOf = ({ times }: Kind, number: number) =>
  BEGINNING + (times === 'one second' ? 0 : 7000 * number) + (times === 'fractions' ? 10 * number : 0)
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

type Shown = Pick<ImageRow, 'id' | 'path' | 'types' | 'rating' | 'hide'>
const namesOf = ({ path, types }: Shown) => (JSON.parse(types) as string[]).map(type => `${path}.${type}`)

/** Gives stars to the images that have these files, as the photographer does. */
type Rate = (names: string[], stars: number) => Promise<void>

/** The stars that are given to a copy, or to something else that was made of a photograph. */
const OF_COPY = 2

class Sequence {
  readonly kind: Kind
  readonly folder: string
  readonly files = new Map<string, File>()
  readonly #bin: [name: string, file: File][] = []
  /** The stars that were given here last. */
  readonly stars = [0, 5, 0, 0]
  /** Whose own RAW file or JPEG was away: "2 RAW". Its copies may have become rejects then. */
  readonly wereAway = new Set<string>()
  readonly #rate: Rate
  #count = 0

  constructor(kind: Kind, folder: string, rate: Rate) {
    this.kind = kind
    this.folder = folder
    this.#rate = rate
  }

  async shoot(): Promise<void> {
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
    for (const number of [1, 2]) {
      const own = this.#ownOf(number)
      const others = [...this.files].filter(([, file]) => file.number === number && file.is !== 'own')
      const add = (what: string, work: () => Promise<void>) => {
        steps[`${number} ${what}`] = work
      }
      const move = async (to: (name: string) => string) => {
        for (const [name] of own) await this.#move(name, to(name))
      }
      const [main] = own
      if (main) {
        const names = own.map(([name]) => name)
        add('rated here', () => this.#rate(names, (this.stars[number] = 4)))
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
              this.files.get(to)!.is = 'own'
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
          const picture = await pictureOf(`${number} saved ${++this.#count}`)
          const whole = jpegFile(picture, tagsOf(this.kind, number))
          const content = isBare ? picture : this.kind.hasStars ? withMetadata(whole, { rating: '1' }) : whole
          await this.#write(jpeg[0], { ...jpeg[1], content })
        }
        add('retouched', () => save(false))
        if (!others.length && !this.#count)
          add('retouched and put aside', async () => {
            const original = `Originals/${basename(jpeg[0])}`
            await this.#move(jpeg[0], original)
            this.files.set(original, { ...jpeg[1], is: 'copy' })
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
      if (this.#bin.some(([, file]) => file.number === number))
        add('put back', async () => {
          for (const [name, file] of this.#bin.splice(0))
            if (file.number !== number) this.#bin.push([name, file])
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
    return steps
  }

  #ownOf = (number: number) => [...this.files].filter(([, file]) => file.number === number && file.is === 'own')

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
    const name = this.files.get(wanted)?.number === file.number ? wanted : this.#free(wanted)
    const path = join(this.folder, name)
    await mkdir(dirname(path), { recursive: true })
    await writeFile(path, file.content)
    if (time) await utimes(path, time / 1000, time / 1000)
    this.files.set(name, file)
  }
  async #move(from: string, wanted: string): Promise<void> {
    if (from === wanted) return
    const name = this.#free(wanted)
    await mkdir(dirname(join(this.folder, name)), { recursive: true })
    await rename(join(this.folder, from), join(this.folder, name))
    this.files.set(name, this.files.get(from)!)
    this.files.delete(from)
  }
  async #delete(name: string): Promise<void> {
    this.#bin.push([name, this.files.get(name)!])
    await this.#remove(name)
  }
  async #remove(name: string): Promise<void> {
    await rm(join(this.folder, name))
    this.files.delete(name)
  }
  #free(wanted: string): string {
    let name = wanted
    while (this.files.has(name)) name = `${pathOf(name)}_${extname(name)}`
    return name
  }

  // ------------------------------------------------------------------------------------------ checking

  /** Returns what is wrong with the images that are shown. */
  faults(images: Shown[]): string[] {
    const faults: string[] = []
    const shown = new Map<string, Shown>()
    for (const image of images)
      for (const name of namesOf(image)) {
        if (shown.has(name)) faults.push(`${name} is listed twice`)
        shown.set(name, image)
      }
    for (const number of [1, 2, 3]) {
      const its = [...this.files].filter(([, file]) => file.number === number && file.type !== 'xmp')
      const own = its.filter(([, { is }]) => is === 'own')
      for (const kind of ['RAW', 'JPEG'])
        if (!own.some(([, { type }]) => kindOf(type) === kind)) this.wereAway.add(`${number} ${kind}`)
      const stars = this.stars[number]! || Number(!!this.kind.hasStars)
      const copies = its.filter(([, { is }]) => is === 'copy')
      for (const [name, { is, type }] of its) {
        const image = shown.get(name)
        const [rating, isReject] = [image?.rating ?? 0, !!image?.hide]
        const tell = (isRight: boolean, what: string) => isRight || faults.push(`${name} ${what}`)
        tell(!!image, 'is not listed')
        if (!image) continue
        if (is === 'own') {
          // If nothing was decided about it, it takes over what was decided about a copy that is deleted.
          const isTakenOver = rating === OF_COPY && !this.stars[number]
          tell(rating === stars || isTakenOver, `has ${rating} stars, not ${stars}`)
          tell(isReject === (number === 2), isReject ? 'is a reject' : 'is no reject')
        } else {
          tell(
            [0, 1, OF_COPY, 4, 5].includes(rating) && (number === 1 || rating !== 5),
            `has ${rating} stars of another one`,
          )
          const isOne = own.some(([other]) => shown.get(other) === image)
          const isConverted = number === 2 && is === 'copy' && this.wereAway.has(`${number} ${kindOf(type)}`)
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

// ------------------------------------------------------------------------------------------ trying them

interface Part {
  kind: Kind
  steps: number
  beginning: string[]
  part: number
}
async function tryPart({ kind, steps, beginning, part }: Part): Promise<Answer> {
  const home = await mkdtemp(join(tmpdir(), 'sequences-'))
  const database = new Database(join(home, 'data.db'))
  const events = new Events()
  const projects = new Projects(database, events)
  const tasks = { findPhotographs, folderContents, readCaptureTimes, readShots }
  const workshop = {
    beside: (task: keyof typeof tasks, given: never) => tasks[task](given),
    firstScreen() {},
  }
  const previews = { forget() {}, forgetCover() {} }
  const engine = { database, events, projects, workshop, previews } as unknown as Engine
  const signal = new AbortController().signal
  const { bulkUpdateMetadata } = answerImages(engine)

  const imagesOf = ({ id }: Project) =>
    database.all<Shown>(
      'select id, path, types, rating, hide from images where project = ? and gone = 0 order by path',
      id,
    )
  /** Runs a sequence. Returns what may happen next, or what is wrong. */
  async function run(names: string[]): Promise<{ next: string[] } | { faults: string[] }> {
    const folder = await mkdtemp(join(home, 'shoot-'))
    const project = projects.create(undefined, { name: '', path: folder }, {})
    const scan = { engine, project, signal }
    const decide = async (names: string[], attributes: MetadataPatch) => {
      const has = (image: Shown) => namesOf(image).some(name => names.includes(name))
      const data = imagesOf(project)
        .filter(has)
        .map(({ id }) => ({ type: 'metadata' as const, id, attributes }))
      await bulkUpdateMetadata!({ params: { project: project.id }, body: { data } } as never, undefined as never)
    }
    const rate: Rate = (names, stars) => decide(names, { rating: String(stars) as MetadataPatch['rating'] })
    const sequence = new Sequence(kind, folder, rate)
    await sequence.shoot()
    await discover(scan, 0)
    await readFiles(scan)
    const [first, second] = [1, 2].map(number => kind.types.map(type => `IMG_${number}.${type}`))
    await rate(first!, 5)
    await decide(second!, { hide: true })
    let faults: string[] = []
    for (const name of names) {
      await sleep(2) // nobody decides and saves in one moment
      await sequence.steps()[name]!()
      if (kind.refreshes) await discover(scan, 0)
      else await discoverMore(scan)
      await readFiles(scan)
      faults = sequence.faults(imagesOf(project))
      if (faults.length) break
    }
    projects.remove(project)
    await rm(folder, { recursive: true })
    return faults.length ? { faults } : { next: Object.keys(sequence.steps()) }
  }

  const answer: Answer = { count: 0, undecidable: 0, wrong: [] }
  async function tryFrom(names: string[]): Promise<void> {
    const found = await run(names)
    if (names.length) answer.count++
    if ('faults' in found) {
      const steps = names.join(', ')
      if (UNDECIDABLE.some(isSo => isSo(steps, kind))) answer.undecidable++
      else answer.wrong.push([steps, found.faults])
    } else if (names.length < steps)
      for (const [at, name] of found.next.entries())
        if (names.length > beginning.length || at % THREADS === part) await tryFrom([...names, name])
  }
  await tryFrom(beginning)
  database.close()
  await rm(home, { recursive: true })
  return answer
}

if (!isMainThread && workerData?.kind) {
  parentPort!.postMessage(await tryPart(workerData))
  process.exit() // ExifTool is still open
} else if (import.meta.main) {
  const { values } = parseArgs({
    options: {
      steps: { type: 'string', default: '3' },
      kinds: { type: 'string', default: '' },
      after: { type: 'string', default: '' },
    },
  })
  for (const name of KINDS.keys().filter(name => name.startsWith(values.kinds))) {
    const { count, undecidable, wrong } = await tryAll(name, Number(values.steps), values.after)
    for (const [steps, faults] of wrong) console.log(`  ${steps}: ${faults.join('; ')}`)
    console.log(`${name}: ${wrong.length} of ${count} are wrong, ${undecidable} cannot be decided`)
  }
}
