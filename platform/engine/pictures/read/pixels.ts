import { readFile } from 'node:fs/promises'
import sharp, { type Sharp } from 'sharp'
import type { Grey } from '../find/focus.ts'
import type { PictureFrame, PictureSource } from '../types.ts'
import { holdsHeic, profileOfHeic, rotationOfHeic } from './heic.ts'
import { PictureProblem } from './problem.ts'
import { partShown } from './shape.ts'
import { forDecoder, readSource } from './source.ts'

// Photographs are processed side by side, each on one core.
sharp.concurrency(1)
sharp.cache(false)

/** A picture with three bytes per pixel. */
export interface Pixels {
  data: Buffer
  width: number
  height: number
}
export interface Decoded extends PictureFrame {
  pixels: Pixels
  /** Colour profile that belongs into JPEGs made from the pixels. */
  profile: Buffer
  damaged: boolean
}

/** In pixels. A larger file is a mistake or an attack. Decoders that hold the whole picture in memory get less. */
const LARGEST = 1_000_000_000
const LARGEST_IN_MEMORY = 150_000_000

/** Decodes a photograph once, to the size that `sizeFor` returns for its own. */
export async function decode(source: PictureSource, wanted: number, sizeFor: (size: Size) => Size): Promise<Decoded> {
  if (await holdsHeic(source.file)) return decodeHeicFile(source, sizeFor)
  const { jpeg, head, missingProfile, damaged: isCutOff, orientation, width, height } = await readSource(source, wanted)
  if (head.width * head.height > (head.progressive ? LARGEST_IN_MEMORY : LARGEST)) throw tooLarge(head)
  const size = sizeFor(partShown(head, { width, height })) // without black bars
  const file = await forDecoder(jpeg)
  const read = (failOn: 'none' | 'warning') => {
    const picture = sharp(file, { failOn, limitInputPixels: false, sequentialRead: true, ignoreIcc: true })
    return toPixels(picture.resize(size.width, size.height, { fit: 'cover', kernel: 'cubic' }))
  }
  let hasGap = false
  const stored = await read(isCutOff ? 'none' : 'warning').catch(error => {
    hasGap = GAP.test(error.message)
    return read('none') // what is left of it
  })
  const mirrored = [2, 4, 5, 7].includes(orientation)
  const sideways = orientation === 5 || orientation === 7
  return {
    pixels: mirrored ? await unmirror(stored, orientation) : stored,
    rotation: mirrored ? 1 : orientation,
    originalWidth: sideways ? height : width,
    originalHeight: sideways ? width : height,
    profile: head.profile.toString('latin1', 16, 20) === 'RGB ' ? head.profile : missingProfile,
    damaged: isCutOff || hasGap,
  }
}
/**
 * Complaints of decoders that mean lost pixels, as failing cards leave them. A few extra bytes are no loss: some
 * cameras write them. Nor are any in the head, where the parts 0xdb and 0xe0 to 0xef are.
 */
const GAP = /premature end|bad Huffman|\d{4} extraneous bytes before marker 0x(?!db|e)/i

export interface Size {
  width: number
  height: number
}
const tooLarge = ({ width, height }: Size) =>
  new PictureProblem('too large', `The picture has ${width} × ${height} pixels`)

async function decodeHeicFile({ file, metadata }: PictureSource, sizeFor: (size: Size) => Size): Promise<Decoded> {
  const { width = 0, height = 0 } = metadata ?? {}
  if (width * height > LARGEST_IN_MEMORY) throw tooLarge({ width, height })
  const buffer = await readFile(file)
  if (!buffer.length) throw new PictureProblem('empty', 'The file is empty')
  const { default: decodeHeic } = await import('heic-decode') // large, and few photographs need it
  const picture = await decodeHeic({ buffer }).catch(error => {
    throw new PictureProblem(
      'damaged',
      `The file holds no HEIC picture: ${error instanceof Error ? error.message : error}`,
    )
  })
  const raw = { width: picture.width, height: picture.height, channels: 4 as const }
  const size = sizeFor(picture)
  return {
    pixels: await toPixels(sharp(picture.data, { raw }).resize(size.width, size.height, { fit: 'fill' })),
    rotation: await rotationOfHeic(buffer),
    originalWidth: picture.width,
    originalHeight: picture.height,
    profile: await profileOfHeic(buffer),
    damaged: false,
  }
}

export async function toPixels(picture: Sharp): Promise<Pixels> {
  const { data, info } = await picture
    .removeAlpha()
    .toColourspace('srgb')
    .raw()
    .toBuffer({ resolveWithObject: true })
    .catch(error => {
      throw new PictureProblem('damaged', error instanceof Error ? error.message : String(error))
    })
  return { data, width: info.width, height: info.height }
}

export const fromPixels = ({ data, width, height }: Pixels): Sharp =>
  sharp(data, { raw: { width, height, channels: 3 } })

async function unmirror(pixels: Pixels, orientation: number): Promise<Pixels> {
  if (orientation === 4) return toPixels(fromPixels(pixels).flip())
  const turned = orientation === 2 ? pixels : await toPixels(fromPixels(pixels).rotate(orientation === 5 ? 90 : 270))
  return toPixels(fromPixels(turned).flop())
}

export function toGrey({ data, width, height }: Pixels): Grey {
  const grey = new Uint8Array(width * height)
  for (let i = 0, at = 0; i < grey.length; i++, at += 3) {
    grey[i] = (data[at]! * 77 + data[at + 1]! * 150 + data[at + 2]! * 29) >> 8
  }
  return { data: grey, width, height }
}

/** Of 255: converting a grey picture from one colour space to another leaves a trace of colour. */
const TRACE = 6

/** Whether the camera was set to black and white. */
export function hasNoColours({ data }: Pixels): boolean {
  for (let at = 0; at < data.length; at += 3) {
    const [red, green, blue] = [data[at]!, data[at + 1]!, data[at + 2]!]
    if (Math.abs(red - green) > TRACE || Math.abs(blue - green) > TRACE) return false
  }
  return true
}
