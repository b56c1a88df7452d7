import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import type { IngestResource } from '../platform/engine/contract.ts'
import { copyingBy, projectOf } from './cards.ts'
import { photograph, type RunningEngine, startEngine } from './engine.ts'

/**
 * A card is copied into a shoot, with two backups. When half of it has arrived, and one of the backup disks does not
 * answer yet, anything can happen, in any order. Once all disks are there and answer, each photograph must be in the
 * shoot and in both backups. Only after a disk was full may some be missing, and the page must have been told how many.
 */
const DISKS = ['card', 'shoot', 'quick', 'slow']
const BACKUPS = ['quick', 'slow']
const CARDS = { card: ['1/A', '1/B', '1/C', '2/D', '2/E', '2/F'], second: ['G', 'H'] }

/** What has not happened by then never will. */
const LIMIT_MS = 120_000

class Order {
  readonly engine: RunningEngine
  readonly cards: ReturnType<typeof copyingBy>
  readonly home: string
  project = ''
  /** Whether the second half of the card is still to come. */
  isArriving = true
  readonly away = new Set<string>()
  readonly done = new Set<string>()

  constructor(engine: RunningEngine) {
    this.engine = engine
    this.cards = copyingBy(() => engine)
    this.home = this.cards.begin() // the same for each order, so that the engine's processes can go on
  }

  async begin(): Promise<void> {
    await rm(this.home, { recursive: true, force: true })
    for (const [card, names] of Object.entries(CARDS))
      for (const name of names) await this.cards.write({ [`${card}/${name}.JPG`]: await pictureOf(name) })
    for (const disk of DISKS) await mkdir(join(this.home, disk, 'photographs'), { recursive: true })
    await this.#mount()
    await this.#trouble('card/2', 'slow')
    await this.#trouble('slow', 'slow')
    await this.#copy('card')
    await this.#until(async () => (await this.#lying('quick')).length === 3)
  }

  /** Returns what may happen next. */
  steps(): Record<string, () => Promise<void>> {
    const steps: Record<string, () => Promise<void>> = {}
    const add = (name: string, isPossible: boolean, step: () => Promise<unknown>) => {
      if (isPossible && !this.done.has(name)) steps[name] = () => step().then(() => void this.done.add(name))
    }
    const isListed = !this.done.has('off the list')
    const areAllThere = !this.away.size
    for (const disk of DISKS) {
      add(`${disk} is back`, this.away.has(disk), () => this.#putBack(disk))
      add(`${disk} goes`, !this.away.has(disk), async () => {
        await rename(join(this.home, disk), join(this.home, `${disk} pulled`))
        this.away.add(disk)
        await this.#mount()
        if (disk === 'card' || disk === 'shoot') await this.#endCopying()
      })
    }
    add('slow answers', true, () => this.#trouble('slow', 'slow', false))
    add('quick was full', areAllThere && this.isArriving, async () => {
      await this.#trouble('quick', 'full')
      await this.#endCopying()
      await this.#until(async () => !!this.#told()?.failed_files)
      await this.#trouble('quick', 'full', false)
    })
    add('shoot was full', areAllThere, async () => {
      await this.#trouble('shoot', 'full')
      await this.#endCopying()
      await this.#trouble('shoot', 'full', false)
    })
    add('killed', true, async () => {
      this.isArriving = false
      await this.engine.kill()
      await this.engine.start()
      await this.#mount()
    })
    add('resumed', isListed, () => this.#resume())
    add('second card', isListed && areAllThere, async () => {
      await this.#endCopying()
      await this.#copy('second')
      await this.#endCopying()
    })
    add('message closed', this.done.has('quick was full') && this.done.has('slow answers') && areAllThere, async () => {
      await this.#until(async () => ['CompletedWithErrors', 'Failed'].includes(this.#told()?.status ?? ''))
      await this.engine.ask('markBackupRead', { params: { project: this.project } })
    })
    add('renamed', !this.away.has('shoot'), async () => {
      const folder = join(this.home, 'shoot/photographs')
      const names = (await readdir(folder)).filter(name => !name.startsWith('.'))
      for (const name of names) await rename(join(folder, name), join(folder, `Wedding ${name}`))
    })
    add('off the list', isListed, async () => {
      await this.#endCopying()
      await this.engine.ask('deleteProject', { params: { project: this.project } })
    })
    return steps
  }

  /** Returns what is wrong after all disks are there and answer. */
  async faults(): Promise<string[]> {
    for (const disk of this.away) await this.#putBack(disk)
    const isListed = !this.done.has('off the list')
    if (isListed) await this.#until(() => this.#resume())
    const eventsBefore = this.engine.events.length
    await this.#trouble('slow', 'slow', false)
    const ordered = [...CARDS.card, ...(this.done.has('second card') ? CARDS.second : [])]
    const arrived = await this.#lying('shoot')
    const lost = ordered.filter(name => !arrived.includes(name))
    if (isListed && lost.length) return [`The shoot lacks ${lost}`]
    let fault = ''
    const isRight = async () => {
      const { status, failed_files, at = 0 } = this.#told() ?? {}
      const lacking = (await Promise.all(BACKUPS.map(backup => this.#lacking(backup)))).flat()
      fault = `"${status}, ${failed_files} missing", but the backups lack ${lacking.join() || 'nothing'}`
      if (status === 'Complete' && lacking.length && at >= eventsBefore)
        throw new Error('The photographer formats the card')
      return (
        status !== 'Copying' && failed_files === lacking.length && (!failed_files || this.done.has('quick was full'))
      )
    }
    return await this.#until(isRight).then(
      () => [],
      () => [fault],
    )
  }

  async end(): Promise<void> {
    await this.engine.ask('deleteProject', { params: { project: this.project } })
    await this.engine.ask('markBackupRead', { params: { project: this.project } })
  }

  // ------------------------------------------------------------------------------------------ copying

  async #copy(card: keyof typeof CARDS): Promise<void> {
    const order = {
      destination: join(this.home, 'shoot/photographs'),
      backup_destinations: BACKUPS.map(backup => join(this.home, backup, 'photographs')),
    }
    const photographs = CARDS[card].map(name => `${card}/${name}`)
    const { status, project } = await this.cards.ingest(photographs, order, [card], this.project)
    if (status !== 200) throw new Error(`The card cannot be copied: ${status}`)
    this.project = project
  }
  /** Waits until everything has arrived, or copying was interrupted. */
  async #endCopying(): Promise<void> {
    this.isArriving = false
    await this.#trouble('card/2', 'slow', false)
    await this.#until(async () => !(await this.#statuses()).includes('Copying'))
    await this.#open()
  }
  /** Returns whether everything has arrived. */
  async #resume(): Promise<boolean> {
    if ((await this.#statuses()).includes('Interrupted')) await this.cards.resume(this.project)
    await this.#endCopying()
    return !(await this.#statuses()).includes('Interrupted')
  }
  /** Takes copies that are complete off the list, as the page does once it has opened the shoot. */
  async #open(): Promise<void> {
    for (const { id, attributes } of await this.#ingests())
      if (attributes.status === 'Complete')
        await this.engine.ask('deleteIncompleteIngestion', { params: { ingest: id } })
  }
  #statuses = async () => (await this.#ingests()).map(({ attributes }) => attributes.status)
  async #ingests(): Promise<IngestResource[]> {
    const { body } = await this.engine.ask('getIncompleteIngestions', {})
    return body.data.filter(ingest => projectOf(ingest) === this.project)
  }
  /** Returns what the page was told last about the backups. */
  #told() {
    const news = this.engine.events.map((event, at) => ({ ...event, at }))
    const last = news.findLast(
      ({ name, document }) => name === 'ingest_backup_status_changed' && document.data.id === this.project,
    )
    return last?.name === 'ingest_backup_status_changed' ? { ...last.document.data.attributes, at: last.at } : undefined
  }

  // ------------------------------------------------------------------------------------------ disks

  async #putBack(disk: string): Promise<void> {
    await rename(join(this.home, `${disk} pulled`), join(this.home, disk))
    this.away.delete(disk)
    await this.#mount()
  }
  #mount = () => this.cards.mountAll(DISKS.filter(disk => !this.away.has(disk)))

  /** See `troubledDisks.ts`. */
  async #trouble(disk: string, trouble: 'slow' | 'full', isSo = true): Promise<void> {
    const file = join(this.home, `${disk} is ${trouble}`)
    if (isSo) await writeFile(file, '')
    else await rm(file, { force: true })
  }
  async #lacking(backup: string): Promise<string[]> {
    const there = await this.#lying(backup)
    return (await this.#lying('shoot')).filter(name => !there.includes(name))
  }
  /** Returns the names that the photographs on a disk had on their card. Only their bytes count. */
  async #lying(disk: string): Promise<string[]> {
    const folder = join(this.home, disk, 'photographs')
    const names = (await readdir(folder)).filter(name => !name.startsWith('.'))
    const contents = await Promise.all(names.map(name => readFile(join(folder, name), 'latin1')))
    return contents.map(content => nameOf.get(content) ?? 'a damaged one')
  }
  async #until(isSo: () => Promise<boolean>): Promise<void> {
    for (const end = Date.now() + LIMIT_MS; !(await isSo()); await sleep(20))
      if (Date.now() > end) throw new Error(`This never happened: ${isSo}`)
  }
}

const pictures = new Map<string, Promise<Buffer>>()
const nameOf = new Map<string, string>()
async function pictureOf(name: string): Promise<Buffer> {
  if (!pictures.has(name)) pictures.set(name, photograph())
  const picture = await pictures.get(name)!
  nameOf.set(picture.toString('latin1'), name)
  return picture
}

// ------------------------------------------------------------------------------------------ trying them

const ENGINES = 4
const NODE_OPTIONS = ['troubledDisks.ts', 'withoutModels.ts'].map(name => `--import=${new URL(name, import.meta.url)}`)

/** Tries all orders of so many steps. `after` may name the first steps: "card goes, killed". */
export async function tryAll(count: number, after = ''): Promise<{ tried: number; wrong: Record<string, string[]> }> {
  const wrong: Record<string, string[]> = {}
  let tried = 0
  let orders = [after.split(', ').filter(Boolean)]
  let longer: string[][] = []

  async function run(steps: string[], engine: RunningEngine): Promise<string[]> {
    const order = new Order(engine)
    await order.begin()
    for (const step of steps) await order.steps()[step]!()
    if (steps.length < count) longer.push(...Object.keys(order.steps()).map(next => [...steps, next]))
    const faults = await order.faults()
    await order.end()
    return faults
  }
  async function work(): Promise<void> {
    let engine = await start()
    for (let steps = orders.pop(); steps; steps = orders.pop()) {
      const faults = await run(steps, engine).catch(error => [String(error)])
      tried++
      if (!faults.length) continue
      wrong[steps.join(', ')] = faults
      await engine.end()
      engine = await start()
    }
    await engine.end()
  }
  for (; orders.length; orders = longer, longer = [])
    await Promise.all(Array.from({ length: Math.min(ENGINES, orders.length) }, work))
  return { tried, wrong }
}
const start = () => startEngine({ NODE_OPTIONS: NODE_OPTIONS.join(' ') })

if (import.meta.main) {
  const { values } = parseArgs({ options: { steps: { type: 'string', default: '2' }, after: { type: 'string' } } })
  const { tried, wrong } = await tryAll(Number(values.steps), values.after)
  for (const [steps, faults] of Object.entries(wrong)) console.log(`  ${steps}: ${faults.join('; ')}`)
  console.log(`${Object.keys(wrong).length} of ${tried} orders are wrong`)
}
