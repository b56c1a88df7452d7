import { stat } from '../../disk.ts'
import { type Facts, stampFrom } from '../../stamp.ts'
import { isSideFile, type ShotInformation } from '../contract.ts'
import { atOnce } from '../folders/atOnce.ts'
import { isPhotograph, shownType } from '../folders/photographs.ts'
import { readable } from '../folders/readable.ts'
import { LEAST_PIXELS, LONG_EDGE } from '../pictures/draw.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { isHeic, isJpeg, isRaw } from '../pictures/read/extension.ts'
import { decode, hasNoColours } from '../pictures/read/pixels.ts'
import { readSource, wasMistaken } from '../pictures/read/source.ts'
import type { FileMetadata } from '../pictures/types.ts'
import type { ProjectFolder } from '../prints/folder.ts'
import { isSameCamera, isSameMoment } from '../prints/known.ts'
import {
  asStamp,
  fileOf,
  isInCloud,
  isSamePicture,
  isUnwritten,
  type Note,
  type Notes,
  noteAt,
} from '../prints/notes.ts'
import { snapshot } from '../records/database.ts'
import {
  type FileDecisions,
  pickOfFiles,
  type Reading,
  type WriteTimes,
  withoutOwnFacts,
} from '../records/decisionsInFiles.ts'
import { showsFrameOf } from '../records/frames.ts'
import { filesOf, type ImageRow, type Source } from '../records/images.ts'

export interface ShotToRead {
  id: string
  files: { type: string; path: string }[]
  /** The notes of its files from the last time that they were read, or null if they never were. */
  notes: Notes | null
  /** The type of the file that was shown until now. */
  shown?: string
  reading?: Reading
}
export interface ShotMetadata extends Pick<FileMetadata, 'capturedAt' | 'isSavedAnew'> {
  id: string
  notes: Notes
  shot: ShotInformation
  source: Source
  reading: Reading
  written: WriteTimes
  /** Whether the picture is the same as before, and only its metadata or a side file have changed. */
  isKnown: boolean
  /**
   * Extensions of files that are from another camera. They are only looked for when an image is read for the first
   * time.
   */
  others?: string[]
  /** Whether it is in Adobe RGB, and its pictures may have been stored without a profile. */
  isStoredPale?: boolean
  /** Whether only the side file could be read. Then `shot` and `source` tell nothing. */
  isAway?: boolean
  /** Whether it is in black and white, but its pictures may have been developed in colour. */
  isInFalseColours?: boolean
}

/**
 * Returns stamps for photographs that were only listed, so that they are recognised if another program renames them before
 * they are read. This runs in a thread of its own.
 */
export async function noteListed({ database, project, folder }: ProjectFolder) {
  const sql = 'select id, path, types from images where project = ? and stamp is null'
  const stamps: [stamp: string, id: string][] = []
  await atOnce([...snapshot<ImageRow>(database, sql, project)], async image => {
    const notes: Notes = {}
    for (const { type, path } of filesOf(folder, image)) {
      const facts = isPhotograph(type) && (await stat(path).catch(() => undefined))
      if (!facts) continue
      const { size, mtimeMs } = facts
      notes[type] = { size, mtimeMs: Math.round(mtimeMs), ctimeMs: Date.now(), file: fileOf(facts) }
    }
    if (Object.keys(notes).length) stamps.push([asStamp(notes), image.id])
  })
  return stamps
}

/**
 * Returns the metadata of new and changed images. This runs in a thread of its own, because starting the program that
 * reads metadata blocks it. If another program changes or moves files meanwhile, it leaves out their images, because
 * nobody knows which files were read. The next scan reads them, within seconds.
 */
export async function readShots(shots: ShotToRead[]): Promise<ShotMetadata[]> {
  const found = await Promise.all(
    shots.map(async shot => {
      const now = await fileStateOf(shot.files, shot.notes ?? {}, true) // trusts times, as the folder was just listed
      return { ...shot, files: shot.files.map(({ type, path }) => ({ type, path: readable(path) })), now }
    }),
  )
  const areThere = ({ files, now }: (typeof found)[number]) =>
    files.every(({ type }) => !isPhotograph(type) || now.notes[type])
  const unread = found.filter(
    shot =>
      areThere(shot) && (!shot.notes || areChanged(shot.notes, shot.reading, shot.now) || shot.reading?.isOutdated),
  )
  const metadata = await readMetadata((await Promise.all(unread.map(pathsToRead))).flat())
  const read = await Promise.all(
    unread.map(async shot => {
      const combined = areAway(shot, metadata) ? metadataBeside(shot, metadata) : await combine(shot, metadata)
      return (await areAsBefore(shot)) ? combined : []
    }),
  )
  return read.flat()
}

async function combine(shot: ShotNow, metadata: Map<string, FileMetadata>): Promise<ShotMetadata> {
  const shown = await fileToShow(shot, metadata)
  const isStoredPale = shot.reading?.beside === UNREAD && (await isInAdobeRgb(shot, shown, metadata))
  const isInFalseColours = !!shot.reading?.mayBeMistaken && (await isDevelopedGrey(shot, shown, metadata))
  const combined = { ...combineMetadata(shot, metadata, shown), isStoredPale, isInFalseColours }
  combined.isKnown &&= !(await isMistaken(shot, shown))
  return combined
}

/** What a step of the database notes for photographs whose files have to be read again. */
export const UNREAD = 'unread'

async function isInAdobeRgb({ files }: ShotToRead, { type }: ShownFile, found: Map<string, FileMetadata>) {
  const { path } = files.find(file => file.type === type)!
  if (isHeic(path)) return false
  const source = await readSource({ file: path, metadata: found.get(path) }, 0).catch(() => undefined)
  return !!source?.missingProfile.length
}

/** Whether a RAW file has to be developed, and in black and white, which former versions did not do. */
async function isDevelopedGrey({ files }: ShotToRead, { type }: ShownFile, found: Map<string, FileMetadata>) {
  const { path } = files.find(file => file.type === type)!
  if (!isRaw(path)) return false
  const source = { file: path, metadata: found.get(path) }
  try {
    const { head } = await readSource(source, LONG_EDGE)
    if (head.width * head.height >= LEAST_PIXELS) return false
    return hasNoColours((await decode(source, 0, size => size)).pixels)
  } catch {
    return false
  }
}

async function isMistaken({ files, reading }: ShotToRead, { type }: ShownFile): Promise<boolean> {
  const { path } = files.find(file => file.type === type)!
  return !!reading?.mayBeMistaken && isJpeg(path) && (await wasMistaken(path, LONG_EDGE).catch(() => false))
}

async function areAsBefore({ files, now }: ShotToRead & { now: FileState }): Promise<boolean> {
  const later = await fileStateOf(files, now.notes, true)
  const isUnchanged = ([type, note]: [string, Note]) => !!later.notes[type] && isUnwritten(note, later.notes[type])
  return later.beside === now.beside && Object.entries(now.notes).every(isUnchanged)
}

/**
 * Returns the types of files that another camera has taken. All cameras count from 1, so the JPEG of one can have the
 * same name as the RAW file of another. Side files belong to the RAW file.
 */
function typesFromOtherCamera({ files }: ShotToRead, found: Map<string, FileMetadata>): string[] | undefined {
  const shown = files.find(({ type }) => type === shownType(files.map(file => file.type)))!
  const others = files.filter(
    ({ type, path }) =>
      isPhotograph(type) &&
      areFromTwoCameras(found.get(shown.path), found.get(path), isJpeg(shown.path) && isHeic(path)),
  )
  if (!others.length) return undefined
  const haveRaw = others.some(({ path }) => isRaw(path))
  return files.filter(file => others.includes(file) || (haveRaw && isSideFile(file.type))).map(({ type }) => type)
}

/**
 * Whether two files were taken by different cameras. Different capture times are not enough: the clock may have been
 * corrected in only one of the two files. Phones tell no number, so two of the same model differ only in the exposure.
 */
function areFromTwoCameras(
  one: FileMetadata | undefined,
  other: FileMetadata | undefined,
  mayBeFromPhones: boolean,
): boolean {
  if (!one?.shot.model || !other?.shot.model) return false
  const [first, second] = [one, other].map(({ capturedAt }) => (capturedAt === undefined ? [] : [capturedAt]))
  if (isSameMoment(first!, second!) !== false) return false
  return !isSameCamera(one.shot, other.shot) || (mayBeFromPhones && !isSameExposure(one.shot, other.shot))
}

/**
 * Whether two files tell the same exposure. Programs that convert a photograph may leave it out, or round it: 1/3 s
 * becomes 0.3 s.
 */
function isSameExposure(one: ShotInformation, other: ShotInformation): boolean {
  const isSame = (name: 'shutter_speed' | 'iso' | 'aperture' | 'focal_length', rounding: number) => {
    const [first, second] = [Number(one[name]), Number(other[name])]
    return !first || !second || Math.abs(first - second) <= rounding * first
  }
  const isLong = Number(one.shutter_speed) >= 0.25
  return (
    isSame('shutter_speed', isLong ? 0.2 : 0.01) &&
    isSame('iso', 0) &&
    isSame('aperture', 0.05) &&
    isSame('focal_length', 0.05)
  )
}

/**
 * Returns which file is shown. This is the RAW file if its embedded preview is larger than the JPEG beside it, as with
 * many cameras, or if that JPEG is an export. A HEIC file takes long to decode, so it is only shown if the JPEG is cropped.
 */
async function fileToShow(
  { files, notes, shown, now }: ShotToRead & { now: FileState },
  found: Map<string, FileMetadata>,
): Promise<ShownFile> {
  const type = shownType(files.map(file => file.type))
  const jpeg = found.get(files.find(file => file.type === type)!.path)
  const original = files.find(({ path }) => isRaw(path)) ?? files.find(({ path }) => isHeic(path))
  const metadata = original && found.get(original.path)
  if (!jpeg || !metadata || original.type === type) return { type }
  if (isHeic(original.path))
    return showsFrameOf(shapeOf(metadata), shapeOf(jpeg)) ? { type } : { type: original.type, isJpegReframed: true }
  // Somebody may have turned the camera's own JPEG, perhaps here. Its shape tells enough, unless it was upside down.
  const isShapeEnough = metadata.orientation !== 3 && !isExport(jpeg, metadata)
  const framed = isShapeEnough ? { ...jpeg, orientation: metadata.orientation } : jpeg
  const isLarger = (size: Size | undefined) => longEdge(size) > 1.2 * (longEdge(jpeg) || Number.POSITIVE_INFINITY)
  if (longEdge(metadata) && !isLarger(metadata) && showsFrameOf(metadata, framed)) return { type }
  const inside = await readSource({ file: readable(original.path), metadata }, Number.POSITIVE_INFINITY).catch(
    () => undefined,
  )
  if (!inside) return { type }
  const { width, height } = inside.head
  const frames = [metadata, { width, height, orientation: metadata.orientation }]
  const isOfFrame = frames.some(frame => longEdge(frame) && showsFrameOf(frame, framed))
  if (!isOfFrame && !isSharperFromCamera(jpeg, metadata, inside.head))
    return { type: original.type, isJpegReframed: true }
  // Whoever has seen the JPEG keeps it, though more may be found in the same RAW file now: all would be analysed anew.
  const isKept = shown === type && !!notes && asStamp(notes) === asStamp(now.notes)
  return { type: isLarger(inside.head) && !isKept ? original.type : type }
}
interface ShownFile {
  type: string
  /** Whether the RAW or HEIC file is shown because the JPEG is an export with another frame. */
  isJpegReframed?: boolean
}
type Size = { width?: number; height?: number }
const longEdge = ({ width = 0, height = 0 }: Size = {}) => Math.max(width, height)

/** Returns a frame as if it were in landscape: phones store portraits lying, exports are upright, and both are shown so. */
const shapeOf = ({ width = 0, height = 0, isCropped }: FileMetadata) => ({
  width: Math.max(width, height),
  height: Math.min(width, height),
  isCropped,
})

/**
 * Whether the camera has saved the JPEG itself, square or upright, and only a smaller picture in the RAW file. Exports name
 * the program that has made them.
 */
const isSharperFromCamera = (jpeg: FileMetadata, raw: FileMetadata, inside: Size) =>
  !!raw.shot.firmware && jpeg.shot.firmware === raw.shot.firmware && longEdge(jpeg) > 1.2 * longEdge(inside)

/** Whether an editing program has made the JPEG. Cameras always name their model there, but not all of them their program. */
const isExport = ({ shot: jpeg }: FileMetadata, { shot: raw }: FileMetadata) =>
  !jpeg.model || (!!jpeg.firmware && jpeg.firmware !== raw.firmware)

interface FileState {
  notes: Notes
  /** The size and time of the side file. */
  beside?: string
  written: WriteTimes
}
type ShotNow = ShotToRead & { now: FileState }

/** Returns the current notes of an image's files; `before` are the former ones. */
export async function fileStateOf(files: ShotToRead['files'], before: Notes, trusting = false): Promise<FileState> {
  const notes: Notes = {}
  const sideFiles: (Facts | undefined)[] = []
  for (const { type, path } of files) {
    if (isSideFile(type)) sideFiles.push(await stat(path).catch(() => undefined))
    if (!isPhotograph(type)) continue
    const note = await noteAt(path, before[type], trusting)
    if (note) notes[type] = note
  }
  const beside = sideFiles.some(Boolean) ? stampFrom(sideFiles) : undefined
  const latest = (facts: (Facts | undefined)[]) => Math.max(0, ...facts.map(fact => fact?.mtimeMs ?? 0))
  // A JPEG that is put back beside a converted RAW file still has its old stars.
  const changed = Object.entries(notes).filter(([type, note]) => !before[type] || !isUnwritten(before[type], note))
  const own = latest(changed.length ? changed.map(([, note]) => note) : Object.values(notes))
  return { notes, beside, written: { own, side: latest(sideFiles) } }
}

/** Whether the photographs or their side file have changed since they were read. */
export const areChanged = (before: Notes, reading: Reading | undefined, { notes, beside }: FileState): boolean =>
  asStamp(notes) !== asStamp(before) || reading?.beside !== beside

/** Whether the shown picture is the same as before, so that its findings still hold. */
function isPictureKnown(
  { notes: before, shown: former, reading }: ShotToRead,
  { notes }: FileState,
  shown: string,
  orientation: number,
) {
  const [one, other] = [before?.[shown], notes[shown]]
  if (!one || !other || former !== shown) return false
  if (isUnwritten(one, other)) return true
  // RAW files do not count, as programs may write new previews into them.
  return !isRaw(`.${shown}`) && isSamePicture(one, other) && reading?.own.turned === orientation
}

/**
 * Combines the metadata of an image's files. Most facts about the shot are from the RAW file, the size and orientation
 * of the picture from the file that is shown, and earlier decisions also from the side file.
 */
function combineMetadata(
  known: ShotNow,
  found: Map<string, FileMetadata>,
  { type, isJpegReframed }: ShownFile,
): ShotMetadata {
  const { id, now, files } = known
  const metadataOf = (wanted: (type: string) => boolean) =>
    files.filter(({ type }) => wanted(type)).flatMap(({ path }) => found.get(path) ?? [])
  const [shown] = metadataOf(own => own === type)
  const photographs = metadataOf(isPhotograph)
  const [raw] = metadataOf(own => isRaw(`.${own}`))
  const side = sideFilesOf(known, found)

  const shot: ShotInformation = {}
  const others = photographs.filter(file => file !== shown)
  for (const file of isJpegReframed ? [...others, shown] : [shown, ...others])
    for (const [name, value] of Object.entries(file?.shot ?? {}))
      if (value !== undefined) Object.assign(shot, { [name]: value })
  shot.rotation = shown?.shot.rotation ?? 1
  const { orientation = 1, embedded = [], width, height } = shown ?? {}
  const flagged = files.flatMap(({ type, path }) =>
    isPhotograph(type) ? { type, isRaw: isRaw(path), pick: found.get(path)?.pick } : [],
  )
  const pick = pickOfFiles(flagged)
  const own = { ...decidedIn(photographs), pick, turned: orientation, taken: shot.capture_time }
  return {
    id,
    notes: now.notes,
    shot,
    source: {
      ...{ type, orientation, embedded, width, height },
      balance: photographs.find(file => file.balance)?.balance,
      rawOfExport:
        shown && raw && isExport(shown, raw) ? { orientation: raw.orientation, embedded: raw.embedded } : undefined,
    },
    isKnown: isPictureKnown(known, now, type, orientation),
    others: known.notes ? undefined : typesFromOtherCamera(known, found),
    isSavedAnew: photographs.some(file => file.isSavedAnew),
    capturedAt: [...photographs, ...side].find(file => file.capturedAt !== undefined)?.capturedAt,
    reading: {
      own,
      side: decidedBeside(side, own),
      beside: now.beside,
      isBare: photographs.some(file => file.capturedAt === undefined),
      isPair: photographs.length > 1,
      rejected: flagged.filter(({ pick }) => pick === 'rejected').map(({ type }) => type.toUpperCase()),
      isJpegReframed,
    },
    written: now.written,
  }
}

const sideFilesOf = ({ files }: ShotToRead, found: Map<string, FileMetadata>): FileMetadata[] =>
  files.flatMap(({ type, path }) => (isSideFile(type) && found.get(path)) || []).filter(({ problem }) => !problem)

function decidedBeside(side: FileMetadata[], own: FileDecisions): FileDecisions | undefined {
  if (!side.length) return undefined
  return withoutOwnFacts(own, { ...decidedIn(side), taken: firstOf(side, file => file.shot.capture_time) })
}
function decidedIn(files: FileMetadata[]): FileDecisions {
  const first = <Key extends keyof FileMetadata>(key: Key) => firstOf(files, file => file[key])
  return {
    // Many cameras write "no stars" into each RAW file, and another program gives them to the JPEG.
    rating: firstOf(files, file => file.rating || undefined) ?? first('rating'),
    label: first('label'),
    pick: first('pick'),
    crop: first('crop'),
    turned: first('turned'),
  }
}
function firstOf<Value>(files: FileMetadata[], of: (file: FileMetadata) => Value | undefined): Value | undefined {
  return files.map(of).find(value => value !== undefined)
}

// ------------------------------------------------------------------------------------------ photographs that are away

const arePhotographsUnchanged = ({ notes, now }: ShotNow) => !!notes && asStamp(notes) === asStamp(now.notes)

/** Returns the files to read, without known photographs that are only in a cloud: a Mac would download them. */
async function pathsToRead(shot: ShotNow): Promise<string[]> {
  const isAway = async ({ type, path }: ShotToRead['files'][number]) =>
    isPhotograph(type) && arePhotographsUnchanged(shot) && (await stat(path).then(isInCloud, () => false))
  const paths = await Promise.all(shot.files.map(async file => ((await isAway(file)) ? [] : file.path)))
  return paths.flat()
}

/** Whether known photographs are only in a cloud, held by another program, or on a drive that fails. */
function areAway(shot: ShotNow, found: Map<string, FileMetadata>): boolean {
  // Of a damaged file, ExifTool tells something else: "File is empty".
  const isUnread = (file?: FileMetadata) => !file || /^Error|could not be read/.test(file.problem ?? '')
  const photographs = shot.files.filter(({ type }) => isPhotograph(type))
  return arePhotographsUnchanged(shot) && photographs.some(({ path }) => isUnread(found.get(path)))
}

/** Returns what the side file says now. What its photographs told before still holds: see `withKnownFacts`. */
function metadataBeside(shot: ShotNow, found: Map<string, FileMetadata>): ShotMetadata {
  const { now, reading } = shot
  const { ofAnother: _, ...before } = reading!
  return {
    id: shot.id,
    notes: now.notes,
    shot: {},
    source: { orientation: 1, embedded: [] },
    reading: { ...before, side: decidedBeside(sideFilesOf(shot, found), before.own), beside: now.beside },
    written: now.written,
    isKnown: true,
    isAway: true,
  }
}
