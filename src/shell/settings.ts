import { mkdirSync, readFileSync, renameSync } from 'node:fs'
import { open } from 'node:fs/promises'
import path from 'node:path'
import type { Bounds } from '../../platform/runtime/types.ts'
import { runtime } from './runtime.ts'

/** What the shell itself remembers between runs. */
interface Settings {
  'windowState.main'?: Bounds
  'background-update-applied'?: boolean
  /** The version that did not start, once the photographer has been told. */
  'update-put-aside'?: string
  /** The last one that was started: its process and port. */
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

/** The former content stays whole until the new one is on the disk. Of several contents at once the last one stays. */
export const replaceFile = (file: string, text: string): Promise<void> => inTurn(file, () => writeWhole(file, text))

/** Whatever changes one file waits for what changes it already. */
export function inTurn<Answer>(file: string, change: () => Promise<Answer>): Promise<Answer> {
  const before = writing.get(file) ?? Promise.resolve()
  const changed = before.catch(() => {}).then(change)
  writing.set(file, changed)
  return changed
}

export async function writeWhole(file: string, text: string): Promise<void> {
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
