import { type ChildProcess, fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'

type Listener = (reply: unknown) => void

/**
 * A child process for work that would block this one. It ends with this process. If it ends earlier, the next message
 * starts it again.
 */
export class HelperProcess<Message, Reply> {
  #script: string
  #environment: NodeJS.ProcessEnv
  #child: ChildProcess | undefined

  constructor(script: URL, environment: NodeJS.ProcessEnv = {}) {
    this.#script = fileURLToPath(script)
    this.#environment = environment
  }

  start(): ChildProcess {
    if (this.#child?.connected && this.#child.signalCode === null && this.#child.exitCode === null) return this.#child
    const child = fork(this.#script, {
      ...HIDDEN,
      execArgv: QUIETLY,
      serialization: 'advanced',
      env: { ...process.env, ...this.#environment },
    })
    child.setMaxListeners(0) // each running request has a listener
    const end = () => child.kill()
    process.on('exit', end)
    child.once('exit', () => process.off('exit', end))
    this.#child = child
    return child
  }

  /** Ends the process after its current work. The next message starts a new one. */
  end(): void {
    if (this.#child?.connected) this.#child.disconnect()
  }

  /** Kills the process, even if it no longer responds. The next message starts a new one. */
  kill(): void {
    this.#child?.kill('SIGKILL')
    this.#child = undefined
  }

  /** Sends the message and resolves with the first reply that belongs to it. */
  request(message: Message, isAnswer: (reply: Reply) => boolean): Promise<Reply> {
    const child = this.start()
    return new Promise((resolve, reject) => {
      const listen: Listener = reply => {
        if (isAnswer(reply as Reply)) settle(() => resolve(reply as Reply))
      }
      const fail = (reason: unknown) =>
        settle(() => reject(reason instanceof Error ? reason : new Error('The helper process has ended')))
      const settle = (finish: () => void) => {
        child.off('message', listen).off('error', fail).off('exit', fail)
        finish()
      }
      child.on('message', listen).on('error', fail).on('exit', fail)
      child.send(message as object, error => error && fail(error))
    })
  }
}

/**
 * On Windows, a restarted program has no terminal, and its child processes would open black windows. `fork` accepts
 * this option, although its types do not list it.
 */
const HIDDEN = { windowsHide: true }

/** Any text that a script writes to its error output counts as its failure, so the runtime's own warnings are off. */
export const QUIETLY = ['--no-warnings']
