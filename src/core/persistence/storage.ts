import { createStore, delMany, entries, setMany } from 'idb-keyval'
import { log, reportError } from '../log.ts'

/** The page's local storage holds this many characters, keys included. */
const ROOM = 5_242_880

let warned = false

/**
 * Small texts that can be read without waiting. `setItem` never throws into the store; it returns whether the text was
 * stored.
 */
export const persistStorage = {
  getItem: (key: string): string | null => localStorage.getItem(key),
  setItem(key: string, text: string): boolean {
    if (text.length > ROOM && !warned) {
      warned = true
      reportError(new Error('Stored state exceeds local storage'), { key, characters: text.length })
    }
    try {
      localStorage.setItem(key, text)
      return true
    } catch (error) {
      log.error('State could not be stored', { key, characters: text.length, error: String(error) })
      return false
    }
  },
  removeItem: (key: string): void => localStorage.removeItem(key),
}
export type TextStorage = typeof persistStorage

/** Storage for many texts. They are read many times faster than records of the same content. */
export interface RecordStorage {
  readAll(): Promise<[key: string, text: string][]>
  /** Undefined removes the text. */
  write(changes: readonly [key: string, text: string | undefined][]): Promise<void>
}

export function indexedDbRecords(name: string): RecordStorage {
  let opened: ReturnType<typeof createStore> | undefined
  const store = () => (opened ??= createStore(name, 'records'))
  return {
    readAll: () => entries<string, string>(store()),
    async write(changes) {
      const gone = changes.filter(([, value]) => value === undefined).map(([key]) => key)
      const kept = changes.filter(([, value]) => value !== undefined)
      await Promise.all([gone.length && delMany(gone, store()), kept.length && setMany([...kept], store())])
    },
  }
}

/** Keys that earlier versions wrote and nothing reads any more. */
const OBSOLETE_KEYS = [
  'edit-feedback-prompt',
  'edit-feedback-prompted-projects',
  'edit-scheduled-feedback-prompt-delay',
  'prompt-tracking-images-viewed',
  'prompt-tracking-ship-to-editor-opened-once',
  'feedback-tracking-last-used-closeups-panel',
  'feedback-tracking-last-used-image-assessments',
  'feedback-tracking-last-used-face-assessments',
  'feedback-tracking-last-used-scenes-view',
  'feedback-tracking-last-used-ship',
  'feedback-tracking-last-used-face-zoom',
  'feedback-tracking-question-counts',
]
export function removeObsoleteKeys(storage: Pick<TextStorage, 'removeItem'> = persistStorage): void {
  for (const key of OBSOLETE_KEYS) {
    try {
      storage.removeItem(key)
    } catch {
      // obsolete keys only take up room
    }
  }
}
