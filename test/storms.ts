import { cp, mkdir, readdir, rename } from 'node:fs/promises'
import { dirname, join, relative, resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { copyingBy } from './cards.ts'
import type { RunningEngine } from './engine.ts'
import {
  type Fault,
  type Made,
  MarkedShoot,
  type Photograph,
  pathOf,
  randomFrom,
  WRONGS,
  writeBeside,
} from './markedShoot.ts'
import { LOOK_MS, type Move, OtherProgram } from './otherProgram.ts'

/**
 * Storms: another program sorts, renames, tags, copies, retouches and deletes the photographs of a culled shoot. In
 * some storms, the photographer goes on working here meanwhile, and the engine is killed. In the end, each photograph
 * must still have what was decided about it.
 */

/** On a slow machine, a storm takes minutes while other tests run. */
export const LIMIT_MS = 600_000

type Start = (environment?: NodeJS.ProcessEnv) => Promise<RunningEngine>

/** Runs an engine without its models: what they find does not help to recognise photographs. */
async function withEngine<Answer>(start: Start, work: (engine: RunningEngine) => Promise<Answer>): Promise<Answer> {
  const engine = await start({ NODE_OPTIONS: `--import=${new URL('withoutModels.ts', import.meta.url)}` })
  const late = sleep(LIMIT_MS, undefined, { ref: false }).then(() => Promise.reject(new Error('It has no end')))
  return await Promise.race([work(engine), late]).finally(() => engine.end())
}

interface Outcome {
  faults: Map<Photograph, Fault>
  /** Whether the engine takes the folder for that of another shoot. */
  isRefused: boolean
  photographs: Photograph[]
  log: string[]
}

export const storm = (
  start: Start,
  seed: number,
  steps = 10,
  { hasPhotographer = seed % 4 === 0, hasCopies = seed % 5 < 2, isFramed = false } = {},
) =>
  withEngine(start, async (engine): Promise<Outcome> => {
    const random = randomFrom(seed)
    const shoot = new MarkedShoot(engine, random)
    const made = {
      count: 8 + random.below(17),
      types: random.one([['JPG'], [isFramed ? 'JPG' : 'DNG'], ['JPG', 'DNG'], ['JPG', 'DNG']] as const),
      isBurst: seed % 2 === 1,
      isFramed,
      sideFiles: random.below(3) === 0,
    }
    await shoot.shoot(made)
    await shoot.open()
    await shoot.cull()
    const program = new OtherProgram(shoot)
    const photographer = photographerAt(shoot)
    const pauses = {
      '': async () => {},
      ' ': async () => {},
      'the folder is read anew': () => shoot.refresh(),
      'a while': () => sleep(random.below(LOOK_MS)),
    }
    const log = [JSON.stringify(made)]
    const take = async (steps: Record<string, () => Promise<unknown>>) => {
      const step = random.one(Object.keys(steps))
      if (step.trim()) log.push(step)
      await steps[step]!()
    }
    for (let step = 0; step < steps; step++) {
      await take(program.steps)
      if (hasCopies) await take(program.keeping)
      await take(pauses)
      if (hasPhotographer) await take(photographer)
    }
    const isRefused = !(await shoot.refresh())
    return { faults: await shoot.faults([program.bin]), isRefused, photographs: shoot.photographs, log }
  })

function photographerAt(shoot: MarkedShoot) {
  const { engine, random } = shoot
  let count = 0
  const some = async () => random.some(await engine.images(shoot.project), 0.3)
  const giveNames = async () => {
    const images = await some()
    shoot.leave(images.map(({ attributes: { path } }) => relative(shoot.folder, path)))
    const named = images.map(({ id, attributes: { path } }) => ({
      type: 'asset' as const,
      id,
      attributes: { path: join(dirname(path), `Here_${++count}`) },
    }))
    await engine.ask('renameAssets', { body: { data: named } })
  }
  const kill = async (work?: Promise<void>) => {
    const ended = work?.catch(() => {}) // the killed engine does not answer
    await sleep(random.below(300))
    await engine.kill()
    await ended
    await engine.start()
    while ((await readdir(shoot.folder, { recursive: true })).some(name => name.endsWith('.moving'))) await sleep(50)
  }
  return {
    '': async () => {},
    'decided here': async () => {
      for (const image of await some()) {
        const photograph = await shoot.seen(image)
        if (photograph) await shoot.decide(image, shoot.decisionsFor(photograph))
      }
    },
    'undone here': async () => {
      for (const image of await some()) {
        const rating = (await shoot.seen(image))?.decided.rating.at(-2)
        if (rating !== undefined) await shoot.decide(image, { rating })
      }
    },
    'rejects deleted here': () => shoot.deleteRejects(),
    'new names given here': giveNames,
    'the engine killed': () => kill(),
    'the engine killed as it deletes rejects': () => kill(shoot.deleteRejects()),
    'the engine killed as it gives new names': () => kill(giveNames()),
  }
}

// ------------------------------------------------------------------------------------------ what photographers do

/** Returns what is wrong in the end, in words. */
type Story = (engine: RunningEngine) => Promise<string[]>
type Happens = (shoot: MarkedShoot, program: OtherProgram) => Promise<void>

const afterCulling =
  (made: Made, happens: Happens, cull = (shoot: MarkedShoot) => shoot.cull()): Story =>
  async engine => {
    const shoot = new MarkedShoot(engine, randomFrom(1))
    await shoot.shoot(made)
    await shoot.open()
    await cull(shoot)
    const program = new OtherProgram(shoot)
    await happens(shoot, program)
    const isRefused = !(await shoot.refresh())
    const lying = (await shoot.shots()).flatMap(({ files }) => files)
    const left = lying.filter(({ photograph }) => photograph.isDeleted && !photograph.either).length
    const faults = explained(await shoot.faults([program.bin]))
    return [isRefused ? REFUSED : [], left ? `${left} files of deleted photographs are still there` : [], faults].flat()
  }

/** Stops the engine during the work, so that it only sees the result, as it may on a busy machine. */
async function inOneGo({ engine }: MarkedShoot, work: () => Promise<void>): Promise<void> {
  engine.process.kill('SIGSTOP')
  await work().finally(() => engine.process.kill('SIGCONT'))
}

async function whileClosed({ engine }: MarkedShoot, work: () => Promise<void>): Promise<void> {
  await engine.kill()
  await work()
  await engine.start()
}

const PAIRS: Made = { count: 12, types: ['JPG', 'DNG'] }
const RAW: Made = { count: 12, types: ['NEF'] }

const converts =
  (name: string): Happens =>
  async (shoot, program) => {
    const originals = await shoot.shots()
    for (const [at, { files }] of originals.entries()) await shoot.convert(files[0]!, `${name}_${at}.DNG`)
    await program.remove(originals)
  }

/** Photographers reported each of these cases after they had lost stars or photographs. */
const stories: Record<string, Story> = {
  'JPEGs are renumbered as keywords and stars are written into them; a minute later the rejects are deleted':
    afterCulling({ count: 42 }, async (shoot, program) => {
      await inOneGo(shoot, async () => {
        await program.remove((await shoot.shots()).filter((_, at) => at % 10 === 3))
        await program.closeUp()
        await program.write(await shoot.shots(), { keywords: 'wedding' })
        await program.rate((await shoot.shots()).filter((_, at) => at % 5 === 0))
      })
      await sleep(2 * LOOK_MS)
      await shoot.deleteRejects()
    }),
  'RAW and JPEG are sorted into two folders': afterCulling(PAIRS, async (shoot, program) => {
    await program.part(['RAW', 'JPEG'])
    await shoot.refresh()
    await shoot.deleteRejects()
  }),
  'only the RAW files are moved': afterCulling(PAIRS, async (shoot, program) => {
    await program.part(['RAW'])
    await shoot.refresh()
    await shoot.deleteRejects()
  }),
  'JPEGs get new names seconds before their RAW files': afterCulling(PAIRS, async (shoot, program) => {
    const named = (await shoot.shots()).map(({ names }, at): Move => [names, `Smith_${at}`])
    await program.move(named, 2 * LOOK_MS)
    await shoot.refresh()
    await shoot.deleteRejects()
  }),
  'new names and keywords in one go': afterCulling({ count: 40 }, (shoot, program) =>
    inOneGo(shoot, async () => {
      await program.name(await shoot.shots())
      await program.write(await shoot.shots(), { keywords: 'wedding' })
    }),
  ),
  'a shoot of uncompressed RAW files is fetched from an archive without times': afterCulling(
    { count: 60, types: ['DNG'], areOfOneSize: true },
    (_, program) => program.loseTimes(2 * LOOK_MS),
  ),
  'copies are kept in a folder, and their originals are retouched': afterCulling(
    { count: 12 },
    async (shoot, program) => {
      await program.keep(await shoot.shots(), 'Backup')
      await shoot.refresh()
      await program.retouch((await shoot.shots()).filter(({ path }) => !path.startsWith('Backup')))
    },
  ),
  'photographs are retouched, and the results copied into a folder': afterCulling(
    { count: 12 },
    async (shoot, program) => {
      await program.retouch(await shoot.shots())
      await program.keep(await shoot.shots(), 'Client')
      await sleep(2 * LOOK_MS)
    },
  ),
  'doubles are rejected here and deleted elsewhere, then the rejects are deleted': afterCulling(
    { count: 12, sideFiles: true },
    async (shoot, program) => {
      await program.keep(await shoot.shots())
      await shoot.refresh()
      for (const image of await shoot.engine.images(shoot.project))
        if (image.attributes.path.endsWith(' copy')) await shoot.decide(image, { pick: 'rejected' })
      await program.remove((await shoot.shots()).filter(({ path }) => path.endsWith(' copy')))
      await shoot.refresh()
      await shoot.deleteRejects()
    },
    async () => {}, // nothing is decided about the originals
  ),
  'JPEGs are turned without loss and get new names while the program is closed': afterCulling(
    { count: 26 },
    async (shoot, program) => {
      await whileClosed(shoot, async () => {
        await program.retouch(await shoot.shots(), { isTurned: true })
        await program.name(await shoot.shots())
      })
      await shoot.refresh()
      await shoot.deleteRejects()
    },
  ),
  'frames of a burst are turned without loss and their numbers closed up while the program is closed': afterCulling(
    { count: 26, isBurst: true },
    async (shoot, program) => {
      await whileClosed(shoot, async () => {
        await program.remove((await shoot.shots()).filter((_, at) => at % 10 === 3))
        await program.retouch(await shoot.shots(), { isTurned: true })
        await program.closeUp()
      })
      await shoot.refresh()
      await shoot.deleteRejects()
    },
  ),
  'RAW files are converted to DNG in a folder below, and deleted': afterCulling(RAW, converts('DNG/IMG')),
  'RAW files are converted to DNG under new names, and deleted': afterCulling(RAW, converts('Smith')),
  'an edited JPEG is saved beside each of 200 RAW files, and the shoot is opened again': afterCulling(
    { count: 200, types: ['NEF'] },
    async shoot => {
      await whileClosed(shoot, async () => {
        for (const file of (await shoot.shots()).flatMap(({ files }) => files)) {
          file.photograph.either = 'edited'
          await shoot.retouch(file, {}, `${pathOf(file)}-Edit.JPG`)
        }
      })
      await shoot.open()
    },
  ),
  'scans are cropped in their places': afterCulling({ count: 12, isScan: true }, async (shoot, program) => {
    const shots = await shoot.shots()
    await program.retouch(shots.slice(0, 6), { isCropped: true })
    await shoot.refresh()
    await program.retouch(shots.slice(6), { isCropped: true })
  }),
  'scans are retouched, and their dates corrected in their side files': afterCulling(
    { count: 12, isScan: true },
    async (shoot, program) => {
      const date = async (date: string) => {
        for (const { path } of await shoot.shots()) await writeBeside(shoot.folder, path, { date })
        await shoot.refresh()
      }
      await date('1984-05-16T12:00:00')
      await program.retouch(await shoot.shots())
      await date('1985-05-16T12:00:00')
      // The engine must still read the side files after that.
      for (const { path, files } of await shoot.shots()) {
        await writeBeside(shoot.folder, path, { date: '1985-05-16T12:00:00', rating: '3' })
        await shoot.note(files[0]!.photograph, { rating: '3' }, path)
      }
    },
  ),
  'photographs are saved in their places without their metadata': afterCulling({ count: 12 }, async (shoot, program) =>
    program.retouch(await shoot.shots(), { isBare: true }),
  ),
  'photographs are cropped in their places and lose their metadata': afterCulling(
    { count: 12 },
    async (shoot, program) => program.retouch(await shoot.shots(), { isBare: true, isCropped: true }),
  ),
  'retouched JPEGs, which lay beside them first, take the places of those of the camera': afterCulling(
    PAIRS,
    async shoot => {
      const jpegs = (await shoot.shots()).flatMap(({ files }) => files).filter(({ type }) => type === 'JPG')
      const retouched = (name: string) => join(shoot.folder, name.replace('IMG', 'Retouched'))
      for (const file of jpegs) await shoot.retouch(file, {}, file.name.replace('IMG', 'Retouched'))
      await shoot.refresh()
      for (const { name } of jpegs) await rename(retouched(name), join(shoot.folder, name))
    },
  ),
  'a shoot is culled on its card, and its copy opened before the card is pulled': afterCulling(
    { count: 12 },
    async shoot => {
      const [card, copy] = [shoot.folder, join(shoot.engine.home, 'copy')]
      await cp(card, copy, { recursive: true, preserveTimestamps: true })
      shoot.folder = copy
      await shoot.open()
      await rename(card, `${card} pulled`)
      await shoot.open()
    },
  ),
  'some are deleted here, the others get new names elsewhere': afterCulling(
    { count: 12, isBurst: true },
    async (shoot, program) => {
      await shoot.deleteRejects()
      await program.name(await shoot.shots())
    },
  ),
  'another program closes up the numbers as the rejects are deleted': afterCulling(
    { count: 100 },
    async (shoot, program) => {
      await program.remove((await shoot.shots()).slice(0, 1))
      await shoot.refresh()
      const shots = await shoot.shots()
      shoot.leave(shots.map(({ path }) => path))
      const deleted = shoot.deleteRejects()
      for (const [at, { path }] of shots.entries()) {
        const before = at ? shots[at - 1]!.path : 'IMG_0001'
        await rename(join(shoot.folder, `${path}.JPG`), join(shoot.folder, `${before}.JPG`)).catch(() => {})
        await sleep(8)
      }
      await deleted
      // Photographs that moved during the deletion may still be there.
      for (const { photograph } of (await shoot.shots()).flatMap(({ files }) => files)) photograph.isDeleted = false
    },
  ),
  'a shoot gets another folder, whose files have lost their times, after rejects were deleted and numbers closed up':
    afterCulling({ count: 12 }, async (shoot, program) => {
      await shoot.deleteRejects()
      const path = join(shoot.engine.home, 'other disk')
      await cp(shoot.folder, path, { recursive: true })
      await rename(shoot.folder, `${shoot.folder} before`)
      shoot.folder = path
      await program.closeUp()
      await shoot.engine.ask('updateProject', {
        params: { project: shoot.project },
        body: { data: { type: 'project', id: shoot.project, attributes: { path } } },
      })
    }),
  'a second card with the same numbers comes after rejects of the first were deleted': async engine => {
    const { begin, ingest, ends, mount, flip } = copyingBy(() => engine)
    const home = begin()
    const shoot = new MarkedShoot(engine, randomFrom(1), join(home, 'shoot'))
    const copy = async (card: string) => {
      await shoot.shoot({ count: 8 }, join(home, card))
      const photographs = (await shoot.filesIn(join(home, card))).map(file => join(card, pathOf(file)))
      const order = { backup_destinations: [join(home, 'disk/backup')] }
      shoot.project = (await ingest(photographs, order, [card], shoot.project)).project
    }
    const backup = (...wanted: string[]) =>
      engine.until(() => {
        const last = engine.heard('ingest_backup_status_changed').at(-1)?.data.attributes
        return last && wanted.includes(last.status) ? last : undefined
      })
    await mkdir(join(home, 'disk'), { recursive: true })
    await mount('disk', 'disk')
    await copy('card')
    await ends(shoot.project)
    await backup('Complete')
    await engine.scanned(shoot.project)
    await shoot.cull()
    await shoot.deleteRejects()

    // The disk for the backup is away until the photographs have got new names.
    await flip({ slowness: 500 })
    await copy('card 2')
    await rename(join(home, 'disk'), join(home, 'pulled'))
    await flip({ slowness: 0, drives: [] })
    await ends(shoot.project)
    await backup('CompletedWithErrors', 'Failed')
    await engine.scanned(shoot.project)
    const named = (await engine.images(shoot.project)).map(({ id }, at) => ({
      type: 'asset' as const,
      id,
      attributes: { path: join(shoot.folder, `Wedding_${at}`) },
    }))
    await engine.ask('renameAssets', { body: { data: named } })
    await rename(join(home, 'pulled'), join(home, 'disk'))
    await mount('disk', 'disk')
    const { status, assets_backed_up, total_backups } = await backup('Complete')
    const kept = new Set((await shoot.filesIn(join(home, 'disk'))).map(({ photograph }) => photograph))
    const missing = shoot.photographs.filter(photograph => !kept.has(photograph)).length
    const says = `the backup says "${status}, ${assets_backed_up} of ${total_backups}" and misses ${missing} photographs`
    return [missing ? says : [], ...explained(await shoot.faults([join(home, 'card'), join(home, 'card 2')]))].flat()
  },
}

// ------------------------------------------------------------------------------------------ the command

const REFUSED = 'the folder is taken for that of another shoot'
const told = (faults: Outcome['faults']) =>
  Array.from(
    Map.groupBy(faults.values(), ({ wrong }) => wrong),
    ([wrong, its]) => `${its.length} ${WRONGS[wrong]}`,
  )
const explained = (faults: Outcome['faults']) => [
  ...told(faults),
  ...Array.from(faults.values(), ({ detail }) => `  ${detail}`).slice(0, 3),
]

if (import.meta.main) {
  const { values } = parseArgs({
    options: {
      seed: { type: 'string', default: '1' },
      count: { type: 'string', default: '1' },
      steps: { type: 'string', default: '10' },
      'with-photographer': { type: 'boolean' },
      /** Copies stay in the shoot, and photographs are retouched. */
      'with-copies': { type: 'boolean' },
      /** All photographs have the same border, as from a photo booth. */
      framed: { type: 'boolean' },
      rows: { type: 'boolean' },
      /** Runs only the cases whose names contain this text. */
      row: { type: 'string', default: '' },
      'at-once': { type: 'string', default: '4' },
      engine: { type: 'string', default: join(import.meta.dirname, '..') },
    },
  })
  const { startEngine: start }: { startEngine: Start } = await import(resolve(values.engine, 'test/engine.ts'))
  const forEach = async <Item>(items: Item[], work: (item: Item) => Promise<void>) => {
    const left = items.values()
    const next = async () => {
      for (const item of left) await work(item)
    }
    await Promise.all(Array.from({ length: Number(values['at-once']) }, next))
  }

  const tellStory = async ([name, story]: [string, Story]) => {
    const wrong = await withEngine(start, story).catch(error => [error.stack])
    console.log([`${wrong.length ? 'WRONG' : 'right'}  ${name}`, ...wrong].join('\n         '))
  }

  const total = new Map<string, number>()
  const add = (what: string) => total.set(what, (total.get(what) ?? 0) + 1)
  const [seed, count, steps] = [values.seed, values.count, values.steps].map(Number) as [number, number, number]
  const tellStorm = async (seed: number) => {
    const kinds = {
      hasPhotographer: values['with-photographer'],
      hasCopies: values['with-copies'],
      isFramed: values.framed,
    }
    const outcome = await storm(start, seed, steps, kinds).catch(error => error as Error)
    if (outcome instanceof Error) {
      add('storms broken off')
      return console.log(`storm ${seed}: ${outcome.stack}`)
    }
    const { faults, isRefused, photographs, log } = outcome
    add(isRefused || faults.size ? 'storms with faults' : 'storms without any')
    if (isRefused) add(`storms in which ${REFUSED}`)
    else for (const { wrong } of faults.values()) add(`photographs ${WRONGS[wrong]}`)
    for (const { either } of photographs) if (either) add(`photographs that may have either decision: ${either}`)
    console.log(`storm ${seed}: ${(isRefused ? [REFUSED] : told(faults)).join(', ') || 'all as it should be'}`)
    if (count > 1 && !faults.size) return
    for (const step of log) console.log(step)
    for (const [{ number }, { wrong, detail }] of faults) console.log(`${number}: ${WRONGS[wrong]}, ${detail}`)
  }

  if (values.rows || values.row)
    await forEach(
      Object.entries(stories).filter(([name]) => name.includes(values.row)),
      tellStory,
    )
  else
    await forEach(
      Array.from({ length: count }, (_, at) => seed + at),
      tellStorm,
    )
  for (const [what, count] of total) console.log(`${count} ${what}`)
  process.exit() // work that has no end would keep the process alive
}
