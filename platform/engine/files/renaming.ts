import { setImmediate as nextTurn } from 'node:timers/promises'
import { typesOfOthers } from '../records/images.ts'
import { whileRenaming } from './beingRenamed.ts'
import type { ImageToRename, Move, PlannedImage } from './fileWorker/renaming.ts'
import { beginPlan, dropPlan, enterStep, keepParts, type Plan, partsOf } from './plans.ts'
import { asFailure, type Failure } from './problems.ts'
import type { FileTools } from './tools.ts'

type Renamer = Pick<FileTools, 'database' | 'fileWorker'>

/**
 * Gives all images their new paths, with all their files, or none of them. It never replaces another file. Returns the
 * reason if it could not be done.
 *
 * First, files whose names others need get temporary names ("aside"), then all get their new ones ("place"). If the
 * engine ends during the first step, its next start undoes the renaming; during the second, it finishes it. An error in
 * the second step brings all files back.
 */
export async function renameFiles(
  tools: Renamer,
  { id: project, folder }: { id: string; folder: string },
  wanted: ImageToRename[],
): Promise<Failure | undefined> {
  const { database, fileWorker } = tools
  const images = wanted.map(({ id }) => id)
  const others = typesOfOthers(database, images)
  const all = wanted.map(image => ({ ...image, others: others.get(image.id) }))
  return await whileRenaming(images, async () => {
    const planned = await fileWorker.run('planMoves', folder, all).catch(asFailure)
    if ('problem' in planned) return planned
    const plan = beginPlan(database, 'rename', project, folder)
    try {
      await keepParts(database, plan, planned)
      enterStep(database, plan, 'aside')
      await move(tools, plan, folder, 'aside')
      enterStep(database, plan, 'place')
      await move(tools, plan, folder, 'place')
      await finish(tools, plan, folder)
    } catch (error) {
      await undo(tools, plan, folder) // if that fails too, it is tried again later
      return asFailure(error)
    }
  })
}

/** Finishes or undoes a renaming that was interrupted. `folder` is where the project's folder is now. */
export async function resumeRenaming(tools: Renamer, plan: Plan, folder: string): Promise<void> {
  if (plan.step !== 'place') return await undo(tools, plan, folder)
  try {
    await move(tools, plan, folder, 'place', true)
  } catch (error) {
    // Another file has got the name meanwhile.
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') await undo(tools, plan, folder)
    throw error
  }
  await finish(tools, plan, folder)
}

async function move({ database, fileWorker }: Renamer, { id }: Plan, folder: string, step: Move, again = false) {
  await fileWorker.run('moveFiles', { database: database.file, plan: id, folder }, step, again)
}

async function finish({ database, fileWorker }: Renamer, plan: Plan, folder: string): Promise<void> {
  const where = { database: database.file, plan: plan.id, folder }
  const stamps = await fileWorker.run('notesOfMoved', where).catch(() => new Map<string, string>()) // the next scan notes them
  for (const images of partsOf<PlannedImage[]>(database, plan)) {
    database.note(() => {
      for (const { id, path, types } of images) {
        const values = [path, JSON.stringify(types), stamps.get(id) ?? null, id]
        database.run(
          'update images set path = ?, types = ?, stamp = coalesce(?, stamp), gone = 0 where id = ?',
          ...values,
        )
      }
    })
    await nextTurn()
  }
  dropPlan(database, plan)
}

async function undo(tools: Renamer, plan: Plan, folder: string): Promise<void> {
  const { database } = tools
  if (plan.step === 'place') enterStep(database, plan, 'back')
  if (plan.step === 'back') {
    await move(tools, plan, folder, 'back', true)
    enterStep(database, plan, 'aside')
  }
  await move(tools, plan, folder, 'home', true)
  dropPlan(database, plan)
}
