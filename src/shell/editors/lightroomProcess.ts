import { setTimeout as sleep } from 'node:timers/promises'
import { execCommandOnFork } from '../helpers/helpers.ts'
import { log } from '../support/log.ts'

const NAME = 'Adobe Lightroom Classic'

interface LightroomStatus {
  pid?: string
  isUnresponsive?: boolean
  /** Whether it waits for the photographer or for files. */
  isUnbusy?: boolean
  error?: Error
}

/** Returns the first process of Lightroom Classic that macOS lists. */
export async function readLightroomProcessStatus(): Promise<LightroomStatus> {
  const found = await execCommandOnFork('pgrep', ['-x', '--', NAME], { useExec: true })
  const isClosed = (found.error as { code?: unknown } | null)?.code === 1 // the program's code for "no such process"
  const pids = found.data?.split('\n').filter(Boolean) ?? []
  if (found.error && !isClosed) return { error: found.error }
  if (!pids.length) return {}
  const { data, error } = await execCommandOnFork('ps', ['xo', 'pid,state', '-p', pids.join(',')], { useExec: true })
  if (error) return (error as { code?: unknown }).code === 1 ? {} : { error } // the process has ended in between
  const [pid, state = ''] = (data?.split('\n')[1] ?? '').trim().split(/\s+/)
  if (!pid) return {}
  return { pid, isUnresponsive: /^[TU]/.test(state), isUnbusy: /^[SI]/.test(state) }
}

const LOOKS = 6
const PAUSE_MS = 1000

/** Returns the catalog that is open in Lightroom Classic, or false when that is unknown. */
export async function getOpenLightroomCatalog(given?: string | null): Promise<string | false> {
  if (process.platform !== 'darwin' || given === null) return false
  const pid = given ?? (await readLightroomProcessStatus()).pid
  if (!pid) return false
  // otherwise, non-ASCII letters would be printed as codes
  const env = { ...(process.env as Record<string, string>), LC_ALL: 'en_US.UTF-8' }
  for (let look = 1; ; look++) {
    const { data, error } = await execCommandOnFork('lsof', ['-w', '-F', 'n', '-p', pid], { useExec: true, env })
    if (error) {
      log.warn('Attempt to get Lightroom Catalogue path failed with error, but this is not necessarily terminal', error)
      return false
    }
    const catalog = data?.split('\n').find(line => line.endsWith('.lrcat'))
    if (catalog) return catalog.slice(1).trim()
    if (look === LOOKS) return false
    await sleep(PAUSE_MS)
  }
}
