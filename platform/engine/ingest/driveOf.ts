import type { Drives } from '../drives/drives.ts'
import type { Copier } from './copier/tasks.ts'
import type { IngestOptions } from './records.ts'

/** The drives that folders lie on, or will lie on. */
export async function drivesOf(folders: string[], drives: Drives): Promise<Record<string, string>> {
  return Object.fromEntries(
    await Promise.all(folders.map(async folder => [folder, (await drives.holding(folder))?.id ?? ''] as const)),
  )
}

/** Else the copies would go to whatever disk lies beneath the place of the one that was pulled out. */
export async function isOnItsDrive(
  folder: string,
  { drives: known }: IngestOptions,
  drives: Drives,
  copier: Copier,
): Promise<boolean> {
  const now = await drivesOf([folder], drives)
  return !known || now[folder] === known[folder] || (await copier.run('holdsAnything', folder))
}
