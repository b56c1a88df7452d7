// Finds the editing and culling programs on this machine.
import { execFile } from 'node:child_process'
import { access } from 'node:fs/promises'
import os from 'node:os'
import { promisify } from 'node:util'
import type { InstalledPhotoApp } from '../channels.ts'
import { answerParent } from './answerParent.ts'
import { findMacApps } from './macApps.ts'
import { findWindowsApps } from './windowsApps.ts'

const run = promisify(execFile)

async function getInstalledPhotoApplications(): Promise<InstalledPhotoApp[]> {
  if (process.platform === 'darwin') return findMacApps(run, os.homedir())
  if (process.platform === 'win32') {
    const exists = (file: string) =>
      access(file).then(
        () => true,
        () => false,
      )
    return findWindowsApps(run, exists)
  }
  return []
}

await answerParent(() =>
  getInstalledPhotoApplications().catch(error => {
    console.log('Error getting installed apps: ', error)
    return []
  }),
)
