import { stat } from '../../disk.ts'
import { areSamePhotographs, isAway, isUnchanged, stampFrom } from '../../stamp.ts'
import { isSideFile, type ShotInformation } from '../contract.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { isRaw } from '../pictures/read/extension.ts'
import { readSource } from '../pictures/read/source.ts'
import type { FileMetadata } from '../pictures/types.ts'
import type { Source } from '../records/images.ts'
import { beyond, type Reading, type Told, type Written } from '../records/told.ts'
import { isPhotograph, shownType } from './folder.ts'
import { readable } from './readable.ts'

/** What files tell now grows from time to time: those read by an earlier version are read again with their folder. */
export const READING = 1

export interface KnownShot {
  id: string
  files: { type: string; path: string }[]
  /** Of its photographs when they were read last. */
  stamp: string | null
  reading?: Reading
  /** Read by an earlier version. */
  isOld?: boolean
}
export interface ToldShot extends Pick<FileMetadata, 'capturedAt'> {
  id: string
  stamp: string
  shot: ShotInformation
  source: Source
  reading: Reading
  written: Written
  /** The photographs are those that were read before: only a side file has come or changed. */
  isKnown: boolean
}

/** What the files of new and changed shots tell. Starting the reading program holds up a thread: not the main one. */
export async function readShots(given: KnownShot[]): Promise<ToldShot[]> {
  const shots = await Promise.all(
    given.map(async shot => {
      const files = shot.files.map(({ type, path }) => ({ type, path: readable(path) }))
      return { ...shot, files, now: await stampsOf(files) }
    }),
  )
  const unread = shots.filter(
    ({ stamp, reading, isOld, now }) => !stamp || !(isAway(now.stamp) || (!isOld && areRead(stamp, reading, now))),
  )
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
  return (await photographsAmong(files)).stamp
}
async function photographsAmong(files: KnownShot['files']) {
  const facts = await Promise.all(files.filter(({ type }) => isPhotograph(type)).map(({ path }) => look(path)))
  const hasSideFile = files.some(({ type }) => isSideFile(type))
  return { stamp: stampFrom(facts, hasSideFile), own: Math.max(0, ...facts.map(fact => fact?.mtimeMs ?? 0)) }
}
const look = (path: string) => stat(readable(path)).catch(() => undefined)

interface Stamps {
  stamp: string
  /** Of the side file. */
  beside?: string
  written: Written
}

export async function stampsOf(files: KnownShot['files']): Promise<Stamps> {
  const [{ stamp, own }, ...sideFiles] = await Promise.all([
    photographsAmong(files),
    ...files.filter(({ type }) => isSideFile(type)).map(({ path }) => look(path)),
  ])
  const beside = sideFiles.some(Boolean) ? stampFrom(sideFiles) : undefined
  return { stamp, beside, written: { own, side: Math.max(0, ...sideFiles.map(fact => fact?.mtimeMs ?? 0)) } }
}

/** The same photographs as before, and nobody has written into their side file. */
export const areRead = (stamp: string, reading: Reading | undefined, now: Stamps): boolean =>
  isUnchanged(stamp, now.stamp) && reading?.beside === now.beside

/** The RAW file knows most of the shot, the file that is shown how to draw it, a side file what was decided before. */
function understand(
  { id, stamp: former, now, files }: KnownShot & { now: Stamps },
  found: Map<string, FileMetadata>,
  type: string | undefined,
): ToldShot {
  const shownFile = type ?? shownType(files.map(({ type }) => type))
  const told = (wanted: (type: string) => boolean) =>
    files.filter(({ type }) => wanted(type)).flatMap(({ path }) => found.get(path) ?? [])
  const [shown] = told(type => type === shownFile)
  const photographs = told(isPhotograph)
  const side = told(isSideFile).filter(({ problem }) => !problem)

  const shot: ShotInformation = {}
  for (const file of [shown, ...photographs.filter(file => file !== shown)])
    for (const [name, value] of Object.entries(file?.shot ?? {}))
      if (value !== undefined) Object.assign(shot, { [name]: value })
  shot.rotation = shown?.shot.rotation ?? 1
  const { orientation = 1, embedded = [], width, height } = shown ?? {}
  const own = { ...decidedIn(photographs), turned: orientation, taken: shot.capture_time }
  return {
    id,
    stamp: now.stamp,
    shot,
    source: { orientation, embedded, width, height, type, balance: photographs.find(file => file.balance)?.balance },
    isKnown: former !== null && areSamePhotographs(former, now.stamp),
    capturedAt: [...photographs, ...side].find(file => file.capturedAt !== undefined)?.capturedAt,
    reading: {
      version: READING,
      own,
      side: side.length
        ? beyond(own, { ...decidedIn(side), taken: firstOf(side, file => file.shot.capture_time) })
        : undefined,
      beside: now.beside,
    },
    written: now.written,
  }
}

function decidedIn(files: FileMetadata[]): Told {
  const first = <Key extends 'rating' | 'label' | 'pick' | 'crop' | 'turned'>(key: Key) =>
    firstOf(files, file => file[key])
  return {
    rating: first('rating'),
    label: first('label'),
    pick: first('pick'),
    crop: first('crop'),
    turned: first('turned'),
  }
}
function firstOf<Value>(files: FileMetadata[], of: (file: FileMetadata) => Value | undefined): Value | undefined {
  return files.map(of).find(value => value !== undefined)
}
