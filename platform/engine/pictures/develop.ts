import sharp from 'sharp'
import { LONG_EDGE, previewSize, writePictures } from './draw.ts'
import { analyseDecoded } from './find/analyse.ts'
import { differentBits, hashOf } from './find/hash.ts'
import { addProfile } from './read/jpeg.ts'
import { type Decoded, decode, fromPixels, type Pixels, type Size, toGrey, toPixels } from './read/pixels.ts'
import { developSensor } from './read/sensor.ts'
import type { PictureFindings, PictureJob, PictureSource } from './types.ts'

/** Pictures that differ in more bits show another photograph. The camera's lens corrections change a few. */
const SAME_BITS = 16

/**
 * Makes sharp pictures of a RAW file that holds only a small one, and returns the size of the preview. If the sensor's
 * data cannot be read, or show something else, the small picture is enlarged.
 */
export async function developPictures(job: PictureJob): Promise<Size> {
  const small = await decodeSmall(job)
  const developed = await developSensor(job, small.pixels).catch(error => {
    console.warn(`${job.file} keeps the camera's picture: ${error.message}`)
  })
  const isSame = developed && differentBits(hash(developed.pixels), hash(small.pixels)) <= SAME_BITS
  const pixels = isSame ? await inTonesOf(small.pixels, developed.pixels) : small.pixels
  const size = previewSize(pixels)
  await writePictures({ pixels, profile: small.profile }, size, job)
  return size
}

/**
 * Decodes the camera's own picture in sRGB, as the sensor's data are developed. If that changes its colours, the profile
 * says so: pictures without one count as unconverted.
 */
async function decodeSmall(source: PictureSource): Promise<Decoded> {
  const small = await decode(source, LONG_EDGE, size => size)
  if (!small.profile.length) return small
  const options = { quality: 100, chromaSubsampling: '4:4:4' }
  const jpeg = addProfile(await fromPixels(small.pixels).jpeg(options).toBuffer(), small.profile)
  const converted = await sharp(jpeg).withIccProfile('srgb').jpeg(options).toBuffer()
  const { icc = small.profile } = await sharp(converted).metadata()
  return { ...small, pixels: await toPixels(sharp(converted)), profile: icc }
}

/** Develops and analyses a RAW file that holds no picture at all. */
export async function analyseDeveloped(job: PictureJob): Promise<PictureFindings> {
  const decoded: Decoded = await developSensor(job)
  return await analyseDecoded(decoded, job)
}

const hash = (pixels: Pixels) => hashOf(toGrey(pixels), 1)

/** Makes a picture as bright and colourful as the camera showed it: photographers judge their exposures by that. */
async function inTonesOf(shown: Pixels, pixels: Pixels): Promise<Pixels> {
  const [wanted, own] = await Promise.all([shown, pixels].map(async some => (await fromPixels(some).stats()).channels))
  const factors = own!.map(({ stdev }, at) => Math.min(3, Math.max(0.3, wanted![at]!.stdev / (stdev || 1))))
  const offsets = own!.map(({ mean }, at) => wanted![at]!.mean - mean * factors[at]!)
  return await toPixels(fromPixels(pixels).linear(factors, offsets))
}
