import { mkdirSync, readFileSync, renameSync } from 'node:fs'
import { open } from 'node:fs/promises'
import path from 'node:path'
import type { Bounds } from '../../platform/runtime/types.ts'
import { runtime } from './runtime.ts'

/** Values that the main process remembers between runs. */
interface Settings {
  'windowState.main'?: Bounds
  'background-update-applied'?: boolean
  /** The version that failed to start. It is set once the photographer has been told. */
  'update-put-aside'?: string
  /** The process and port of the engine that was started last. */
  engine?: { id: number; port: number }
  theme?: 'light' | 'dark' | 'system'
}

export const settingsFile = () => path.join(runtime.path('userData'), 'settings.json')
let settings: Settings | undefined

export function readSetting<Key extends keyof Settings>(key: Key): Settings[Key] {
  return (settings ??= readFile())[key]
}

export function writeSetting<Key extends keyof Settings>(key: Key, value: Settings[Key]): Promise<void> {
  settings = { ...(settings ?? readFile()), [key]: value }
  return replaceFile(settingsFile(), JSON.stringify(settings, null, 2))
}

const writing = new Map<string, Promise<unknown>>()

/** Replaces a file. The old content stays until the new one is on disk. Of simultaneous changes, the last one wins. */
export const replaceFile = (file: string, text: string): Promise<void> =>
  runInOrder(file, () => writeAtomically(file, text))

/** Runs changes to the same file one after another. */
export function runInOrder<Answer>(file: string, change: () => Promise<Answer>): Promise<Answer> {
  const before = writing.get(file) ?? Promise.resolve()
  const changed = before.catch(() => {}).then(change)
  writing.set(file, changed)
  return changed
}

export async function writeAtomically(file: string, text: string): Promise<void> {
  mkdirSync(path.dirname(file), { recursive: true })
  const fresh = `${file}.new`
  const handle = await open(fresh, 'w')
  try {
    await handle.writeFile(text)
    await handle.sync()
  } finally {
    await handle.close()
  }
  renameSync(fresh, file)
}

function readFile(): Settings {
  try {
    const content = JSON.parse(readFileSync(settingsFile(), 'utf8'))
    return typeof content === 'object' && content !== null ? content : {}
  } catch {
    return {}
  }
}
