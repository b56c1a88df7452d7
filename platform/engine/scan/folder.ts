import type { Dirent } from 'node:fs'
import { readdir, realpath, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { HEIF_EXTENSIONS, JPEG_EXTENSIONS, RAW_EXTENSIONS, SIDECAR_EXTENSION } from '../contract.ts'

/** All files of one shot: the same folder and name, with the extensions that belong to photographs. */
export interface Shot {
  /** Below the folder that was listed, with "/" between, without extension. */
  path: string
  /** Extensions exactly as on disk. */
  types: string[]
}
export interface Listing {
  shots: Shot[]
  /** Folders that could not be read, the listed one included. */
  unreadable: string[]
}

const photographs = new Set([...RAW_EXTENSIONS, ...JPEG_EXTENSIONS, ...HEIF_EXTENSIONS])

export function isPhotograph(extension: string): boolean {
  return photographs.has(extension.toUpperCase())
}

/** The photographs of a folder and all folders below it, in the order of their paths. */
export async function listShots(folder: string, signal?: AbortSignal): Promise<Listing> {
  const listing: Listing = { shots: [], unreadable: [] }
  const seen = new Set<string>() // links may lead in a circle, or twice to the same folder
  const visit = async (below: string): Promise<void> => {
    signal?.throwIfAborted()
    const path = join(folder, below)
    let entries: Dirent[]
    try {
      const real = await realpath(path)
      if (seen.has(real)) return
      seen.add(real)
      entries = await readdir(path, { withFileTypes: true })
    } catch {
      listing.unreadable.push(path)
      return
    }
    const files: string[] = []
    const folders: string[] = []
    for (const entry of entries) {
      if (entry.name.startsWith('.')) continue // what systems leave on cards and drives looks like photographs
      const kind = entry.isSymbolicLink() ? await stat(join(path, entry.name)).catch(() => undefined) : entry
      if (kind?.isDirectory()) folders.push(entry.name)
      else if (kind?.isFile()) files.push(entry.name)
    }
    listing.shots.push(...groupFiles(files).map(shot => ({ ...shot, path: below + shot.path })))
    for (const name of folders.sort()) await visit(`${below}${name}/`)
  }
  await visit('')
  listing.shots.sort((a, b) => (a.path < b.path ? -1 : a.path > b.path ? 1 : 0))
  return listing
}

/** Files of one folder as shots. A side file alone is none, and other kinds of files never belong to one. */
export function groupFiles(names: string[]): Shot[] {
  const shots = new Map<string, Shot>()
  for (const name of names.sort()) {
    const dot = name.lastIndexOf('.')
    const extension = name.slice(dot + 1)
    if (dot < 1 || !(isPhotograph(extension) || extension.toUpperCase() === SIDECAR_EXTENSION)) continue
    const path = name.slice(0, dot)
    const shot = shots.get(path)
    if (shot) shot.types.push(extension)
    else shots.set(path, { path, types: [extension] })
  }
  return [...shots.values()].filter(shot => shot.types.some(isPhotograph))
}

/** The file that a shot is shown from: its JPEG where it has one, else its RAW or HEIC file. */
export function shownType(types: string[]): string {
  const is = (list: string[]) => types.find(type => list.includes(type.toUpperCase()))
  return is(JPEG_EXTENSIONS) ?? is(RAW_EXTENSIONS) ?? is(HEIF_EXTENSIONS) ?? types[0]!
}
