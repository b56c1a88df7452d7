import { type ChildProcess, fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'

type Listener = (reply: unknown) => void

/**
 * A process beside this one, for work that would hold it up. It ends with this one; should it end earlier, the next
 * message starts it again.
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
    child.setMaxListeners(0) // one for each request that is under way
    const end = () => child.kill()
    process.on('exit', end)
    child.once('exit', () => process.off('exit', end))
    this.#child = child
    return child
  }

  /** The next message starts another one. */
  end(): void {
    if (this.#child?.connected) this.#child.disconnect()
  }

  /** Whatever it is at: it may not hear anything any more. The next message starts another one. */
  kill(): void {
    this.#child?.kill('SIGKILL')
    this.#child = undefined
  }

  /** Sends the message and gives the first reply that is meant for it. */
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
 * Once it has started itself anew, the program has no terminal on Windows: what it starts would open black windows. `fork`
 * takes this too, though its types don't tell.
 */
const HIDDEN = { windowsHide: true }

/** Whatever a script says on its error output counts as its failure, so the runtime's own remarks stay out of it. */
export const QUIETLY = ['--no-warnings']
