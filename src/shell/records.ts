import { readFile, rename } from 'node:fs/promises'
import path from 'node:path'
import { runInOrder, writeAtomically } from './settings.ts'

/** Reads a file with one JSON record, which people may edit by hand. An unreadable file counts as empty. */
export async function readRecord(file: string): Promise<Record<string, never>> {
  return (await read(file)) ?? {}
}

/**
 * Replaces the record. An unreadable file is put aside instead of overwritten, so that a typing error does not cost its
 * other entries. Returns its new name in that case.
 */
export function replaceRecord(file: string, record: object): Promise<string | undefined> {
  return runInOrder(file, async () => {
    const aside = (await read(file)) ? undefined : await putAside(file)
    await writeAtomically(file, JSON.stringify(record, null, 2))
    return aside
  })
}

/** Returns null when the file contains anything else than a record. */
async function read(file: string): Promise<Record<string, never> | null> {
  try {
    const content = JSON.parse((await readFile(file, 'utf8')).trim() || '{}')
    return typeof content === 'object' && !Array.isArray(content) ? content : null
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? {} : null
  }
}

async function putAside(file: string): Promise<string> {
  const { dir, name, ext } = path.parse(file)
  const aside = `${name} ${new Date().toISOString().slice(0, 19).replace('T', ' ').replaceAll(':', '.')}${ext}`
  await rename(file, path.join(dir, aside))
  return aside
}
