// Runs utility scripts, each in a separate process, and passes on their answers.
import { fork } from 'node:child_process'
import { QUIETLY } from '../../../platform/helperProcess.ts'

export interface UtilityTask {
  /** The path of the script, which sends its answer as a message. */
  utilPath: string
  args: string[]
  taskId: string
}
export interface UtilityReply {
  success: boolean
  data?: unknown
  error?: unknown
  /** The error's code, which would otherwise be lost between processes. */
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
  // This answer counts only if the script has not sent any.
  script.on('close', code => relay({ success: false, error: `The script ended without an answer (${code})` }))
})
