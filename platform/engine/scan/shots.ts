import { stat } from 'node:fs/promises'
import type { ShotInformation } from '../contract.ts'
import type { Source } from '../images.ts'
import { readMetadata } from '../pictures/metadata.ts'
import type { FileMetadata } from '../pictures/types.ts'
import { isPhotograph, shownType } from './folder.ts'

export interface KnownShot {
  id: string
  files: { type: string; path: string }[]
  /** Of its photographs when they were read last. */
  stamp: string | null
}
export interface ToldShot extends Pick<FileMetadata, 'rating' | 'label' | 'capturedAt'> {
  id: string
  stamp: string
  shot: ShotInformation
  source: Source
}

/** What the files of new and changed shots tell. Starting the reading program holds up a thread: not the main one. */
export async function readShots(shots: KnownShot[]): Promise<ToldShot[]> {
  const stamps = await Promise.all(shots.map(stampOf))
  const changed = shots.map((shot, at) => ({ ...shot, former: shot.stamp, stamp: stamps[at]! }))
  const unread = changed.filter(({ former, stamp }) => former !== stamp)
  const found = await readMetadata(unread.flatMap(shot => shot.files.map(file => file.path)))
  return unread.map(shot => understand(shot, found))
}

/** Changes when one of the photographs does; side files don't count, as other programs write into them. */
async function stampOf({ files }: KnownShot): Promise<string> {
  const photographs = files.filter(file => isPhotograph(file.type))
  const facts = await Promise.all(photographs.map(file => stat(file.path).catch(() => undefined)))
  return facts.map(fact => (fact ? `${fact.size}:${Math.round(fact.mtimeMs)}` : '-')).join(' ')
}

/** The RAW file knows most of the shot, the file that is shown how to draw it, a side file what was decided before. */
function understand({ id, stamp, files }: KnownShot & { stamp: string }, found: Map<string, FileMetadata>): ToldShot {
  const shownFile = shownType(files.map(({ type }) => type))
  const told = (wanted: (type: string) => boolean) =>
    files.filter(({ type }) => wanted(type)).flatMap(({ path }) => found.get(path) ?? [])
  const [shown] = told(type => type === shownFile)
  const photographs = told(isPhotograph)
  const side = told(type => !isPhotograph(type))
  const first = <Key extends 'rating' | 'label' | 'capturedAt'>(key: Key) =>
    [...side, ...photographs].find(file => file[key] !== undefined)?.[key]

  const shot: ShotInformation = {}
  for (const file of [shown, ...photographs.filter(file => file !== shown)])
    for (const [name, value] of Object.entries(file?.shot ?? {}))
      if (value !== undefined) Object.assign(shot, { [name]: value })
  shot.rotation = shown?.shot.rotation ?? 1
  const { orientation = 1, embedded = [], width, height } = shown ?? {}
  return {
    id,
    stamp,
    shot,
    source: { orientation, embedded, width, height },
    rating: first('rating'),
    label: first('label'),
    capturedAt: first('capturedAt'),
  }
}
