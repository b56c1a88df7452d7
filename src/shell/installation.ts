import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { bundleId } from './environment.ts'
import { getSystemInfo } from './helpers/helpers.ts'
import { askSystem } from './machine.ts'
import { mainMessages } from './messages.ts'
import { runtime } from './runtime.ts'
import { replaceFile } from './settings.ts'
import { log } from './support/log.ts'

/** Provides the install id, the versions that have run here and the kind of machine. */
export function initInstallation(): void {
  const { handle } = mainMessages
  handle('get-install-id', getInstallId)
  handle('run-information-exists', () => existsSync(runInformationFile()))
  handle('run-information-read', readRunInformation)
  handle('run-information-add', addRunInformation)
  handle('system-info', getSystemInfo)
  handle('is-low-end-machine', isLowEndMachine)
}

let drawn: string | undefined

/** Reads and writes synchronously, so that two requests at the same moment get the same id. */
function getInstallId(): string {
  const file = path.join(runtime.path('userData'), 'installId.txt')
  try {
    const known = existsSync(file) && readFileSync(file, 'utf8')
    if (known) return known
  } catch (error) {
    log.error('The install id cannot be read and is drawn anew', error)
  }
  drawn ??= randomUUID()
  try {
    mkdirSync(path.dirname(file), { recursive: true })
    writeFileSync(file, drawn)
  } catch (error) {
    // the program cannot start without an id, so a full disk must not stop it
    log.error('The install id holds for this run only', error)
  }
  return drawn
}

function runInformationFile(): string {
  const own = process.env.APP_DATA_PATH // a folder for everything that a run stores
  return path.join(own ? path.resolve(own) : path.join(runtime.path('appData'), bundleId), 'runInformation.json')
}

function readRunInformation(): Record<string, boolean> {
  const file = runInformationFile()
  try {
    if (!existsSync(file)) {
      mkdirSync(path.dirname(file), { recursive: true })
      writeFileSync(file, '{}')
    }
    const content = JSON.parse(readFileSync(file, 'utf8'))
    return typeof content === 'object' && content !== null ? content : {}
  } catch (error) {
    log.error('The run information cannot be read', error)
    return {}
  }
}

let adding = Promise.resolve()

function addRunInformation(version: string): Promise<void> {
  adding = adding
    .catch(() => {}) // the caller of the failed change already knows
    .then(() => replaceFile(runInformationFile(), JSON.stringify({ ...readRunInformation(), [version]: true })))
  return adding
}

async function isLowEndMachine(): Promise<boolean> {
  try {
    return (await askSystem(system => system.cpu())).physicalCores <= 2
  } catch (error) {
    log.error('Failed to get CPU info', error)
    return false
  }
}
