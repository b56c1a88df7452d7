// Runs the commands of `execCommandOnFork` in a separate process.
import { execFile, spawn } from 'node:child_process'
import { recordProgram } from '../../../platform/runtime/programs.ts'

export interface CommandOptions {
  /** Waits for the program and returns its output. */
  useExec?: boolean
  /** Accepts the output even if the program also wrote to its error output. */
  mayComplain?: boolean
  cwd?: string
  env?: Record<string, string>
}
export interface Command {
  cmd: string
  args: string[]
  options: CommandOptions
  taskId: string
}
export interface CommandResult {
  data: string | null
  error: Error | null
  /** The program's exit code. Errors lose theirs when they are sent between processes. */
  code?: unknown
}

process.on('disconnect', () => process.exit())
process.on('message', ({ cmd, args, options: { useExec, ...options }, taskId }: Command) => {
  const answer = ({ data, error }: CommandResult) =>
    process.send!({ data, error, code: (error as NodeJS.ErrnoException | null)?.code, taskId })
  try {
    if (useExec) collectOutput(cmd, args, options, answer)
    else startDetached(cmd, args, options, answer)
  } catch (error) {
    answer({ data: null, error: error as Error })
  }
})

type Answer = (result: CommandResult) => void
type ProcessOptions = Omit<CommandOptions, 'useExec'>

function collectOutput(cmd: string, args: string[], given: ProcessOptions, answer: Answer): void {
  const { mayComplain, ...options } = given
  execFile(cmd, args, { ...options, maxBuffer: 64 * 1024 * 1024, windowsHide: true }, (error, output, complaints) =>
    answer({
      data: error || (complaints && !mayComplain) ? null : output,
      error: error && correctMissingProgramError(cmd, error),
    }),
  )
}

function startDetached(cmd: string, args: string[], options: ProcessOptions, answer: Answer): void {
  const started = () => answer({ data: '', error: null })
  if (recordProgram([cmd, ...args])) {
    started()
    return
  }
  const child = spawn(cmd, args, { ...options, detached: true, stdio: 'ignore' })
  child.once('spawn', started)
  child.once('error', error => answer({ data: null, error: correctMissingProgramError(cmd, error) }))
  child.unref()
}

/**
 * When PATH contains a folder that cannot be entered, the system reports a missing program as "not allowed". This
 * corrects the error.
 */
function correctMissingProgramError(cmd: string, error: Error & { code?: unknown }): Error {
  if (error.code !== 'EACCES' || /[\\/]/.test(cmd)) return error
  return Object.assign(new Error(`spawn ${cmd} ENOENT`), { code: 'ENOENT' })
}
