// Runs utility scripts, each in a process of its own, and passes on what they answer.
import { fork } from 'node:child_process'
import { QUIETLY } from '../../../platform/helperProcess.ts'

export interface UtilityTask {
  /** The script; it sends its answer as a message. */
  utilPath: string
  args: string[]
  taskId: string
}
export interface UtilityReply {
  success: boolean
  data?: unknown
  error?: unknown
  /** Of the error, which would lose it on the way. */
  code?: unknown
  taskId: string
}

process.on('disconnect', () => process.exit())
process.on('message', ({ utilPath, args, taskId }: UtilityTask) => {
  const relay = (reply: Omit<UtilityReply, 'taskId'>) => process.send!({ ...reply, taskId })
  const script = fork(utilPath, args, { silent: true, execArgv: QUIETLY, serialization: 'advanced' })
  script.on('message', reply => relay(reply as UtilityReply))
  script.on('error', error => relay({ success: false, error }))
  script.stdout!.resume()
  script.stderr!.on('data', chunk => relay({ success: false, error: String(chunk) }))
  // Whoever waits has been answered by now, unless the script gave no word.
  script.on('close', code => relay({ success: false, error: `The script ended without an answer (${code})` }))
})
