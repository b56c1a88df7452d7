import { dirname, extname } from 'node:path'
import { copy } from '../../../copies.ts'
import { rm } from '../../../disk.ts'
import { copyWhole, listDestination } from '../../../files.ts'
import { isSettingsFile, isSideFile } from '../../contract.ts'
import { atOnce } from '../../folders/atOnce.ts'
import { asFailure, type Failure } from '../problems.ts'

export interface CopiedImage {
  id: string
  files: { from: string; to: string }[]
  /** Whether copying was interrupted. Files that have already arrived stay, and the rest is copied. */
  again: boolean
}

/** Photographs are large: copying more of them at once only makes the disk seek. */
const COPIED_AT_ONCE = 5

/** Copies either all files of an image or none. Returns the failures, keyed by image id. */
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

/** Ignores the error if the copy already has a side file: that may contain newer work. */
function keepSideFile(place: string, error: NodeJS.ErrnoException): void {
  const type = extname(place).slice(1)
  if (error.code !== 'EEXIST' || !(isSideFile(type) || isSettingsFile(type))) throw error
}
