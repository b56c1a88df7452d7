import { type DBSchema, type IDBPDatabase, openDB } from 'idb'
import type { SocketCommand } from '../../../platform/cloud/contract.ts'
import { log } from '../../core/log.ts'

export type QueuedCommand = Exclude<SocketCommand, { cmd: 'auth' }>

export interface QueueRecord {
  id: string
  /** The position in the order of delivery. */
  sequence: number
  command: QueuedCommand
  timestamp: number
  /** The estimated size in bytes. */
  size: number
}

interface Schema extends DBSchema {
  'event-queue': { key: string; value: QueueRecord; indexes: { sequence: number } }
  metadata: { key: string; value: { key: string; value: unknown } }
}

const LAST_CONTEXT = 'lastSentMetadata'
const READ_AT_ONCE = 200

/**
 * The events on disk that wait for the cloud. The database is opened when it is first needed, and again after a
 * failure.
 */
export const queueStorage = {
  async lastSequence(): Promise<number> {
    const db = await database()
    const cursor = await db.transaction('event-queue').store.index('sequence').openKeyCursor(null, 'prev')
    return cursor?.key ?? -1
  },

  /** Adds all records in one transaction, which is many times faster than one for each. Returns their size in bytes. */
  async add(records: readonly QueueRecord[]): Promise<number> {
    const transaction = (await database()).transaction('event-queue', 'readwrite')
    let bytes = 0
    for (const record of records) {
      try {
        transaction.store.add(record).catch(() => {}) // the transaction reports the error
        bytes += record.size
      } catch (error) {
        log.warn('An event that cannot be stored is left out', topicOf(record.command), String(error))
      }
    }
    await transaction.done
    return bytes
  },

  async put(record: QueueRecord): Promise<void> {
    await (await database()).put('event-queue', record)
  },
  async find(id: string): Promise<QueueRecord | undefined> {
    return (await database()).get('event-queue', id)
  },
  async readAfter(sequence: number, count: number): Promise<QueueRecord[]> {
    return (await database()).getAllFromIndex('event-queue', 'sequence', IDBKeyRange.lowerBound(sequence, true), count)
  },
  async remove(ids: readonly string[]): Promise<void> {
    const transaction = (await database()).transaction('event-queue', 'readwrite')
    for (const id of ids) transaction.store.delete(id).catch(() => {})
    await transaction.done
  },

  /**
   * Returns the size of all records whose ids come before the given one. It reads a few at a time, because there may be
   * very many.
   */
  async sizeBefore(id: string): Promise<number> {
    const db = await database()
    let bytes = 0
    let last = ''
    while (true) {
      const records = await db.getAll('event-queue', IDBKeyRange.bound(last, id, true, true), READ_AT_ONCE)
      for (const { size } of records) bytes += size
      if (records.length < READ_AT_ONCE) return bytes
      last = records.at(-1)!.id
    }
  },
  async removeBefore(id: string): Promise<void> {
    await (await database()).delete('event-queue', IDBKeyRange.upperBound(id, true))
  },

  /** Returns the last context that the cloud accepted, from this run or an earlier one. */
  async lastContext(): Promise<QueuedCommand | undefined> {
    return (await (await database()).get('metadata', LAST_CONTEXT))?.value as QueuedCommand | undefined
  },
  async setLastContext(value: QueuedCommand): Promise<void> {
    await (await database()).put('metadata', { key: LAST_CONTEXT, value })
  },
}

export const topicOf = (command: QueuedCommand): string =>
  command.cmd === 'publish_event' ? command.event.topic : command.cmd

let opened: Promise<IDBPDatabase<Schema>> | undefined

function database(): Promise<IDBPDatabase<Schema>> {
  opened ??= openDB<Schema>('orvelle-tessary-analytics', 2, {
    upgrade(db) {
      if (!db.objectStoreNames.contains('event-queue'))
        db.createObjectStore('event-queue', { keyPath: 'id' }).createIndex('sequence', 'sequence')
      if (!db.objectStoreNames.contains('metadata')) db.createObjectStore('metadata', { keyPath: 'key' })
    },
    terminated: forget,
  }).catch(error => {
    log.warn('Failed to open IndexedDB:', String(error))
    forget()
    throw error
  })
  return opened
}
const forget = () => {
  opened = undefined
}
