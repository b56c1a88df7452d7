import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { copyFile, mkdir, mkdtemp, readFile, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import sharp from 'sharp'
import { jpegFile, rawFile, storePixels } from './camera.ts'

export interface Shoot {
  /** The number of photographs. Of the second camera's, some have a RAW and a JPEG file, and some only a RAW file. */
  count: number
  /** The long edge in pixels. 6000 gives 24 megapixels, like a common camera. */
  size?: number
  /** Uses all eight orientations, including mirrored ones, instead of only landscape and portrait. */
  mirrored?: boolean
  /** Writes only RAW files, without JPEGs beside them. */
  raw?: boolean
  /** Adds files that cannot be shown (cut off, empty, a single pixel, text), and some with unusual names. */
  broken?: boolean
}

/**
 * Writes a folder like that of a real shoot: scenes of several photographs, some of them blurred, dark or with closed
 * eyes. Without a given folder, it is created once among the temporary files and shared by all tests, so only read it.
 */
export async function makeShoot(shoot: Shoot, folder?: string): Promise<string> {
  if (folder) {
    await writeShoot(shoot, folder)
    return folder
  }
  const { count, size = SIZE, mirrored, raw, broken } = shoot
  const shared = join(
    home,
    `${count}-of-${size}${mirrored ? '-mirrored' : ''}${raw ? '-raw' : ''}${broken ? '-broken' : ''}`,
  )
  if (existsSync(shared)) return shared
  await mkdir(home, { recursive: true })
  const unfinished = await mkdtemp(join(home, '.making-'))
  try {
    await writeShoot(shoot, unfinished)
    await rename(unfinished, shared)
  } catch (error) {
    await rm(unfinished, { recursive: true, force: true })
    if (!existsSync(shared)) throw error
  }
  return shared
}

const SIZE = 2400
const PHOTOGRAPHS = 'people-1 hills people-2 people-3 mountains people-4 bowl people-5 stream people-6 sunset'.split(
  ' ',
)
const TAKES = ['plain', 'left', 'blurred', 'bright', 'blink', 'close', 'dark'] as const
/** The eyes to close in the take 'blink'. In the first two photographs, some are closed anyway. */
const EYES: Partial<Record<string, { x: number; y: number; width: number }[]>> = {
  'people-3': [
    { x: 0.5831, y: 0.239, width: 0.0187 },
    { x: 0.6317, y: 0.2532, width: 0.0226 },
  ],
  'people-5': [
    { x: 0.7505, y: 0.3657, width: 0.0163 },
    { x: 0.7938, y: 0.356, width: 0.0206 },
  ],
  'people-6': [
    { x: 0.3667, y: 0.2955, width: 0.0173 },
    { x: 0.4134, y: 0.2935, width: 0.0213 },
  ],
}
const photographs = join(import.meta.dirname, 'photographs')
/** Each user of the machine has their own folder, because they cannot write to another user's. */
const home = join(tmpdir(), `tessary-shoots-8-${process.getuid?.() ?? ''}`)

async function writeShoot(
  { count, size = SIZE, mirrored = false, raw = false, broken = false }: Shoot,
  folder: string,
) {
  await mkdir(folder, { recursive: true })
  const shots: (() => Promise<void>)[] = []
  const taken = new Set<string>()
  let capturedAt = Date.UTC(2026, 4, 16, 13, 0, 0)
  for (let scene = 0; shots.length < count; scene++) {
    const photograph = scene % PHOTOGRAPHS.length
    for (let exposure = 2 + ((scene * 7) % 6); exposure > 0 && shots.length < count; exposure--) {
      const index = shots.length
      const take = TAKES[(exposure + scene) % TAKES.length]!
      const portrait = photograph % 4 === 2 ? [6, 8][scene % 2]! : 1
      const orientation = mirrored && index % 3 === 0 ? ((index / 3) % 8) + 1 : portrait
      const second = scene % 3 === 2
      const shot = {
        capturedAt,
        orientation,
        camera: second ? 'Second camera' : 'First camera',
        serial: second ? '2002' : '1001',
        lens: second ? '85mm F1.8' : '35mm F1.4',
      }
      const path = join(folder, `${second ? 'B' : 'A'}_${String(index + 1).padStart(4, '0')}`)
      const source = { photograph: PHOTOGRAPHS[photograph]!, take, orientation, size }
      const isRepeated = taken.has(nameOf(source))
      taken.add(nameOf(source))
      shots.push(async () => {
        const { jpeg: first, thumbnail } = await takeExposure(source)
        const jpeg = isRepeated ? await asAnother(first, index) : first
        const tags = { ...shot, thumbnail }
        if (!raw && (!second || scene % 2 === 0))
          await writeAsCamera(`${path}.JPG`, jpegFile(jpeg, tags), shot.capturedAt)
        if (raw || second) await writeAsCamera(`${path}.NEF`, rawFile(jpeg, tags), shot.capturedAt)
      })
      capturedAt += 350
    }
    capturedAt += 60_000 + ((scene * 37) % 120) * 1000
  }
  const left = shots.values()
  const work = async () => {
    for (const write of left) await write()
  }
  await Promise.all(Array.from({ length: 8 }, work))
  if (broken) await addBroken(folder)
}

/** Writes a file with the time of its shot, rounded to 2 seconds as on a card. */
async function writeAsCamera(file: string, data: Buffer, capturedAt: number) {
  await writeFile(file, data)
  const time = Math.floor(capturedAt / 2000) * 2
  await utimes(file, time, time)
}

async function addBroken(folder: string) {
  const whole = await readFile(join(photographs, 'people-3.jpg'))
  await writeFile(join(folder, 'C_cut off.jpg'), whole.subarray(0, whole.length / 2))
  await writeFile(join(folder, 'C_head only.jpg'), whole.subarray(0, 300))
  await writeFile(join(folder, 'C_empty.jpg'), '')
  await writeFile(join(folder, 'C_text.jpg'), 'The cake comes at nine.')
  await copyFile(join(photographs, 'raw/head.nef'), join(folder, 'C_without picture.nef'))
  const pixel = sharp({ create: { width: 1, height: 1, channels: 3, background: '#c60' } })
  await pixel.jpeg().toFile(join(folder, 'C_one pixel.jpg'))
  await copyFile(join(photographs, 'hills.jpg'), join(folder, 'C_“é” 🎂 %41 #1.JPG'))
  await copyFile(join(photographs, 'bowl.jpg'), join(folder, `C_${'long'.repeat(59)}.jpg`))
}

// ---------------------------------------------------------------------------------------------- exposures

interface Exposure {
  photograph: string
  take: (typeof TAKES)[number]
  orientation: number
  size: number
}
const rendering = new Map<string, Promise<void>>()

const nameOf = (exposure: Exposure) => Object.values(exposure).join('-')

/** Adds noise to one corner, because no camera takes exactly the same picture twice. */
async function asAnother(jpeg: Buffer, index: number): Promise<Buffer> {
  const noise = createHash('shake256', { outputLength: 16 * 16 * 3 })
    .update(String(index))
    .digest()
  const input = sharp(noise, { raw: { width: 16, height: 16, channels: 3 } }).ensureAlpha(0.1)
  const corner = { input: await input.png().toBuffer(), left: 0, top: 0 }
  return await sharp(jpeg).composite([corner]).jpeg({ quality: 92 }).toBuffer()
}

/** Returns an exposure. Each one is rendered only once and then kept. */
async function takeExposure(exposure: Exposure): Promise<{ jpeg: Buffer; thumbnail: Buffer }> {
  const name = nameOf(exposure)
  const file = join(home, 'frames', `${name}.jpg`)
  const thumbnail = join(home, 'frames', `${name}-small.jpg`)
  if (!existsSync(file)) {
    if (!rendering.has(name)) rendering.set(name, renderExposure(exposure, file, thumbnail))
    await rendering.get(name)
  }
  return { jpeg: await readFile(file), thumbnail: await readFile(thumbnail) }
}

async function renderExposure({ photograph, take, orientation, size }: Exposure, file: string, thumbnail: string) {
  const short = Math.round((size * 2) / 3)
  const upright = orientation >= 5 ? { width: short, height: size } : { width: size, height: short }
  const path = join(photographs, `${photograph}.jpg`)
  const original = sharp(take === 'blink' ? await closeEyes(path, EYES[photograph] ?? []) : path)
  const { width: fullWidth, height: fullHeight } = await original.metadata()
  const part = take === 'close' ? 0.85 : 0.95
  const width = Math.round(Math.min(fullWidth, (fullHeight * upright.width) / upright.height) * part)
  const height = Math.round((width * upright.height) / upright.width)
  const left = Math.round((fullWidth - width) * (take === 'left' ? 0.2 : 0.5))
  const picture = original.extract({ left, top: Math.floor((fullHeight - height) / 2), width, height }).resize(upright)
  if (take === 'blurred') picture.blur(size / 500)
  if (take === 'bright') picture.modulate({ brightness: 1.12 })
  if (take === 'dark') picture.modulate({ brightness: 0.55 })
  const pixels = await picture.removeAlpha().raw().toBuffer()
  addGrain(pixels, TAKES.indexOf(take) + 1)
  const stored = await storePixels(pixels, upright, orientation)
  await mkdir(join(home, 'frames'), { recursive: true })
  await writeFile(thumbnail, await stored.clone().resize(160, 160, { fit: 'inside' }).jpeg().toBuffer())
  const unfinished = `${file}.${process.pid}`
  await stored.jpeg({ quality: 92 }).toFile(unfinished)
  await rename(unfinished, file)
}

/** Covers each eye with the skin below it, and draws lashes. */
async function closeEyes(path: string, eyes: { x: number; y: number; width: number }[]): Promise<Buffer> {
  const { width: fullWidth, height: fullHeight } = await sharp(path).metadata()
  const lids = eyes.map(async eye => {
    const width = Math.round(eye.width * fullWidth * 1.7)
    const height = Math.round(width * 0.55)
    const left = Math.round(eye.x * fullWidth - width / 2)
    const top = Math.round(eye.y * fullHeight - height / 2)
    const svg = (content: string) =>
      Buffer.from(`<svg viewBox="0 0 100 55" width="${width}" height="${height}">${content}</svg>`)
    const soft =
      '<filter id="f"><feGaussianBlur stdDeviation="4"/></filter><ellipse cx="50" cy="27" rx="42" ry="20" filter="url(#f)"/>'
    const lashes = '<path d="M14 30 Q50 50 86 30" fill="none" stroke="#2a1a14" stroke-width="5" stroke-opacity=".8"/>'
    const skin = await sharp(path)
      .extract({ left, top: top + Math.round(height * 1.1), width, height })
      .blur(3)
      .ensureAlpha()
      .composite([{ input: svg(soft), blend: 'dest-in' }])
      .png()
      .toBuffer()
    return [skin, svg(lashes)].map(input => ({ input, left, top }))
  })
  return sharp(path)
    .composite((await Promise.all(lids)).flat())
    .png({ compressionLevel: 1 })
    .toBuffer()
}

/** Adds sensor noise. Without it, the files would be far smaller than a camera's, and all begin the same. */
function addGrain(pixels: Buffer, seed: number) {
  const clamped = new Uint8ClampedArray(pixels.buffer, pixels.byteOffset, pixels.length)
  let random = seed
  for (let i = 0; i < clamped.length; i++) {
    random = (Math.imul(random, 1664525) + 1013904223) | 0
    clamped[i] = clamped[i]! + (random >> 28) + ((random >> 24) & 15) - 8
  }
}

if (import.meta.main) {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      size: { type: 'string' },
      mirrored: { type: 'boolean' },
      raw: { type: 'boolean' },
      broken: { type: 'boolean' },
    },
  })
  if (!positionals[0]) {
    console.error('node test/shoot.ts COUNT [FOLDER] [--size 6000] [--mirrored] [--raw] [--broken]')
    process.exit(1)
  }
  const shoot = { ...values, count: Number(positionals[0]), size: values.size ? Number(values.size) : undefined }
  console.log(await makeShoot(shoot, positionals[1]))
}
