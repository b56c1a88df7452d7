import { constants } from 'node:fs'
import { copyFile, mkdir, open, rename, rm, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import type { Database } from './database.ts'
import { newId } from './projects.ts'

/**
 * Files on their way to other names. They are first set aside, each under a name of its own in its folder, so that
 * names can be swapped; then put in place. The plan is kept until the images point to the new names: what an end of
 * the engine interrupts is undone (while setting aside) or finished (while putting in place) by the next start.
 */
interface Plan {
  step: 'aside' | 'place'
  files: { from: string; aside: string; to: string }[]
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
    images,
    files: files.map(file => ({ ...file, aside: asideName(file.from) })),
  }
  const id = newId()
  underWay.add(id)
  const keep = () => database.run('insert or replace into moves (id, plan) values (?, ?)', id, JSON.stringify(plan))
  keep()
  try {
    for (const { from, aside } of plan.files) await rename(from, aside)
    plan.step = 'place'
    keep()
    for (const { aside, to } of plan.files) await moveFile(aside, to)
  } catch (error) {
    await undo(plan).finally(() => underWay.delete(id)) // if that fails too, it is tried again later
    database.run('delete from moves where id = ?', id)
    throw error
  }
  finish(database, id, plan)
}
const underWay = new Set<string>()

/** Renamings that were interrupted: after a start, and when a folder is back. */
export async function resumeMoves(database: Database): Promise<void> {
  for (const { id, plan: text } of database.all<{ id: string; plan: string }>('select * from moves')) {
    if (underWay.has(id)) continue
    const plan = JSON.parse(text) as Plan
    try {
      if (await isAway(plan)) continue
      if (plan.step === 'aside') {
        await undo(plan)
        database.run('delete from moves where id = ?', id)
      } else {
        for (const { aside, to } of plan.files) if (await exists(aside)) await moveFile(aside, to)
        finish(database, id, plan)
      }
    } catch (error) {
      console.error('Files wait for their names:', error)
    }
  }
}

async function isAway({ files }: Plan): Promise<boolean> {
  for (const path of files.flatMap(({ from, aside, to }) => [aside, to, from])) if (await exists(path)) return false
  return true
}

/** Tells whose file it is, should it ever be found; never longer than a name may be. */
function asideName(path: string): string {
  return join(dirname(path), `${basename(path).slice(0, 50)}.${newId().slice(0, 12)}.moving`)
}

function finish(database: Database, id: string, { images }: Plan): void {
  database.change(() => {
    for (const { id, path, types } of images)
      database.run('update images set path = ?, types = ?, gone = 0 where id = ?', path, types, id)
    database.run('delete from moves where id = ?', id)
  })
  underWay.delete(id)
}

async function undo({ step, files }: Plan): Promise<void> {
  if (step === 'place')
    for (const { aside, to } of files) if (!(await exists(aside)) && (await exists(to))) await rename(to, aside)
  for (const { from, aside } of files) if (await exists(aside)) await moveFile(aside, from)
}

/** Never onto another file. A crash leaves the file in one place or the other, beside at most an empty one. */
async function moveFile(from: string, to: string): Promise<void> {
  await mkdir(dirname(to), { recursive: true })
  await claim(to)
  try {
    await rename(from, to)
  } catch (error) {
    await rm(to, { force: true })
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
    await copyWhole(from, to)
    await rm(from)
  }
}

export async function copyWhole(from: string, to: string): Promise<void> {
  await mkdir(dirname(to), { recursive: true })
  const part = join(dirname(to), `.${newId()}.copying`)
  try {
    await copyFile(from, part, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE)
    await claim(to)
    await rename(part, to)
  } finally {
    await rm(part, { force: true })
  }
}

/** Takes a free name with an empty file, as renaming would replace what has it. An empty one of ours may be there. */
async function claim(path: string): Promise<void> {
  try {
    await (await open(path, 'wx')).close()
  } catch (error) {
    if ((await stat(path).catch(() => undefined))?.size !== 0) throw error
  }
}

export async function exists(path: string): Promise<boolean> {
  return !!(await stat(path).catch(() => undefined))
}
