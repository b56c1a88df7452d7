import { log, reportError } from '../../core/log.ts'
import type { EventQueue } from './queue.ts'
import { type QueuedCommand, type QueueRecord, queueStorage, topicOf } from './storage.ts'

/** `lost`: the connection broke before the answer came. */
export type Outcome = 'accepted' | 'refused' | 'lost'

export interface Link {
  readonly isReady: boolean
  deliver(command: QueuedCommand): Promise<Outcome>
  /** Adds what was not known yet when the command was stored. */
  complete(command: QueuedCommand): QueuedCommand
}

const READ_AT_ONCE = 50
/** After each reading: weeks of events must not take the page's time from the photographer. */
const PAUSE_MS = 100
/** What breaks the connection so often lets the others pass. */
const MOST_LOSSES = 3
/** So many refusals one after the other mean that the cloud is in trouble, not the events. */
const TROUBLE_AFTER = 5
const FIRST_DELAY_MS = 10_000
const LONGEST_DELAY_MS = 300_000
/** 10 s, doubling to 5 minutes. */
export const retryDelay = (attempt: number): number => Math.min(FIRST_DELAY_MS * 2 ** (attempt - 1), LONGEST_DELAY_MS)

/**
 * Brings what the queue holds to the cloud: one command after the other, each until it is taken. What is refused lets the
 * others pass. Those delivered are removed a few at a time: after a crash some are sent twice, which counts once.
 */
export class Delivery {
  #queue: EventQueue
  #link: Link
  #ahead: QueueRecord[] = []
  #readUpTo = Number.NEGATIVE_INFINITY
  #delivered: QueueRecord[] = []
  /** Comes before everything else: it says in which circumstances the next events happened. */
  #context: QueuedCommand | undefined
  #refusals = new Map<string, number>()
  /** How often the connection broke while the next one was on its way. */
  #losses = 0
  /** Refused before, and due again. */
  #due: string[] = []
  #refusedInARow = 0
  #isRunning = false
  #isWanted = false

  constructor(queue: EventQueue, link: Link) {
    this.#queue = queue
    this.#link = link
  }

  /** The connection is there. After a break the cloud is told the context once more. */
  async resume(isAgain: boolean): Promise<void> {
    if (isAgain || !this.#queue.isEmpty)
      this.#context = await queueStorage.lastContext().catch(failed('Error getting metadata key lastSentMetadata'))
    await this.wake()
  }

  /** There may be something to deliver. */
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
      if (!this.#link.isReady) return void this.#ahead.unshift(record) // it has broken meanwhile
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

  /** The first time it goes behind all others; from then on it waits, longer each time. */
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
