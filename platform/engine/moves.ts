import { constants } from 'node:fs'
import { copyFile, link, mkdir, open, readFile, rename, rm, stat, utimes } from 'node:fs/promises'
import { basename, dirname, join, sep } from 'node:path'
import { SCAN_PROBLEMS } from './contract.ts'
import type { Database } from './database.ts'
import { newId } from './projects.ts'
import { inTurn } from './turns.ts'

/**
 * Files on their way to other names. They are first set aside, each under a name of its own in its folder, so that
 * names can be swapped; then put in place. The plan is kept until the images point to the new names: what an end of
 * the engine interrupts is undone (while setting aside) or finished (while putting in place) by the next start. What
 * fails while putting in place goes back: aside first, then to the former names.
 */
interface Plan {
  step: 'aside' | 'place' | 'back'
  files: { from: string; aside: string; to: string }[]
  /** Of the project, when they set out: it may be renamed, or its drive come back under another name. */
  folder?: string
  /** New paths of the images, below their project's folder, and their extensions, as JSON. */
  images: { id: string; path: string; types: string }[]
}

export interface Renaming {
  images: Plan['images']
  files: { from: string; to: string }[]
}

/** All files get their new names, or none does. No other file is ever replaced. */
export async function renameFiles(database: Database, { images, files }: Renaming): Promise<void> {
  const plan: Plan = {
    step: 'aside',
    folder: ownerOf(database, images)?.folder,
    images,
    files: files.map(file => ({ ...file, aside: asideName(file.from) })),
  }
  const id = newId()
  const { promise: ended, resolve: end } = Promise.withResolvers<void>()
  for (const image of images) moving.set(image.id, ended)
  try {
    keep(database, id, plan)
    try {
      for (const { from, aside } of plan.files) await rename(from, aside)
      await enter(database, id, plan, 'place')
      for (const { aside, to } of plan.files) await moveFile(aside, to)
      await finish(database, id, plan)
    } catch (error) {
      await undo(database, id, plan) // if that fails too, it is tried again later
      throw error
    }
  } finally {
    for (const image of images) moving.delete(image.id)
    end()
  }
}

/** While the files of an image change their names, another photograph may lie where it was. */
const moving = new Map<string, Promise<void>>()
export const isMoving = (image: string) => moving.has(image)
export const atRest = async (image: string) => await moving.get(image)

/** Renamings that were interrupted: after a start, and when a folder is back. */
export async function resumeMoves(database: Database): Promise<void> {
  for (const { plan } of database.all<Row>('select id, plan from moves')) {
    const owner = ownerOf(database, (JSON.parse(plan) as Plan).images)
    await inTurn(owner?.project ?? '', () => resumeMovesOf(database, owner?.project, owner?.folder))
  }
}
type Row = { id: string; plan: string }

/** Those of one project, whose turn it is. Its folder may lie elsewhere by now. */
export async function resumeMovesOf(database: Database, project?: string, folder?: string): Promise<void> {
  for (const { id, plan: text } of database.all<Row>('select id, plan from moves')) {
    const plan = JSON.parse(text) as Plan
    if (ownerOf(database, plan.images)?.project !== project) continue
    try {
      await resume(database, id, folder ? inFolder(plan, folder) : plan)
    } catch (error) {
      console.error('Files wait for their names:', error)
    }
  }
}

function ownerOf(database: Database, [image]: Plan['images']): { project: string; folder: string } | undefined {
  return database.get(
    `select project, attributes ->> '$.path' as folder from images join projects on projects.id = project
      where images.id = ?`,
    image?.id ?? '',
  )
}

function inFolder(plan: Plan, folder: string): Plan {
  const { folder: former } = plan
  if (!former || former === folder) return plan
  const now = (path: string) => (path.startsWith(former + sep) ? folder + path.slice(former.length) : path)
  const files = plan.files.map(({ from, aside, to }) => ({ from: now(from), aside: now(aside), to: now(to) }))
  return { ...plan, folder, files }
}

async function resume(database: Database, id: string, plan: Plan): Promise<void> {
  if (await isAway(plan)) return
  if (plan.step !== 'place') return await undo(database, id, plan)
  for (const { aside, to } of plan.files) if (await exists(aside)) await resumeMove(aside, to)
  await finish(database, id, plan)
}

async function isAway({ files }: Plan): Promise<boolean> {
  for (const path of files.flatMap(({ from, aside, to }) => [aside, to, from])) if (await exists(path)) return false
  return true
}

/** Tells whose file it is, should it ever be found; never longer than a name may be. */
function asideName(path: string): string {
  return join(dirname(path), `${basename(path).slice(0, 50)}.${newId().slice(0, 12)}.moving`)
}

function keep(database: Database, id: string, plan: Plan): void {
  database.run('insert or replace into moves (id, plan) values (?, ?)', id, JSON.stringify(plan))
}

/** The next step begins once the disk has what the last one did: a drive may be pulled out. */
async function enter(database: Database, id: string, plan: Plan, step: Plan['step']): Promise<void> {
  await settle(plan)
  keep(database, id, { ...plan, step })
  plan.step = step
}

async function finish(database: Database, id: string, plan: Plan): Promise<void> {
  await settle(plan)
  database.change(() => {
    for (const { id, path, types } of plan.images)
      database.run('update images set path = ?, types = ?, gone = 0 where id = ?', path, types, id)
    database.run('delete from moves where id = ?', id)
  })
}

async function undo(database: Database, id: string, plan: Plan): Promise<void> {
  if (plan.step === 'place') await enter(database, id, plan, 'back')
  if (plan.step === 'back') {
    for (const { aside, to } of plan.files) if (!(await exists(aside)) && (await exists(to))) await moveFile(to, aside)
    await enter(database, id, plan, 'aside')
  }
  for (const { from, aside } of plan.files) if (await exists(aside)) await resumeMove(aside, from)
  await settle(plan)
  database.run('delete from moves where id = ?', id)
}

async function settle(plan: Plan): Promise<void> {
  // Then the files are not where they should be, but nowhere to be found.
  if (await isAway(plan)) throw new Error(SCAN_PROBLEMS.folderAway)
  const folders = new Set(plan.files.flatMap(({ from, to }) => [dirname(from), dirname(to)]))
  await Promise.all([...folders].map(toDisk))
}
/** Waits until the disk has a file, or the names in a folder. Some systems cannot do that for folders. */
async function toDisk(path: string): Promise<void> {
  const handle = await open(path, 'r+')
    .catch(() => open(path, 'r'))
    .catch(() => undefined)
  await handle?.sync().catch(() => {})
  await handle?.close()
}

/** Never onto another file. A crash leaves the file in one place or the other, beside at most an empty one. */
async function moveFile(from: string, to: string): Promise<void> {
  await stat(from) // a folder that has gone must not be made anew
  await mkdir(dirname(to), { recursive: true })
  await claim(to)
  try {
    await rename(from, to)
  } catch (error) {
    await rm(to, { force: true })
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
    await copyWhole(from, to, `${basename(from)}.copying`)
    await rm(from)
  }
}

/** What a move left that was interrupted: the name taken with an empty file, or to another disk the whole file. */
async function resumeMove(from: string, to: string): Promise<void> {
  const there = await stat(to).catch(() => undefined)
  if (there?.size === 0) await rm(to)
  else if (there?.size === (await stat(from)).size && (await readFile(to)).equals(await readFile(from)))
    return await rm(from)
  await moveFile(from, to)
}

/** The file takes its name when it is whole and on the disk. */
export async function copyWhole(from: string, to: string, partName = `${newId()}.copying`): Promise<void> {
  await mkdir(dirname(to), { recursive: true })
  const part = join(dirname(to), `.${partName}`)
  try {
    await copyFile(from, part, constants.COPYFILE_FICLONE)
    const { atime, mtime } = await stat(from)
    await utimes(part, atime, mtime)
    await toDisk(part)
    await nameFile(part, to)
    await toDisk(dirname(to))
  } finally {
    await rm(part, { force: true })
  }
}

/** In one step, so that a crash leaves no empty photograph; cards, which know no links, need two. */
async function nameFile(part: string, to: string): Promise<void> {
  try {
    await link(part, to)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') throw error
    await claim(to)
    await rename(part, to).catch(async error => {
      await rm(to, { force: true })
      throw error
    })
  }
}

/** Takes a free name with an empty file, as renaming would replace what has it. */
async function claim(path: string): Promise<void> {
  await (await open(path, 'wx')).close()
}

export async function exists(path: string): Promise<boolean> {
  return !!(await stat(path).catch(() => undefined))
}
