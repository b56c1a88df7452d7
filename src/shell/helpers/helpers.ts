import { randomUUID } from 'node:crypto'
import { fileURLToPath } from 'node:url'
import { HelperProcess } from '../../../platform/helperProcess.ts'
import { TaskProcess } from '../../../platform/taskProcess.ts'
import type { DriveTasks } from './driveTasks.ts'
import type { Command, CommandOptions, CommandResult } from './spawnWorker.ts'
import type { SystemTasks } from './systemInfoWorker.ts'
import type { UtilityReply, UtilityTask } from './utilSpawnWorker.ts'

const script = (name: string) => new URL(name, import.meta.url)

// Each process starts when it is first needed.
export const spawnWorker = new HelperProcess<Command, CommandResult & { taskId: string }>(script('spawnWorker.ts'))
export const utilSpawnWorker = new HelperProcess<UtilityTask, UtilityReply>(script('utilSpawnWorker.ts'))
/** Has a process of its own, because it may be busy for a long time. */
export const captureOneWorker = new HelperProcess<UtilityTask, UtilityReply>(script('utilSpawnWorker.ts'))
const driveWorker = new TaskProcess<DriveTasks>(script('driveWorker.ts'))
const systemInfoWorker = new TaskProcess<SystemTasks>(script('systemInfoWorker.ts'))

/**
 * Runs a program with a list of arguments, never through a shell. With `useExec`, it waits for the output. Otherwise,
 * it returns once the program has started. It never rejects, because errors are part of the answer.
 */
export async function execCommandOnFork(
  cmd: string,
  args: string[] = [],
  options: CommandOptions = { useExec: false },
): Promise<CommandResult> {
  const taskId = randomUUID()
  try {
    const reply = await spawnWorker.request({ cmd, args, options, taskId }, reply => reply.taskId === taskId)
    const { data, error, code } = reply
    return { data, error: error && Object.assign(error, { code }) }
  } catch (error) {
    return { data: null, error: error as Error }
  }
}

/** Runs a script of this folder, which answers with `answerParent`. Rejects with the script's error output. */
export async function runUtility<Data>(name: string, args: string[] = [], worker = utilSpawnWorker): Promise<Data> {
  const taskId = randomUUID()
  const utilPath = fileURLToPath(script(name))
  const reply = await worker.request({ utilPath, args, taskId }, reply => reply.taskId === taskId)
  const { success, error, code } = reply
  if (!success) throw Object.assign(error instanceof Error ? error : new Error(String(error)), { code })
  return reply.data as Data
}

export const getSystemInfo = (name: string): Promise<unknown> => systemInfoWorker.run('ask', name)

/** Works on the photographer's files in another process. Drives may hang, and the main process must not. */
export const onDrive: TaskProcess<DriveTasks>['run'] = (name, ...args) => driveWorker.run(name, ...args)
