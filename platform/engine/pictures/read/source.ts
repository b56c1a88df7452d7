import { open, readFile } from 'node:fs/promises'
import sharp from 'sharp'
import { readEmbedded, readMetadata } from '../metadata.ts'
import type { ByteRange, FileMetadata, PictureSource } from '../types.ts'
import { ADOBE_RGB, isRawInAdobeRgb } from './adobeRgb.ts'
import { boxesIn, findTracks } from './boxes.ts'
import { isJpeg } from './extension.ts'
import { isCutOff, type JpegHead, readJpegHead } from './jpeg.ts'
import type { Size } from './pixels.ts'
import { PictureProblem } from './problem.ts'
import { type Read, readerOf } from './reader.ts'
import { haveSameShape, partShown, photographSize } from './shape.ts'
import { readDirectories, readRawHead } from './tags.ts'

interface SourceJpeg {
  /** The picture's data, or the file's path if all of it is the picture: decoders read it piece by piece. */
  jpeg: Buffer | string
  /** Whether its end is missing. */
  damaged: boolean
  head: JpegHead
  /** The colour profile that the picture lacks. Empty if it has its own, or needs none. */
  missingProfile: Buffer
  orientation: number
  /** Size of the photograph itself, as stored. */
  width: number
  height: number
}

/** Returns the smallest JPEG in the file whose long edge has the wanted size, or else the largest. */
export async function readSource(source: PictureSource, wanted: number): Promise<SourceJpeg> {
  const { file } = source
  const handle = await open(file)
  try {
    const { size } = await handle.stat()
    if (!size) throw new PictureProblem('empty', 'The file is empty')
    const read = readerOf(handle)
    const own = await readJpegHead(read) // some JPEGs are still called .DNG
    if (isJpeg(file) && !own) return await readMisnamed(file)
    const metadata =
      source.metadata ??
      (own ? { ...own, embedded: [] } : await readRawHead(read)) ??
      (await readMetadata([file])).get(file)!
    const choices: Choice[] = own ? [{ start: 0, length: size, head: own }] : []
    if (!own || wanted < Math.max(own.width, own.height)) {
      for (const range of [...metadata.embedded, ...(own?.previews ?? (await findPreviews(read)))]) {
        const head = range.start + range.length <= size ? await readJpegHead(read, range.start) : undefined
        // Tiny pictures only help if a tiny one is wanted.
        if (head && Math.max(head.width, head.height) >= Math.min(200, wanted)) choices.push({ ...range, head })
      }
    }
    // Some RAW files say it only in their largest picture.
    const isAdobeRgb = choices.some(({ head }) => head.isAdobeRgb) || (!own && (await isRawInAdobeRgb(read)))
    const choice = choose(choices, wanted)
    if (choice && choice.head === own) {
      const end = await read(Math.max(own.end, size - 4096), 4096)
      // Something else may follow the picture: then only the whole file tells.
      const damaged = !end.includes('ffd9', 0, 'hex') && isCutOff(await read(0, size), own)
      return { jpeg: file, head: own, missingProfile: missingIn(own, isAdobeRgb), damaged, ...frame(metadata, own) }
    }
    const jpeg = choice ? await read(choice.start, choice.length) : await readEmbedded(file)
    const head = choice?.head ?? (jpeg && (await readJpegHead(at => jpeg.subarray(at, at + 65_536))))
    if (!jpeg || !head) throw new PictureProblem('no embedded picture', 'The file holds no picture that can be shown')
    const largest = own ? undefined : choices.at(-1)
    const tellsShape = !largest || !(await hasBars(read, largest, metadata))
    const missingProfile = missingIn(head, isAdobeRgb)
    const framed = frame(metadata, own ?? largest?.head ?? head, tellsShape)
    return { jpeg, head, missingProfile, damaged: isCutOff(jpeg, head), ...framed }
  } finally {
    await handle.close()
  }
}

/**
 * Whether a JPEG holds another picture, such as a map for HDR screens, that would serve at this size if it were a smaller
 * version. Former versions took it for one.
 */
export async function wasMistaken(file: string, wanted: number): Promise<boolean> {
  const handle = await open(file)
  try {
    const read = readerOf(handle)
    const own = await readJpegHead(read)
    for (const { start } of own?.others ?? []) {
      const other = await readJpegHead(read, start)
      const edge = Math.max(other?.width ?? 0, other?.height ?? 0)
      if (edge >= wanted && edge < Math.max(own!.width, own!.height)) return true
    }
    return false
  } finally {
    await handle.close()
  }
}

/**
 * Returns what a decoder should read. Decoders read a file piece by piece, and on Windows nobody could rename it
 * meanwhile: there they get all of it at once.
 */
export const forDecoder = async (jpeg: SourceJpeg['jpeg']) =>
  typeof jpeg === 'string' && process.platform === 'win32' ? await readFile(jpeg) : jpeg

/** Some programs write other kinds of pictures into files that they name .jpg. */
async function readMisnamed(file: string): Promise<SourceJpeg> {
  const found = await sharp(await forDecoder(file))
    .metadata()
    .catch(() => undefined)
  if (!found || !['png', 'webp', 'tiff', 'gif'].includes(found.format))
    throw new PictureProblem('damaged', 'The file holds no JPEG picture')
  const { width, height, orientation = 1, icc: profile = NO_PROFILE } = found
  const head = {
    end: 0,
    width,
    height,
    progressive: true,
    profile,
    isAdobeRgb: false,
    orientation,
    previews: [],
    others: [],
  }
  return { jpeg: file, damaged: false, head, missingProfile: NO_PROFILE, orientation, width, height }
}
const NO_PROFILE = Buffer.alloc(0)

/** What the file says of its colours also holds for the pictures inside. */
const missingIn = (head: JpegHead, isAdobeRgb: boolean) =>
  !head.profile.length && (head.isAdobeRgb || isAdobeRgb) ? ADOBE_RGB : NO_PROFILE

type Choice = ByteRange & { head: JpegHead }
const longEdge = ({ head }: Choice) => Math.max(head.width, head.height)

function choose(choices: Choice[], wanted: number): Choice | undefined {
  const bySize = choices.sort((a, b) => longEdge(a) - longEdge(b))
  return bySize.find(choice => longEdge(choice) >= wanted) ?? bySize.at(-1)
}

/**
 * Returns the photograph's orientation and size. RAW files tell several sizes, some of them of previews: the largest is
 * the photograph's. Its shape is that of the largest picture inside, unless that has black bars.
 */
function frame(metadata: Partial<FileMetadata>, { width, height }: Size, tellsShape = true) {
  const { orientation = 1, width: across = 0, height: down = 0 } = metadata
  const told = across * down > width * height ? { width: across, height: down } : { width, height }
  return { orientation, ...(tellsShape ? photographSize(told, { width, height }) : told) }
}

/**
 * Whether a picture inside a RAW file has black bars above and below, because it is 4:3 whatever the photograph is. This is
 * so in nearly all thumbnails, and in some larger pictures. At night, the photograph itself may be as dark as they are.
 */
async function hasBars(read: Read, { head, start, length }: Choice, photograph: Partial<Size>): Promise<boolean> {
  const { width = 0, height = 0 } = photograph
  const edge = Math.max(head.width, head.height)
  if (edge <= 320) return true
  const bar = Math.floor((SIDE * partShown(head, { width, height }).top) / head.height)
  if (edge > 2048 || !bar || !haveSameShape(head, { width: 4, height: 3 })) return false
  const jpeg = sharp(await read(start, length), { failOn: 'none' }).resize(SIDE, SIDE, { fit: 'fill' })
  const grey = await jpeg
    .greyscale()
    .raw()
    .toBuffer()
    .catch(() => undefined) // whoever decodes it says why
  return !!grey && Math.max(...grey.subarray(0, bar * SIDE), ...grey.subarray(-bar * SIDE)) < BLACK
}
const SIDE = 64
/** Of 255: the bars of a JPEG are not quite black. */
const BLACK = 16

// ---------------------------------------------------------------------------------------------- RAW formats

/** Finds previews of RAW files in places that ExifTool does not tell. */
async function findPreviews(read: Read): Promise<ByteRange[]> {
  const head = await read(0, 100)
  const mark = head.toString('latin1', 0, 12)
  if (head.length < 100) return []
  if (mark.startsWith('FUJIFILM')) return [{ start: head.readUInt32BE(84), length: head.readUInt32BE(88) }]
  if (mark.startsWith('IIU')) {
    const [first] = await readDirectories(read) // Panasonic, Leica; newer cameras also store the full size
    return first ? [first.place(0x2e), first.place(0x127)] : []
  }
  return mark.endsWith('crx ') ? await findInBoxes(read) : []
}

/**
 * Finds the pictures of a Canon CR3 file: a preview in a box of its own, and the full-size JPEG, which is the first
 * track of the movie that the file pretends to be.
 */
async function findInBoxes(read: Read): Promise<ByteRange[]> {
  const found: ByteRange[] = []
  for await (const box of boxesIn(read)) {
    if (box.kind === 'moov') found.push(...(await findTracks(read, box)).slice(0, 1))
    if (box.kind !== 'uuid') continue
    const head = await read(box.start, 192)
    const preview = head.indexOf('PRVW')
    if (head.toString('hex', 0, 16) === 'eaf42b5e1c984b88b9fbb7dc406e4d16' && preview > 0)
      found.push({ start: box.start + preview + 20, length: head.readUInt32BE(preview + 16) })
  }
  return found
}
