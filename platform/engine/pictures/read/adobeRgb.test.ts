import { randomBytes } from 'node:crypto'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../../test/camera.ts'
import type { FileMetadata } from '../types.ts'
import { ADOBE_RGB, isRawInAdobeRgb } from './adobeRgb.ts'
import { exiftool } from './exiftool.ts'
import { addProfile, readJpegHead } from './jpeg.ts'
import { readSource } from './source.ts'

const shot = { capturedAt: 0, orientation: 1, camera: 'X', serial: '1', lens: 'Y' }
const [note, space] = ['-InteropIndex=R03', '-ExifIFD:ColorSpace#=65535']

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'colours-'))
})
afterAll(() => rm(folder, { recursive: true }))

async function withTags(name: string, content: Buffer, ...tags: string[]): Promise<Buffer> {
  const file = join(folder, name)
  await writeFile(file, content)
  await exiftool(['-overwrite_original', '-m', '-q', ...tags, file])
  return await readFile(file)
}

test('a JPEG counts as Adobe RGB only as cameras write it: others may have been converted to sRGB', async () => {
  const picture = await sharp({ create: { width: 64, height: 64, channels: 3, background: 'red' } }).toFormat('jpeg')
  const jpeg = await picture.toBuffer()
  const content = jpegFile(jpeg, shot)
  const camera = await withTags('camera.jpg', content, note, space)
  const jfif = Buffer.from('ffe000104a46494600010100000100010000', 'hex')
  const files = {
    camera,
    'said to be sRGB': await withTags('srgb.jpg', content, note, '-ColorSpace#=1'),
    'saved by another program': Buffer.concat([camera.subarray(0, 2), jfif, camera.subarray(2)]),
    'with its own profile': await withTags('own.jpg', jpegFile(addProfile(jpeg, ADOBE_RGB), shot), note, space),
    'in sRGB': await withTags('usual.jpg', content, '-InteropIndex=R98', '-ColorSpace#=1'),
  }
  const heads = Object.entries(files).map(async ([name, file]) => {
    const head = await readJpegHead((at, length) => file.subarray(at, at + length))
    return head?.isAdobeRgb ? name : []
  })
  expect((await Promise.all(heads)).flat()).toEqual(['camera'])
})

test('RAW files say in several places that they are in Adobe RGB', async () => {
  const head = (name: string) => readFile(join(import.meta.dirname, '../../../../test/photographs/raw', name))
  const set = async (name: string) => withTags(name, await head(name), space)
  const nikon = await withTags('nikon.nef', await head('head.nef'), '-ExifIFD:ColorSpace=')
  const firstTag = nikon.indexOf('Nikon\0') + 10 + 8 + 2
  const tag = Buffer.from('1e0003000100000002000000', 'hex')
  const files = {
    NEF: Buffer.concat([nikon.subarray(0, firstTag), tag, nikon.subarray(firstTag + tag.length)]),
    'NEF in sRGB': nikon,
    // which puts the note behind the pictures
    'written by ExifTool': await withTags('written.nef', rawFile(randomBytes(100_000), shot), space),
    CR2: await set('head.cr2'),
    CR3: await set('head.cr3'),
    'CR3 in sRGB': await head('head.cr3'),
    DNG: await set('head.dng'), // whose pictures have colours of their own
  }
  const found = Object.entries(files).map(async ([name, file]) =>
    (await isRawInAdobeRgb((at, length) => file.subarray(at, at + length))) ? name : [],
  )
  expect((await Promise.all(found)).flat()).toEqual(['NEF', 'written by ExifTool', 'CR2', 'CR3'])
})

test('the small picture in a RAF file has the colours that the large one tells', async () => {
  const [large, thumbnail] = await Promise.all(
    [640, 160].map(width =>
      sharp({ create: { width, height: 120, channels: 3, background: 'red' } })
        .jpeg()
        .toBuffer(),
    ),
  )
  const picture = await withTags('large.jpg', jpegFile(large!, shot), note, space)
  const head = Buffer.alloc(100)
  head.write('FUJIFILMCCD-RAW')
  head.writeUInt32BE(100, 84)
  head.writeUInt32BE(picture.length, 88)
  const file = join(folder, 'camera.raf')
  await writeFile(file, Buffer.concat([head, picture, thumbnail!]))
  const embedded = [{ start: 100 + picture.length, length: thumbnail!.length }]
  const metadata = { embedded, orientation: 1, width: 640, height: 120 } as unknown as FileMetadata
  expect(await readSource({ file, metadata }, 0)).toMatchObject({ head: { width: 160 }, missingProfile: ADOBE_RGB })
})
