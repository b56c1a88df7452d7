import { execFile } from 'node:child_process'
import os from 'node:os'
import { promisify } from 'node:util'
import { version } from './environment.ts'
import { log } from './support/log.ts'
import { redactSecrets } from './support/redact.ts'

const run = promisify(execFile)

type System = typeof import('systeminformation')
let asking = 0

/**
 * Asks the system for information about itself. On Windows, the library starts four PowerShells, which are released
 * after the last answer.
 */
export async function askSystem<Answer>(ask: (system: System) => Promise<Answer>): Promise<Answer> {
  const system = await import('systeminformation') // takes a while to load and is seldom needed
  asking++
  try {
    return await ask(system)
  } finally {
    if (!--asking) await system.powerShellRelease()
  }
}

const HARDWARE_INFO_COMMAND: Partial<Record<NodeJS.Platform, [program: string, args: string[]]>> = {
  darwin: ['system_profiler', ['-detailLevel', 'mini']],
  win32: ['systeminfo', []],
  linux: ['lscpu', []],
}

export async function getHardwareInfo(): Promise<string> {
  try {
    const command = HARDWARE_INFO_COMMAND[process.platform]
    if (!command) throw new Error(`Nothing is known about ${process.platform}`)
    return (await run(...command, { maxBuffer: 64 * 1024 * 1024, windowsHide: true })).stdout
  } catch (error) {
    log.error('Failed to collect hardware info for support pack', error)
    return `Failed to collect hardware info: ${(error as Error).message}`
  }
}

/** Returns the running programs as CSV, without the passwords and tokens in their arguments. */
export async function getProcessList(): Promise<string> {
  const header = 'USER,PID,PPID,%CPU,%MEM,VSZ,RSS,TTY,STAT,START,COMMAND'
  try {
    const { list } = await askSystem(system => system.processes())
    const lines = list.map(one => {
      const command = redactSecrets(one.params ? `${one.command} ${one.params}` : one.command)
      const numbers = [one.cpu, one.mem, one.memVsz, one.memRss].map(number => number || 0)
      const fields = [one.user, one.pid, one.parentPid, ...numbers, one.tty, one.state, one.started]
      return [...fields.map(field => field ?? ''), `"${command.replaceAll('"', '""')}"`].join(',')
    })
    return [header, ...lines].join('\n')
  } catch (error) {
    log.error('Failed to collect the process list for support pack', error)
    return `${header}\n`
  }
}

export async function getSystemText(): Promise<string> {
  const [{ active, available }, drives] = await Promise.all([askSystem(system => system.mem()), getDiskInfo()])
  const lines = [
    `OS Version: ${os.release()}`,
    `App Version: ${version}`,
    `Memory: ${os.totalmem()}`,
    `Active Memory: ${active}`,
    `Available Memory: ${available}`,
    `CPU's: ${JSON.stringify(os.cpus())}`,
    `Drives: ${drives}`,
  ]
  return `\n${lines.map(line => `          ${line}\n`).join('')}      `
}

export async function getDiskInfo(): Promise<string> {
  try {
    const disks = await askSystem(system => system.fsSize())
    if (!disks.length) return 'No disk information available'
    const rows = disks.map(({ fs, mount, size, used, available, use }) => {
      return [fs, mount, ...[size, used, available].map(formatBytes), `${Math.round(use)}%`]
    })
    return [['Filesystem', 'Mount', 'Size', 'Used', 'Available', 'Use%'], ...rows].map(row => row.join('\t')).join('\n')
  } catch (error) {
    return `Failed to collect disk info: ${(error as Error).message}`
  }
}

export function formatBytes(count: number): string {
  if (!Number.isFinite(count) || count <= 0) return '0 B'
  const units = ['B', 'KB', 'MB', 'GB', 'TB', 'PB']
  const unit = Math.min(Math.floor(Math.log(count) / Math.log(1024)), units.length - 1)
  return `${(count / 1024 ** unit).toFixed(1)} ${units[unit]}`
}

interface Running {
  pid: number
  parentPid: number
  /** In KB. */
  memRss: number
}

/** Returns the machine's load, with the shares of the engine and of the rest, which is mostly the window. */
export async function getSystemLoad(engine: number) {
  const [memory, load, { list }] = await askSystem(({ mem, currentLoad, processes }) =>
    Promise.all([mem(), currentLoad(), processes()]),
  )
  if (!list.some(({ pid }) => pid === engine)) throw new Error('The engine is not running')
  const ofEngine = memoryBelow(engine, list)
  return { memory, load, engine: ofEngine, application: memoryBelow(process.pid, list) - ofEngine }
}

/** Returns the memory of a process and all its child processes, in bytes. */
export function memoryBelow(id: number, list: Running[]): number {
  const own = list.find(({ pid }) => pid === id)?.memRss ?? 0
  const started = list.filter(({ pid, parentPid }) => parentPid === id && pid !== id)
  return started.reduce((sum, { pid }) => sum + memoryBelow(pid, list), own * 1024)
}
