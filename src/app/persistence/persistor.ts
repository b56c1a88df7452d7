import type { IdMap } from '../../core/idMap.ts'
import { log } from '../../core/log.ts'
import {
  indexedDbRecords,
  persistStorage,
  type RecordStorage,
  type TextStorage,
} from '../../core/persistence/storage.ts'
import type { StoredState } from './migrations.ts'
import { persistConfig } from './persistConfig.ts'
import { readStoredState } from './restore.ts'

interface Store {
  getState(): StoredState
  subscribe(listener: () => void): void
}
interface Persistor {
  /** Resolves when the stored state is in the store, except for the branches. Unreadable data is backed up. */
  restored: Promise<void>
  /** Saves changes at once. Call it before the page closes. */
  flush(): Promise<void>
}

/**
 * How long to wait for more changes before saving in an idle moment. It never saves while a key is held, but always
 * within a second.
 */
const GATHER_MS = 500
/** How long to wait before trying again, because full or missing storage may recover soon. */
const RETRY_MS = 5000

export function createPersistor(
  store: Store,
  lay: (slices: StoredState) => void,
  texts: TextStorage = persistStorage,
  records: RecordStorage = indexedDbRecords('tessary'),
): Persistor {
  const initial = store.getState()
  /**
   * The slices that were serialised last. They are compared by reference, so only changed ones are serialised again.
   */
  const worded: StoredState = {}
  const slices: Record<string, string> = {}
  let areSlicesStored = true
  /** The branches as stored. Undefined until they have been read. */
  let branches: Branches | undefined
  let cancel: (() => void) | undefined

  const restored = restore()
  const complete = restored.then(restoreBranches).then(() => {
    store.subscribe(schedule)
    schedule()
  })
  return { restored, flush: () => complete.then(save) }

  async function restore(): Promise<void> {
    const text = readText()
    const { state, keepAside } = readStoredState(text, initial)
    if (keepAside) {
      log.warn('Stored state is kept aside', keepAside)
      await attempt(records.write([[`aside ${new Date().toISOString()}`, text!]]))
    }
    // anything changed before the stored state was loaded is newer
    const now = store.getState()
    lay(Object.fromEntries(Object.entries(state).filter(([key]) => now[key] === initial[key])))
  }

  /**
   * Loads the branches. This can take a moment, and no view needs them at once. Nothing is saved before they are
   * loaded.
   */
  async function restoreBranches(): Promise<void> {
    const texts = await attempt(records.readAll())
    if (!texts) return
    branches = {}
    for (const [key, text] of texts) {
      const [branch, projectId, drawer] = key.split(' ') as [string, string, string]
      if (!(branch in persistConfig.branches)) continue
      const values = parse(text)
      if (!values) continue
      branches[branch] ??= {}
      branches[branch][projectId] ??= {}
      branches[branch][projectId][drawer] = values
    }
    for (const [branch, { read, restore }] of Object.entries(persistConfig.branches)) {
      const now = read(store.getState())
      const maps = Object.entries(branches[branch] ?? {}).map(([id, stored]) => [id, mergeIdMaps(stored, now[id])])
      if (maps.length) lay(restore(store.getState(), Object.fromEntries(maps)))
    }
  }

  function readText(): string | null {
    try {
      return texts.getItem(persistConfig.key)
    } catch (error) {
      log.error('Stored state could not be read', String(error))
      return null
    }
  }

  function schedule(): void {
    if (cancel) return
    const state = store.getState()
    if (Object.keys(persistConfig.slices).every(key => state[key] === worded[key])) return
    cancel = whenIdle(() => void save())
  }

  async function save(): Promise<void> {
    cancel?.()
    cancel = undefined
    saveSlices()
    const areBranchesStored = await saveBranches()
    if (!areSlicesStored || !areBranchesStored) cancel ??= later(save, RETRY_MS)
  }

  function saveSlices(): void {
    const state = store.getState()
    for (const [key, { without = [], store }] of Object.entries(persistConfig.slices)) {
      if (!(key in state) || state[key] === worded[key]) continue
      worded[key] = state[key]
      const kept = Object.entries(store ? store(state[key]) : state[key]).filter(([field]) => !without.includes(field))
      const text = JSON.stringify(Object.fromEntries(kept))
      if (text === slices[key]) continue
      slices[key] = text
      areSlicesStored = false
    }
    if (areSlicesStored) return
    const all = Object.entries(slices).map(([key, text]) => `${JSON.stringify(key)}:${text}`)
    areSlicesStored = texts.setItem(
      persistConfig.key,
      `{"version":${persistConfig.version},"state":{${all.join(',')}}}`,
    )
  }

  async function saveBranches(): Promise<boolean> {
    if (!branches) await restoreBranches()
    if (!branches) return false
    const state = store.getState()
    const now = Object.fromEntries(Object.entries(persistConfig.branches).map(([key, { read }]) => [key, read(state)]))
    const changes = changedDrawers(branches, now)
    if (changes.length && !(await attempt(records.write(changes).then(() => true)))) return false
    branches = now
    return true
  }

  async function attempt<Answer>(answer: Promise<Answer>): Promise<Answer | undefined> {
    try {
      return await answer
    } catch (error) {
      log.error('Stored records are out of reach', String(error))
      return undefined
    }
  }
}

/** The maps, keyed by branch and project. */
type Branches = Record<string, Record<string, IdMap<unknown>>>

function changedDrawers(former: Branches, now: Branches): [key: string, text: string | undefined][] {
  const changes: [string, string | undefined][] = []
  for (const [branch, maps] of Object.entries(now)) {
    const before = former[branch] ?? {}
    for (const id of Object.keys({ ...before, ...maps })) {
      if (maps[id] === before[id]) continue
      for (const drawer of Object.keys({ ...before[id], ...maps[id] })) {
        const values = maps[id]?.[drawer]
        if (values !== before[id]?.[drawer])
          changes.push([`${branch} ${id} ${drawer}`, values && JSON.stringify(values)])
      }
    }
  }
  return changes
}

function parse(text: string): Record<string, unknown> | undefined {
  try {
    return JSON.parse(text)
  } catch {
    log.warn('A stored record is damaged and left out')
    return undefined
  }
}

/**
 * Merges stored values with current ones. The current ones were changed while the stored ones were loading, so they are
 * newer.
 */
function mergeIdMaps(stored: IdMap<unknown>, now: IdMap<unknown> = {}): IdMap<unknown> {
  const newer = Object.entries(now).map(([drawer, values]) => [drawer, { ...stored[drawer], ...values }])
  return { ...stored, ...Object.fromEntries(newer) }
}

/** Runs a function in an idle moment. Returns a function that cancels it. */
function whenIdle(run: () => void): () => void {
  let idle: number | undefined
  const callOff = later(() => {
    if (typeof requestIdleCallback === 'function') idle = requestIdleCallback(run, { timeout: GATHER_MS })
    else run()
  }, GATHER_MS)
  return () => {
    callOff()
    if (idle !== undefined) cancelIdleCallback(idle)
  }
}

function later(run: () => void, ms: number): () => void {
  const timer = setTimeout(run, ms)
  return () => clearTimeout(timer)
}
