import { log, reportError } from '../../core/log.ts'
import { type QueuedCommand, type QueueRecord, queueStorage, topicOf } from './storage.ts'

export const EVENT_QUEUE_CAPACITY_BYTES = 200 * 1024 * 1024
/** Events within this time are stored together. */
const GATHER_MS = 100
/** The most events that wait in memory while the storage is slow. */
const GATHERED_AT_MOST = 5000
/** The pause after the storage was full or unavailable. */
const REST_MS = 60_000
const LEGACY_QUEUE_KEY = 'event-queue'
const LEGACY_CONTEXT_KEY = 'last-event-metadata'

/** Keeps commands on disk, in order, until they are delivered. Its failures never reach a caller. */
export class EventQueue {
  #stored: () => void
  #gathered: QueuedCommand[] = []
  #timer: ReturnType<typeof setTimeout> | undefined
  #storing: Promise<unknown> = Promise.resolve()
  #next = 0
  #seeded: Promise<void> | undefined
  #count = 0
  #bytes = 0
  #restsUntil = 0
  #isDropping = false

  /** `stored` runs whenever there is something new to deliver. */
  constructor(stored: () => void) {
    this.#stored = stored
  }

  get isEmpty(): boolean {
    return this.#bytes <= 0
  }

  add(command: QueuedCommand): void {
    if (performance.now() < this.#restsUntil || this.#isFull()) return
    this.#gathered.push(command)
    this.#timer ??= setTimeout(() => this.flush(), GATHER_MS)
  }

  /** Stores all collected commands at once. Call it before the page closes. */
  flush(): Promise<unknown> {
    clearTimeout(this.#timer)
    this.#timer = undefined
    const commands = this.#gathered
    this.#gathered = []
    if (commands.length) this.#storing = this.#storing.then(() => this.#store(commands))
    return this.#storing
  }

  /** Takes over the events of earlier versions and runs. If there are too many ever to be sent, they are deleted. */
  async begin(): Promise<void> {
    try {
      await this.#migrate()
      const thisRun = String(Math.floor(performance.timeOrigin))
      const bytes = await queueStorage.sizeBefore(thisRun)
      this.#bytes += bytes
      if (bytes < EVENT_QUEUE_CAPACITY_BYTES) return
      log.warn(`Large event queue on app start, queue size: ${inMiB(bytes)}MB. Clearing queue.`)
      reportError(new Error('Event queue at capacity on start up'))
      await queueStorage.removeBefore(thisRun)
      this.#bytes -= bytes
    } catch (error) {
      this.#rest('Error getting IndexedDB queue size', error)
    }
  }

  async remove(records: readonly QueueRecord[]): Promise<void> {
    await queueStorage.remove(records.map(({ id }) => id))
    for (const { size } of records) this.#bytes -= size
  }

  async moveToBack(record: QueueRecord): Promise<void> {
    await queueStorage.put({ ...record, sequence: await this.#takeSequence() })
  }

  async #store(commands: readonly QueuedCommand[]): Promise<boolean> {
    try {
      const records: QueueRecord[] = []
      for (const command of commands) records.push(this.#recordOf(command, await this.#takeSequence()))
      const bytes = await queueStorage.add(records) // other records may be removed meanwhile
      this.#bytes += bytes
      this.#stored()
      return true
    } catch (error) {
      this.#rest('Error adding item to IndexedDB queue', error)
      return false
    }
  }

  #recordOf(command: QueuedCommand, sequence: number): QueueRecord {
    const timestamp = Date.now()
    const id = `${timestamp}-${this.#count++}-${Math.random().toString(36).slice(2, 11).padEnd(9, '0')}`
    return { id, sequence, command, timestamp, size: sizeOf({ id, sequence, command, timestamp }) }
  }

  async #takeSequence(): Promise<number> {
    await (this.#seeded ??= this.#seed())
    return this.#next++
  }
  async #seed(): Promise<void> {
    try {
      this.#next = (await queueStorage.lastSequence()) + 1
    } catch (error) {
      this.#seeded = undefined
      throw error
    }
  }

  #isFull(): boolean {
    const isFull = this.#bytes >= EVENT_QUEUE_CAPACITY_BYTES || this.#gathered.length >= GATHERED_AT_MOST
    if (isFull && !this.#isDropping)
      log.warn(`Dropping event as queue is at capacity 200MB (current: ${inMiB(this.#bytes)}MB)`)
    this.#isDropping = isFull
    return isFull
  }

  #rest(message: string, error: unknown): void {
    log.warn(message, String(error))
    reportError(error)
    this.#restsUntil = performance.now() + REST_MS
  }

  /** Earlier versions kept the queue and the context in local storage. */
  async #migrate(): Promise<void> {
    const commands = parse(localStorage.getItem(LEGACY_QUEUE_KEY))
    if (Array.isArray(commands) && (await this.#store(commands))) {
      localStorage.removeItem(LEGACY_QUEUE_KEY)
      log.info(`Migrated ${commands.length} events from localStorage to IndexedDB`)
    }
    const context = parse(localStorage.getItem(LEGACY_CONTEXT_KEY))
    if (!context) return
    await queueStorage.setLastContext(context as QueuedCommand)
    localStorage.removeItem(LEGACY_CONTEXT_KEY)
  }
}

const inMiB = (bytes: number) => (bytes / 1024 / 1024).toFixed(2)

function sizeOf(record: Omit<QueueRecord, 'size'>): number {
  try {
    return 2 * JSON.stringify(record).length
  } catch (error) {
    log.warn('Error calculating record size', topicOf(record.command), String(error))
    return 1024
  }
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return undefined
  }
}
