import type { Stats } from 'node:fs'
import { readFile, rm, stat } from 'node:fs/promises'
import { basename, dirname, isAbsolute, join, sep } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { exists, flushFolder, move } from '../../files.ts'
import { SCAN_PROBLEMS } from '../contract.ts'
import type { Database } from '../database.ts'
import { newId } from '../projects.ts'
import type { Tools } from '../scan/stage.ts'
import { atOnce } from './atOnce.ts'
import { whileMoving } from './atRest.ts'
import { dropPlan, enterStep, notePlan, type Plan } from './plans.ts'

export interface Renaming {
  /** Of the image. */
  id: string
  /** Its new one, below the project's folder. */
  path: string
  /** Its extensions, as JSON. */
  types: string
  files: { from: string; to: string }[]
}

/** Files whose names others get first step aside, each under a name of its own in its folder: so names can be swapped. */
interface Moved {
  from: string
  aside?: string
  to: string
}
/** Some images of the plan. Paths of files are kept below the project's folder. */
interface Part {
  images: Omit<Renaming, 'files'>[]
  files: Moved[]
}

/**
 * All files get their new names, or none does. No other file is ever replaced. What an end of the engine interrupts is
 * undone (while files step aside) or finished (while they take their names) by the next start. What fails while they
 * take their names goes back.
 */
type RenamingPlan = Plan<Part>
type Step = 'aside' | 'place' | 'back'

const IMAGES_IN_PART = 250

export async function renameFiles(
  database: Database,
  { id: project, folder }: { id: string; folder: string },
  renamings: Renaming[],
): Promise<void> {
  await whileMoving(
    renamings.map(({ id }) => id),
    async () => {
      const parts = inParts(folder, renamings)
      const plan = await notePlan(database, { kind: 'rename', project, folder, step: 'aside', parts })
      const files = filesOf(plan, folder)
      try {
        await atOnce(files, async ({ from, start }) => from !== start && (await move(from, start)))
        await enter(database, plan, files, 'place')
        await atOnce(files, ({ start, to }) => move(start, to))
        await finish(database, plan, files)
      } catch (error) {
        await undo(database, plan, files) // if that fails too, it is tried again later
        throw error
      }
    },
  )
}

/** One that was interrupted. The project's folder may lie elsewhere by now. */
export async function resumeRenaming({ database }: Pick<Tools, 'database'>, plan: RenamingPlan, folder: string) {
  const files = filesOf(plan, folder)
  if (await isAway(files)) return
  if (plan.step !== 'place') return await undo(database, plan, files)
  try {
    await atOnce(files, ({ start, to }) => goOn(start, to))
  } catch (error) {
    // Somebody else's file has the name by now.
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') await undo(database, plan, files)
    throw error
  }
  await finish(database, plan, files)
}

function inParts(folder: string, renamings: Renaming[]): Part[] {
  const plain = (path: string) => path.normalize().toLowerCase()
  const wanted = new Set(renamings.flatMap(({ files }) => files.map(({ to }) => plain(to))))
  const below = (path: string) => (path.startsWith(folder + sep) ? path.slice(folder.length + 1) : path)
  const parts: Part[] = []
  for (let at = 0; at < renamings.length; at += IMAGES_IN_PART) {
    const some = renamings.slice(at, at + IMAGES_IN_PART)
    parts.push({
      images: some.map(({ id, path, types }) => ({ id, path, types })),
      files: some.flatMap(({ files }) =>
        files.map(({ from, to }) => ({
          from: below(from),
          ...(wanted.has(plain(from)) && { aside: below(asideName(from)) }),
          to: below(to),
        })),
      ),
    })
  }
  return parts
}

/** Tells whose file it is, should it ever be found; never longer than a name may be. */
function asideName(path: string): string {
  return join(dirname(path), `${basename(path).slice(0, 50)}.${newId().slice(0, 12)}.moving`)
}

interface File {
  from: string
  /** Where it is when the names are given: aside, or where it was. */
  start: string
  to: string
}

function filesOf({ parts }: Pick<RenamingPlan, 'parts'>, folder: string): File[] {
  const at = (path: string) => (isAbsolute(path) ? path : join(folder, path))
  return parts.flatMap(({ files }) =>
    files.map(({ from, aside, to }) => ({ from: at(from), start: at(aside ?? from), to: at(to) })),
  )
}

async function isAway(files: File[]): Promise<boolean> {
  for (const { from, start, to } of files) for (const path of [start, to, from]) if (await exists(path)) return false
  return !!files.length
}

/** The next step begins once the disk has what the last one did: a drive may be pulled out. */
async function enter(database: Database, plan: RenamingPlan, files: File[], step: Step): Promise<void> {
  await settle(files)
  enterStep(database, plan, step)
}

async function finish(database: Database, plan: RenamingPlan, files: File[]): Promise<void> {
  await settle(files)
  await keepPaths(database, plan)
  dropPlan(database, plan)
}

async function undo(database: Database, plan: RenamingPlan, files: File[]): Promise<void> {
  if (plan.step === 'place') await enter(database, plan, files, 'back')
  if (plan.step === 'back') {
    await atOnce(files, ({ start, to }) => goBack(start, to))
    await enter(database, plan, files, 'aside')
  }
  await atOnce(files, async ({ from, start }) => from !== start && (await goOn(start, from)))
  await settle(files)
  dropPlan(database, plan)
}

async function settle(files: File[]): Promise<void> {
  // Then the files are not where they should be, but nowhere to be found.
  if (await isAway(files)) throw new Error(SCAN_PROBLEMS.folderAway)
  await atOnce(new Set(files.flatMap(({ from, to }) => [dirname(from), dirname(to)])), flushFolder)
}

async function keepPaths(database: Database, { parts }: RenamingPlan): Promise<void> {
  for (const { images } of parts) {
    database.note(() => {
      for (const { id, path, types } of images)
        database.run('update images set path = ?, types = ?, gone = 0 where id = ?', path, types, id)
    })
    await nextTurn()
  }
}

/** A kill may have left a move undone or done, or the file under both names, beside an empty one, or copied to another disk. */
async function goOn(from: string, to: string): Promise<void> {
  const [here, there] = await Promise.all([look(from), look(to)])
  if (!here) return
  if (there && (areOne(here, there) || (await areAlike(from, to)))) return await rm(from)
  if (there?.size === 0) await rm(to)
  await move(from, to)
}
/** Where another file has the name, this one never left. */
async function goBack(start: string, to: string): Promise<void> {
  const [here, there] = await Promise.all([look(start), look(to)])
  if (!there) return
  if (!here?.size) await goOn(to, start)
  else if (areOne(here, there)) await rm(to)
}

const look = (path: string) => stat(path).catch(() => undefined)
const areOne = (a: Stats, b: Stats) => a.ino === b.ino && a.dev === b.dev

async function areAlike(one: string, other: string): Promise<boolean> {
  if ((await stat(one)).size !== (await stat(other)).size) return false
  return (await readFile(one)).equals(await readFile(other))
}
