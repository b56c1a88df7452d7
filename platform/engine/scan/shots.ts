import { stat } from '../../disk.ts'
import { areSamePhotographs, isAway, isUnchanged, stampFrom } from '../../stamp.ts'
import { isSideFile, type ShotInformation } from '../contract.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { isRaw } from '../pictures/read/extension.ts'
import { readSource } from '../pictures/read/source.ts'
import { cropToShow, type Stored, turnToShow } from '../pictures/toldTurn.ts'
import type { FileMetadata } from '../pictures/types.ts'
import type { Source } from '../records/images.ts'
import { isPhotograph, shownType } from './folder.ts'
import { readable } from './readable.ts'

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
  decided: Decided
  /** The photographs are those that were read before: only a side file has come. */
  isKnown: boolean
}

/** What side files tell beside stars and colour; nothing where that is what the camera wrote. */
interface Decided extends Pick<FileMetadata, 'pick' | 'crop' | 'turned'> {
  /** As the page reads it. */
  taken?: string
}

/** What the files of new and changed shots tell. Starting the reading program holds up a thread: not the main one. */
export async function readShots(given: KnownShot[]): Promise<ToldShot[]> {
  const shots = given.map(({ files, ...shot }) => ({
    ...shot,
    files: files.map(({ type, path }) => ({ type, path: readable(path) })),
  }))
  const stamps = await Promise.all(shots.map(({ files }) => stampOf(files)))
  const changed = shots.map((shot, at) => ({ ...shot, former: shot.stamp, stamp: stamps[at]! }))
  // What was read of a photograph that is away counts until it is back.
  const unread = changed.filter(({ former, stamp }) => !former || !(isAway(stamp) || isUnchanged(former, stamp)))
  const found = await readMetadata(unread.flatMap(shot => shot.files.map(file => file.path)))
  return Promise.all(unread.map(async shot => understand(shot, found, await largerRaw(shot, found))))
}

/** Many cameras put a small JPEG beside the RAW file, which holds one in full size: the type of such a RAW file. */
async function largerRaw({ files }: KnownShot, found: Map<string, FileMetadata>): Promise<string | undefined> {
  const usual = files.find(({ type }) => type === shownType(files.map(file => file.type)))
  const raw = files.find(({ path }) => isRaw(path))
  const metadata = raw && found.get(raw.path)
  if (!usual || !metadata || raw === usual) return undefined
  const shown = longEdge(found.get(usual.path)) || Number.POSITIVE_INFINITY
  const isLarger = (size: Size | undefined) => longEdge(size) > 1.2 * shown
  if (longEdge(metadata) && !isLarger(metadata)) return undefined
  const inside = await readSource({ file: readable(raw.path), metadata }, Number.POSITIVE_INFINITY).catch(
    () => undefined,
  )
  return isLarger(inside?.head) ? raw.type : undefined
}
type Size = { width?: number; height?: number }
const longEdge = ({ width = 0, height = 0 }: Size = {}) => Math.max(width, height)

/** Changes when one of the photographs does, or a side file comes; not when other programs write into that. */
export async function stampOf(files: KnownShot['files']): Promise<string> {
  const photographs = files.filter(file => isPhotograph(file.type))
  const facts = await Promise.all(photographs.map(file => stat(readable(file.path)).catch(() => undefined)))
  return stampFrom(
    facts,
    files.some(file => isSideFile(file.type)),
  )
}

/** The RAW file knows most of the shot, the file that is shown how to draw it, a side file what was decided before. */
function understand(
  { id, stamp, former, files }: KnownShot & { stamp: string; former: string | null },
  found: Map<string, FileMetadata>,
  type: string | undefined,
): ToldShot {
  const shownFile = type ?? shownType(files.map(({ type }) => type))
  const told = (wanted: (type: string) => boolean) =>
    files.filter(({ type }) => wanted(type)).flatMap(({ path }) => found.get(path) ?? [])
  const [shown] = told(type => type === shownFile)
  const photographs = told(isPhotograph)
  const side = told(isSideFile)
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
    source: { orientation, embedded, width, height, type, balance: photographs.find(file => file.balance)?.balance },
    isKnown: former !== null && areSamePhotographs(former, stamp),
    rating: first('rating'),
    label: first('label'),
    capturedAt: photographs.find(file => file.capturedAt !== undefined)?.capturedAt ?? first('capturedAt'),
    decided: decidedIn(side, shot, { orientation, rotation: shot.rotation, width, height }),
  }
}

function decidedIn(side: FileMetadata[], shot: ShotInformation, stored: Stored): Decided {
  const taken = side.find(file => file.shot.capture_time)?.shot.capture_time
  const told = side.find(file => file.turned)?.turned
  const turned = told && turnToShow(told, stored)
  const crop = side.find(file => file.crop)?.crop
  return {
    pick: side.find(file => file.pick)?.pick,
    crop: crop && cropToShow(crop, stored),
    turned: turned === shot.rotation ? undefined : turned,
    taken: taken === shot.capture_time ? undefined : taken,
  }
}
