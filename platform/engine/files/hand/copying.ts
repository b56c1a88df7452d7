import { dirname, extname } from 'node:path'
import { copy } from '../../../copies.ts'
import { rm } from '../../../disk.ts'
import { copyWhole, listDestination } from '../../../files.ts'
import { isSideFile } from '../../contract.ts'
import { atOnce } from '../../folders/atOnce.ts'
import { asFailure, type Failure } from '../problems.ts'

export interface CopiedImage {
  id: string
  files: { from: string; to: string }[]
  /** Some of it may have arrived before: that stays, and the rest follows. */
  again: boolean
}

/** Photographs are large: more of them at once only make the disk seek. */
const COPIED_AT_ONCE = 5

/** All files of an image arrive, or none does. Gives those that did not, by their ids. */
export async function copyFiles(images: CopiedImage[]): Promise<Map<string, Failure>> {
  const failures = new Map<string, Failure>()
  const places = new Set(images.filter(({ again }) => again).flatMap(({ files }) => files.map(({ to }) => dirname(to))))
  for (const place of places) await listDestination(place)
  const work = (image: CopiedImage) => copyImage(image).catch(error => failures.set(image.id, asFailure(error)))
  await atOnce(images, work, COPIED_AT_ONCE)
  return failures
}

async function copyImage({ files, again }: CopiedImage): Promise<void> {
  const made: string[] = []
  try {
    for (const { from, to } of files) {
      if (again) await copy(from, to).catch(error => keepSideFile(to, error))
      else {
        await copyWhole(from, to)
        made.push(to)
      }
    }
  } catch (error) {
    await Promise.all(made.map(file => rm(file, { force: true })))
    throw error
  }
}

/** One that lies beside the copy already may hold newer work. */
function keepSideFile(place: string, error: NodeJS.ErrnoException): void {
  if (error.code !== 'EEXIST' || !isSideFile(extname(place).slice(1))) throw error
}
