// What threads beside the main one do.

import { lstat } from 'node:fs/promises'

export { tidy } from '../database.ts'
export { findDrives } from '../findDrives.ts'
export { groupProject, highlightsOf } from './grouping.ts'
export { hasGrown } from './growth.ts'
export { readShots } from './shots.ts'

export async function moveToTrash(file: string): Promise<void> {
  const { default: trash } = await import('trash') // large, and seldom needed
  await lstat(file) // it would pass over a file that has just gone
  await trash(file, { glob: false })
}
