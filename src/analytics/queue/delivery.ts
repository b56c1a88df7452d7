import { log, reportError } from '../../core/log.ts'
import type { EventQueue } from './queue.ts'
import { type QueuedCommand, type QueueRecord, queueStorage, topicOf } from './storage.ts'

/** The result of sending a command. `lost`: the connection broke before the answer came. */
export type Outcome = 'accepted' | 'refused' | 'lost'

interface Link {
  readonly isReady: boolean
  deliver(command: QueuedCommand): Promise<Outcome>
  /** Adds what was not yet known when the command was stored. */
  complete(command: QueuedCommand): QueuedCommand
}

const READ_AT_ONCE = 50
/** The pause after each reading, so that weeks of events don't take the page's time from the photographer. */
const PAUSE_MS = 100
/** A command that breaks the connection this often must let the others pass. */
const MOST_LOSSES = 3
/** After this many refusals in a row, the cloud must be in trouble, not the events. */
const TROUBLE_AFTER = 5
const FIRST_DELAY_MS = 10_000
const LONGEST_DELAY_MS = 300_000
/** Returns a delay of 10 s that doubles with each attempt, up to 5 minutes. */
export const retryDelay = (attempt: number): number => Math.min(FIRST_DELAY_MS * 2 ** (attempt - 1), LONGEST_DELAY_MS)

/**
 * Sends the queue to the cloud, one command after the other, each until it is accepted. Refused commands let the others
 * pass. Delivered ones are removed a few at a time: after a crash some are sent twice, which the cloud counts once.
 */
export class Delivery {
  #queue: EventQueue
  #link: Link
  #ahead: QueueRecord[] = []
  #readUpTo = Number.NEGATIVE_INFINITY
  #delivered: QueueRecord[] = []
  /** The context to send before everything else. It describes the circumstances of the next events. */
  #context: QueuedCommand | undefined
  #refusals = new Map<string, number>()
  /** The number of times the connection broke while the next command was being sent. */
  #losses = 0
  /** Ids of refused commands that are due again. */
  #due: string[] = []
  #refusedInARow = 0
  #isRunning = false
  #isWanted = false

  constructor(queue: EventQueue, link: Link) {
    this.#queue = queue
    this.#link = link
  }

  /** Call it when the connection is ready. After a break, the context is sent again. */
  async resume(isAgain: boolean): Promise<void> {
    if (isAgain || !this.#queue.isEmpty)
      this.#context = await queueStorage.lastContext().catch(failed('Error getting metadata key lastSentMetadata'))
    await this.wake()
  }

  /** Call it when there may be something to deliver. */
  async wake(): Promise<void> {
    this.#isWanted = true
    if (this.#isRunning) return
    this.#isRunning = true
    try {
      while (this.#isWanted) {
        this.#isWanted = false
        await this.#deliverAll()
      }
    } catch (error) {
      failed('Error getting first record from IndexedDB queue')(error)
    }
    this.#isRunning = false
  }

  async #deliverAll(): Promise<void> {
    while (this.#link.isReady) {
      const context = this.#context
      this.#context = undefined
      if (context) await this.#link.deliver(context)
      const record = await this.#next()
      if (!record) return
      const command = this.#link.complete(record.command)
      if (!this.#link.isReady) return void this.#ahead.unshift(record) // the connection has broken meanwhile
      const outcome = await this.#link.deliver(command)
      this.#losses = outcome === 'lost' ? this.#losses + 1 : 0
      if (this.#losses === MOST_LOSSES) {
        this.#losses = 0
        await this.#queue.moveToBack(record)
      } else if (outcome === 'lost') this.#ahead.unshift(record)
      else if (outcome === 'refused') await this.#refused(record)
      else await this.#accepted(record, command)
    }
  }

  async #next(): Promise<QueueRecord | undefined> {
    while (this.#due.length) {
      const record = await queueStorage.find(this.#due.shift()!)
      if (record) return record
    }
    if (!this.#ahead.length) {
      const delivered = this.#delivered
      this.#delivered = []
      if (delivered.length)
        await this.#queue.remove(delivered).catch(failed('Error deleting record from IndexedDB queue'))
      if (delivered.length === READ_AT_ONCE) await new Promise(done => setTimeout(done, PAUSE_MS))
      this.#ahead = await queueStorage.readAfter(this.#readUpTo, READ_AT_ONCE)
      this.#readUpTo = this.#ahead.at(-1)?.sequence ?? this.#readUpTo
    }
    return this.#ahead.shift()
  }

  async #accepted(record: QueueRecord, command: QueuedCommand): Promise<void> {
    this.#refusedInARow = 0
    this.#refusals.delete(record.id)
    this.#delivered.push(record)
    if (command.cmd === 'set_meta')
      await queueStorage.setLastContext(command).catch(failed('Error setting metadata key lastSentMetadata'))
  }

  /** Puts a refused command behind all others. If it is refused again, it waits, longer each time. */
  async #refused(record: QueueRecord): Promise<void> {
    const times = (this.#refusals.get(record.id) ?? 0) + 1
    this.#refusals.set(record.id, times)
    if (times === 1) {
      if (this.#refusedInARow < TROUBLE_AFTER)
        reportError(new Error('The cloud refused an event'), { topic: topicOf(record.command) })
      await this.#queue.moveToBack(record)
    } else {
      setTimeout(
        () => {
          this.#due.push(record.id)
          void this.wake()
        },
        retryDelay(times - 1),
      )
    }
    const trouble = ++this.#refusedInARow - TROUBLE_AFTER
    if (trouble > 0) await new Promise(done => setTimeout(done, retryDelay(trouble)))
  }
}

const failed = (message: string) => (error: unknown) => {
  log.warn(message, String(error))
  reportError(error)
  return undefined
}
