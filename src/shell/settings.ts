import { mkdirSync, readFileSync, renameSync } from 'node:fs'
import { open } from 'node:fs/promises'
import path from 'node:path'
import type { Bounds } from '../../platform/runtime/types.ts'
import { runtime } from './runtime.ts'

/** What the shell itself remembers between runs. */
interface Settings {
  'windowState.main'?: Bounds
  'background-update-applied'?: boolean
}

export const settingsFile = () => path.join(runtime.path('userData'), 'settings.json')
let settings: Settings | undefined
let writing = Promise.resolve()

export function readSetting<Key extends keyof Settings>(key: Key): Settings[Key] {
  return (settings ??= readFile())[key]
}

export function writeSetting<Key extends keyof Settings>(key: Key, value: Settings[Key]): Promise<void> {
  settings = { ...(settings ?? readFile()), [key]: value }
  writing = writing.catch(() => {}).then(() => replaceFile(settingsFile(), JSON.stringify(settings, null, 2)))
  return writing
}

/** The former content stays whole until the new one is on the disk. */
export async function replaceFile(file: string, text: string): Promise<void> {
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
