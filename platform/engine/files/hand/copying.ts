import { dirname } from 'node:path'
import { rm } from '../../../disk.ts'
import { copy, copyWhole, listDestination } from '../../../files.ts'

interface Copied {
  from: string
  to: string
}

/** All files arrive, or none does. `again`: after a kill, what has arrived stays and the rest follows. */
export async function copyFiles({ files, again }: { files: Copied[]; again: boolean }): Promise<void> {
  if (again) {
    for (const place of new Set(files.map(({ to }) => dirname(to)))) await listDestination(place)
    for (const { from, to } of files) await copy(from, to)
    return
  }
  const made: string[] = []
  try {
    for (const { from, to } of files) {
      await copyWhole(from, to)
      made.push(to)
    }
  } catch (error) {
    await Promise.all(made.map(file => rm(file, { force: true })))
    throw error
  }
}
