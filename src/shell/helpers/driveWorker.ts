// Works on the photographer's drives. One that hangs holds up the process that asks it for something, and that process
// cannot even end: so this is none but this one.
import { setTimeout as sleep } from 'node:timers/promises'
import { removeParts } from '../../../platform/files.ts'
import { pack } from '../../../platform/runtime/wire.ts'
import { driveTasks } from './driveTasks.ts'

export interface DriveTask {
  name: keyof typeof driveTasks
  args: unknown[]
  taskId: string
}
export interface DriveReply {
  taskId: string
  /** [what went wrong, or what came out of it], packed: else errors would lose their codes. */
  answer: string
}

process.on('message', async ({ name, args, taskId }: DriveTask) => {
  const work = driveTasks[name] as (...args: unknown[]) => Promise<unknown>
  const answer = await work(...args).then(
    value => [null, value],
    error => [error, null],
  )
  process.send!({ taskId, answer: pack(answer) })
})
process.on('disconnect', end)
process.on('SIGTERM', end)

/** An ordinary end would wait for the drive that hangs. */
async function end(): Promise<void> {
  await Promise.race([removeParts(), sleep(1000)]).catch(() => {})
  process.kill(process.pid, 'SIGKILL')
}
