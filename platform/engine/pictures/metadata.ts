import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import type { ColorLabel } from '../contract.ts'
import type { ByteRange, FileMetadata } from './types.ts'

const BATCH = 50
const RUNS_AT_A_TIME = 8

/** Reads photographs and side files. Every file gets an answer; that of a bad one has `problem` set. */
export async function readMetadata(files: string[]): Promise<Map<string, FileMetadata>> {
  const answers = new Map<string, FileMetadata>()
  const batches = Array.from({ length: Math.ceil(files.length / BATCH) }, (_, i) =>
    files.slice(i * BATCH, (i + 1) * BATCH),
  )
  await Promise.all(batches.map(batch => inTurn(() => readBatch(batch, answers))))
  return answers
}

async function readBatch(files: string[], answers: Map<string, FileMetadata>): Promise<void> {
  // Arguments go to ExifTool one a line.
  const readable = files.filter(file => !/[\r\n]/.test(file))
  let found: Tags[] = []
  let problem = 'The file could not be read'
  try {
    if (readable.length) found = JSON.parse((await exiftool([...ARGUMENTS, ...readable])) || '[]') as Tags[]
  } catch (error) {
    problem = error instanceof Error ? error.message : String(error)
  }
  const bySource = new Map(found.map(tags => [tags.SourceFile, tags]))
  for (const file of files) {
    const tags = bySource.get(file)
    answers.set(file, tags ? understand(tags) : { ...understand({}), problem })
  }
}

let running = 0
const waiting: (() => void)[] = []
async function inTurn<T>(run: () => Promise<T>): Promise<T> {
  if (running >= RUNS_AT_A_TIME) await new Promise<void>(resolve => waiting.push(resolve))
  else running++
  try {
    return await run()
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}

const program = createRequire(import.meta.url)(
  process.platform === 'win32' ? 'exiftool-vendored.exe' : 'exiftool-vendored.pl',
) as string

/** One run, which ends by itself even when the engine is killed. */
export function exiftool(args: string[]): Promise<string> {
  return new Promise((resolve, reject) => {
    const child =
      process.platform === 'win32'
        ? spawn(program, ['-@', '-'])
        : spawn('perl', [program, '-@', '-'], { stdio: 'pipe' })
    let out = ''
    let errors = ''
    child.stdout.setEncoding('utf8').on('data', text => (out += text))
    child.stderr.setEncoding('utf8').on('data', text => (errors += text))
    child.on('error', reject)
    // Code 1: some files had an error, the others are in the output.
    child.on('close', code => (out || code === 0 ? resolve(out) : reject(new Error(errors.trim() || `Exit ${code}`))))
    child.stdin.on('error', () => {}).end(`${args.join('\n')}\n`)
  })
}

type Tags = Partial<Record<string, string | number>>

const TAGS =
  `DateTimeOriginal CreateDate SubSecTimeOriginal Model SerialNumber InternalSerialNumber LensModel LensID Lens
  Orientation# ImageWidth ImageHeight ExposureTime# ISO FNumber# FocalLength# Flash FirmwareVersion Firmware Software
  ExposureProgram FocusMode WhiteBalance Contrast Sharpness GPSLatitude# GPSLongitude# Rating# Label Error FileType
  JpgFromRawStart JpgFromRawLength PreviewImageStart PreviewImageLength OtherImageStart OtherImageLength
  ThumbnailOffset ThumbnailLength`.split(/\s+/)
const ARGUMENTS = ['-json', '-q', '-fast', '-charset', 'filename=UTF8', ...TAGS.map(tag => `-${tag}`)]

function understand(tags: Tags): FileMetadata {
  const text = (...names: string[]) => {
    for (const name of names) if (tags[name] !== undefined && tags[name] !== '') return String(tags[name]).trim()
    return undefined
  }
  const number = (name: string) => {
    const value = Number(tags[name])
    return tags[name] !== undefined && tags[name] !== '' && Number.isFinite(value) ? value : undefined
  }
  const orientation = number('Orientation') ?? 1
  const capturedAt = captureTime(text('DateTimeOriginal', 'CreateDate'), text('SubSecTimeOriginal'))
  const latitude = number('GPSLatitude')
  const longitude = number('GPSLongitude')
  const rating = number('Rating')
  const label = text('Label')
  const ranges: [string, string][] = [
    ['JpgFromRawStart', 'JpgFromRawLength'],
    ['PreviewImageStart', 'PreviewImageLength'],
    ['OtherImageStart', 'OtherImageLength'],
    ['ThumbnailOffset', 'ThumbnailLength'],
  ]
  return {
    problem: text('Error'),
    orientation: orientation >= 1 && orientation <= 8 ? orientation : 1,
    width: number('ImageWidth'),
    height: number('ImageHeight'),
    capturedAt,
    rating: rating === undefined ? undefined : Math.min(5, Math.max(0, Math.round(rating))),
    label: COLORS.find(color => color === label),
    embedded: ranges
      .flatMap(([start, length]): ByteRange[] => {
        const range = { start: number(start) ?? 0, length: number(length) ?? 0 }
        return range.start > 0 && range.length > 0 ? [range] : []
      })
      .sort((a, b) => b.length - a.length),
    shot: {
      capture_time:
        capturedAt === undefined ? undefined : `${new Date(capturedAt).toISOString().slice(0, 19)}.00+00:00`,
      model: text('Model'),
      serial: text('SerialNumber', 'InternalSerialNumber'),
      camera_serial: text('SerialNumber', 'InternalSerialNumber'),
      lens: text('LensModel', 'LensID', 'Lens'),
      rotation: [1, 3, 6, 8].includes(orientation) ? orientation : 1,
      raw_width: number('ImageWidth'),
      raw_height: number('ImageHeight'),
      shutter_speed: number('ExposureTime'),
      iso: tags.ISO,
      aperture: number('FNumber'),
      focal_length: number('FocalLength'),
      flash: tags.Flash,
      firmware: text('FirmwareVersion', 'Firmware', 'Software'),
      exposure_program: tags.ExposureProgram,
      focus_mode: tags.FocusMode,
      white_balance: tags.WhiteBalance,
      contrast: tags.Contrast,
      sharpness: tags.Sharpness,
      location: latitude !== undefined && longitude !== undefined ? { latitude, longitude } : undefined,
    },
  }
}

const COLORS: ColorLabel[] = ['Red', 'Yellow', 'Green', 'Blue', 'Purple']

function captureTime(date: string | undefined, fraction: string | undefined): number | undefined {
  const parts = date?.match(/^(\d{4})\D(\d\d)\D(\d\d)\D(\d\d)\D(\d\d)(?:\D(\d\d))?/)
  if (!parts) return undefined
  const [year, month, day, hour, minute, second] = parts.slice(1).map(part => Number(part ?? 0))
  const time = Date.UTC(year!, month! - 1, day!, hour!, minute!, second!)
  return Number.isNaN(time) ? undefined : time + Math.floor(Number(`0.${fraction?.match(/^\d+/)?.[0] ?? 0}`) * 1000)
}
