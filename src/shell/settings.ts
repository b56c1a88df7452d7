import { mkdirSync, readFileSync, renameSync } from 'node:fs'
import { open } from 'node:fs/promises'
import path from 'node:path'
import type { Bounds } from '../../platform/runtime/types.ts'
import { runtime } from './runtime.ts'

/** What the shell itself remembers between runs. */
interface Settings {
  'windowState.main'?: Bounds
  'background-update-applied'?: boolean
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

const writing = new Map<string, Promise<void>>()

/** The former content stays whole until the new one is on the disk. Of several contents at once the last one stays. */
export function replaceFile(file: string, text: string): Promise<void> {
  const before = writing.get(file) ?? Promise.resolve()
  const written = before.catch(() => {}).then(() => writeWhole(file, text))
  writing.set(file, written)
  return written
}

async function writeWhole(file: string, text: string): Promise<void> {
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
