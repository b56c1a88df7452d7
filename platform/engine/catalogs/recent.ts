import { execFile } from 'node:child_process'
import { readdir, readFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { readLua } from './lua.ts'

const NAME = 'recentLibraries20'

/** Returns the catalogs that Lightroom opened last, newest first, according to its preferences. */
export async function recentCatalogs(): Promise<string[]> {
  const texts = process.platform === 'darwin' ? await ofMac() : await ofFiles()
  const found = texts.flatMap(text => Object.values(readLua(text) ?? {}))
  return [...new Set(found.filter(path => typeof path === 'string'))]
}

async function ofMac(): Promise<string[]> {
  const folder = join(homedir(), 'Library', 'Preferences')
  const names = await readdir(folder).catch(() => [])
  const files = names.filter(name => /^com\.adobe\.Lightroom.*\.plist$/.test(name)).map(name => join(folder, name))
  const read = promisify(execFile)
  return await Promise.all(
    files.map(file =>
      read('plutil', ['-extract', NAME, 'raw', '-o', '-', file]).then(
        ({ stdout }) => stdout,
        () => '',
      ),
    ),
  )
}

/** The preferences are a table. One of its entries is a text with another table. */
async function ofFiles(): Promise<string[]> {
  const folder = join(process.env.APPDATA ?? '', 'Adobe', 'Lightroom', 'Preferences')
  const names = process.env.APPDATA ? await readdir(folder).catch(() => []) : []
  const texts = names.filter(name => name.endsWith('.agprefs')).map(name => readFile(join(folder, name), 'utf8'))
  return (await Promise.all(texts)).map(text => {
    const preferences = Object(readLua(text)) as Record<string, unknown>
    return typeof preferences[NAME] === 'string' ? preferences[NAME] : ''
  })
}
