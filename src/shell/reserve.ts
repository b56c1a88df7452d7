import { randomBytes } from 'node:crypto'
import { mkdirSync, rmSync, statfsSync, statSync, writeFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import path from 'node:path'
import { promisify } from 'node:util'
import { runtime } from './runtime.ts'

/**
 * Room on the disk for the next start, and for the last stars before. A browser that starts on a full disk throws away
 * what it has stored: the sign-in and all settings.
 */
const RESERVE = 16 * 1024 * 1024
const NEEDED = 1024 * 1024
const KEPT_AFTER_MS = 30_000

export function makeRoom(): void {
  if (freeSpace() >= RESERVE) return
  rmSync(reserveFile(), { force: true })
  try {
    writeFileSync(reserveFile(), randomBytes(NEEDED)) // some systems find more room than they tell of
  } catch (error) {
    throw new Error('Your disk is full. Free up some space, then start again.', { cause: error })
  } finally {
    rmSync(reserveFile(), { force: true })
  }
}

/** Once nobody waits for the first pictures any more. */
export function initReserve(): void {
  setTimeout(() => void keepRoom().catch(() => rmSync(reserveFile(), { force: true })), KEPT_AFTER_MS).unref()
}

/** Decisions that are not saved yet go first: a start on a full disk can be tried again. */
export function useReserve(): void {
  rmSync(reserveFile(), { force: true })
  initReserve()
}

export async function keepRoom(): Promise<void> {
  if (statSync(reserveFile(), { throwIfNoEntry: false })?.size === RESERVE || freeSpace() < 10 * RESERVE) return
  await writeFile(reserveFile(), await promisify(randomBytes)(RESERVE)) // zeros take no room on some disks
}

const reserveFile = () => path.join(runtime.path('userData'), 'reserve')

function freeSpace(): number {
  const folder = runtime.path('userData')
  mkdirSync(folder, { recursive: true })
  const { bavail, blocks, bsize } = statfsSync(folder)
  return blocks ? bavail * bsize : Number.POSITIVE_INFINITY // some network drives do not tell
}
