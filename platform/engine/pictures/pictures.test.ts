import { copyFile, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp, { type Sharp } from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile, sensorFile, storePixels } from '../../../test/camera.ts'
import { differentBits } from './find/hash.ts'
import { readMetadata } from './metadata.ts'
import { analysePicture, developFull, developPictures, quickPicture, storedPicture } from './pictures.ts'
import { exiftool } from './read/exiftool.ts'
import { turnBox } from './turn.ts'
import type { NoPicture, PictureFindings, StoredPicture } from './types.ts'

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'pictures-'))
})
afterAll(() => rm(folder, { recursive: true }))
const photograph = (name: string) => join(import.meta.dirname, '../../../test/photographs', name)
const shot = { capturedAt: 0, orientation: 1, camera: 'X', serial: '1', lens: 'Y' }

/** To be called for one file after the other: starting more workers costs more than they save. */
const analyse = (file: string): Promise<PictureFindings | NoPicture> =>
  analysePicture({ file, preview: `${file}.preview`, thumb: `${file}.thumb` })
async function expectFindings(file: string): Promise<PictureFindings> {
  const findings = await analyse(file)
  if (findings.problem) throw new Error(findings.detail)
  return findings
}

test('finds faces and closed eyes, and takes the main face as the hot point', async () => {
  const file = join(folder, 'people.jpg')
  await copyFile(photograph('people-1.jpg'), file)
  const { faces, hotPoint } = await expectFindings(file)
  const fromLeft = faces.toSorted((a, b) => a.left - b.left)
  expect(fromLeft.map(face => face.closed! > 0.5)).toEqual([false, true, false])
  expect(hotPoint!.x).toBeCloseTo((fromLeft[1]!.left + fromLeft[1]!.right) / 2)
})

test.each([
  ['people-1.jpg', 90, [false, true, false]],
  ['people-6.jpg', 270, [false, false, false, false]], // one of whom looks like a face with closed eyes from the side, too
])('finds people who lie, or whose camera did not say how it was held: %s', async (name, angle, closed) => {
  const file = join(folder, `lying-${name}`)
  await sharp(photograph(name)).rotate(angle).toFile(file)
  const { faces } = await expectFindings(file)
  expect(faces.toSorted((a, b) => a.top - b.top).map(face => face.closed! > 0.5)).toEqual(closed)
})

/** Returns a photograph of 36 people, 6000 pixels wide. */
async function largeGroup(): Promise<Sharp> {
  const three = await sharp(photograph('people-3.jpg')).resize(1000).toBuffer()
  const places = [0, 1, 2, 3].flatMap(row =>
    [0, 1, 2].map(column => ({ left: 300 + 1900 * column, top: 200 + 950 * row })),
  )
  const wall = sharp({ create: { width: 6000, height: 4000, channels: 3, background: '#8a8578' } })
  return sharp(
    await wall
      .composite(places.map(place => ({ input: three, ...place })))
      .jpeg()
      .toBuffer(),
  )
}

test('tells the eyes of everybody in a large group', async () => {
  const file = join(folder, 'group.jpg')
  await (await largeGroup()).toFile(file)
  const { faces } = await expectFindings(file)
  expect(faces.length).toBeGreaterThan(33) // of 36
  expect(faces.filter(({ closed }) => closed === null)).toEqual([])
})

test('sees the same in all eight orientations', async () => {
  const size = { width: 1500, height: 1000 }
  const pixels = await sharp(photograph('people-3.jpg')).resize(size).raw().toBuffer()
  const small = await sharp(pixels, { raw: { ...size, channels: 3 } })
    .resize(60, 40)
    .raw()
    .toBuffer()
  const look = async (orientation: number) => {
    const file = join(folder, `turned-${orientation}.jpg`)
    const jpeg = await (await storePixels(pixels, size, orientation)).jpeg().toBuffer()
    await writeFile(file, jpegFile(jpeg, { ...shot, orientation }))
    return expectFindings(file)
  }
  const all: PictureFindings[] = []
  for (let orientation = 1; orientation <= 8; orientation++) all.push(await look(orientation))
  const leftEdges = ({ faces, rotation }: PictureFindings) => faces.map(face => turnBox(face, rotation).left).sort()
  for (const [index, findings] of all.entries()) {
    const turned = sharp(join(folder, `turned-${index + 1}.jpg.preview`)).rotate(
      { 3: 180, 6: 90, 8: 270 }[findings.rotation] ?? 0,
    )
    const shown = await sharp(await turned.toBuffer())
      .resize(60, 40, { fit: 'fill' })
      .raw()
      .toBuffer()
    const difference = shown.reduce((sum, value, i) => sum + Math.abs(value - small[i]!), 0) / small.length
    expect(difference, `orientation ${index + 1}`).toBeLessThan(5)
    expect(differentBits(findings.hash, all[0]!.hash)).toBeLessThan(4)
    expect(findings.faces).toHaveLength(3)
    const edges = leftEdges(all[0]!)
    for (const [i, left] of leftEdges(findings).entries()) expect(left).toBeCloseTo(edges[i]!, 1)
  }
})

test('previews are large enough and have no orientation, and thumbnails are an exact eighth', async () => {
  const file = join(folder, 'panorama.jpg')
  const profile = (await sharp(photograph('hills.jpg')).withIccProfile('p3').toBuffer({ resolveWithObject: true })).data
  const wide = sharp(profile, { ignoreIcc: true }).resize(1900, 500).keepIccProfile()
  await writeFile(file, jpegFile(await wide.jpeg().toBuffer(), { ...shot, orientation: 6 }))
  const findings = await expectFindings(file)
  const preview = await sharp(`${file}.preview`).metadata()
  const thumb = await sharp(`${file}.thumb`).metadata()
  expect(preview.width * preview.height).toBeGreaterThan(1_921_000)
  expect(preview.orientation).toBeUndefined()
  expect(preview.icc).toBeDefined()
  expect([thumb.width * 8, thumb.height * 8]).toEqual([preview.width, preview.height])
  expect(findings).toMatchObject({ width: preview.width, rotation: 6, originalWidth: 1900, originalHeight: 500 })
  expect((await readdir(folder)).filter(name => name.includes('.part'))).toEqual([])
})

test('shows RAW files by their embedded picture', async () => {
  const jpeg = await readFile(photograph('people-3.jpg'))
  const head = (name: string) => readFile(photograph(`raw/head.${name}`))
  const files: Record<string, Buffer> = { nef: rawFile(jpeg, { ...shot, orientation: 8 }) }

  const raf = await head('raf')
  raf.writeUInt32BE(raf.length, 84)
  raf.writeUInt32BE(jpeg.length, 88)
  files.raf = Buffer.concat([raf, jpeg])

  // Newer cameras store the full size in another place, beside a small one.
  for (const [name, before, tag] of [['rw2', 0x2e, 0x2e] as const, ['newer.rw2', 0x119, 0x127] as const]) {
    const rw2 = await head('rw2')
    const entry = rw2.indexOf(Buffer.from([before & 255, before >> 8, 7, 0]), rw2.readUInt32LE(4))
    rw2.writeUInt16LE(tag, entry)
    rw2.writeUInt32LE(jpeg.length, entry + 4)
    rw2.writeUInt32LE(rw2.length, entry + 8)
    files[name] = Buffer.concat([rw2, jpeg])
  }

  const cr3 = await head('cr3')
  cr3.writeUInt32BE(jpeg.length, cr3.indexOf('stsz') + 8)
  cr3.writeBigUInt64BE(BigInt(cr3.length), cr3.indexOf('co64') + 12)
  files.cr3 = Buffer.concat([cr3, jpeg])

  const look = async ([extension, content]: [string, Buffer]) => {
    const file = join(folder, `raw.${extension}`)
    await writeFile(file, content)
    const findings = await expectFindings(file)
    expect(findings.rotation, extension).toBe(extension === 'nef' ? 8 : 1)
    if (extension !== 'nef') expect(findings.faces, extension).toHaveLength(3)
  }
  for (const entry of Object.entries(files)) await look(entry)
})

test.each([
  ['16:9', [800, 450], [6048, 3402], [160, 90]],
  ['1:1', [600, 600], [4024, 4024], [120, 120]],
  ['3:2, with a few more pixels on the sensor', [900, 600], [6048, 4024], [160, 106]],
  ['3:2, and turned by another program', [600, 900], [4024, 6048], [80, 120]],
  ['3:2, although its picture has black bars', [660, 440, 28], [6048, 4024], [160, 106]],
  ['1:1, at night', [600, 600], [4024, 4024], [120, 120], '#060609'],
])(
  'a RAW file has the shape that the camera was set to: %s',
  async (_, [width, height, bar = 0], photograph, thumb, background = '#789') => {
    const file = join(folder, 'shape.nef')
    const seen = sharp({ create: { width: width!, height: height!, channels: 3, background } })
    const large = seen.extend({ top: bar, bottom: bar, background: '#000' }).jpeg()
    const thumbnail = await sharp(await large.toBuffer())
      .resize(160, 120, { fit: 'contain' })
      .jpeg()
      .toBuffer()
    await writeFile(file, rawFile(await large.toBuffer(), { ...shot, thumbnail, size: [6048, 4024] }))
    const [tiny, own] = [await quickPicture({ file }, 0), await quickPicture({ file })]
    if (tiny.problem || own.problem) throw new Error('No picture')
    const found = await sharp(tiny.jpeg).metadata()
    expect([own.originalWidth, own.originalHeight]).toEqual(photograph)
    expect([tiny.originalWidth, tiny.originalHeight]).toEqual(photograph)
    expect([found.width, found.height]).toEqual(thumb)
  },
)

test('a RAW file is developed in the shape that the camera was set to', async () => {
  const file = join(folder, 'wide.dng')
  const size = { width: 1280, height: 960 }
  const seen = await sharp(photograph('people-3.jpg')).resize(size).raw().toBuffer()
  const small = sharp(seen, { raw: { ...size, channels: 3 } }).resize(800, 450) // cut at the top and at the bottom
  await writeFile(file, sensorFile(seen, size, await small.jpeg().toBuffer()))
  const developed = await developPictures({ file, preview: `${file}.preview`, thumb: `${file}.thumb` })
  expect(developed).toEqual({ width: 2048, height: 1152 })
})

test('a RAW file is developed in black and white if the camera was set to that', async () => {
  const file = join(folder, 'grey.dng')
  const size = { width: 1280, height: 960 }
  const seen = await sharp(photograph('people-3.jpg')).resize(size).raw().toBuffer()
  const small = sharp(seen, { raw: { ...size, channels: 3 } })
    .resize(800)
    .greyscale()
    .toColourspace('srgb')
  await writeFile(file, sensorFile(seen, size, await small.jpeg().toBuffer()))
  await developPictures({ file, preview: `${file}.preview`, thumb: `${file}.thumb` })
  const full = await developFull({ file })
  if (full.problem) throw new Error(full.detail)
  for (const picture of [`${file}.preview`, full.jpeg]) {
    const shown = await sharp(picture).resize(60).raw().toBuffer()
    const colours = shown.map((value, at) => Math.abs(value - shown[at - (at % 3)]!))
    expect(Math.max(...colours)).toBeLessThan(5)
  }
})

test('a RAW file without any picture inside shows a large group, whatever its size is', async () => {
  const file = join(folder, 'without picture.dng')
  const size = { width: 4000, height: 2668 }
  const seen = await (await largeGroup()).resize(size).raw().toBuffer()
  await writeFile(file, sensorFile(seen, size))
  const { width, height, faces } = await expectFindings(file)
  expect({ width, height }).toEqual({ width: 2000, height: 1336 })
  expect(await sharp(`${file}.preview`).metadata()).toMatchObject({ width, height })
  expect(faces.length).toBeGreaterThan(20)
})

test.each([
  ['turned by its decoder', [turned], 1, [854, 1280]],
  ['of a camera that only tells how it was held', [], 8, [1280, 854]],
  ['turned by its decoder, of a phone that says so after the pixels', [turned, describedLast()], 1, [854, 1280]],
  ['of a phone that only tells how it was held, in its own way', [withoutMark, describedLast('irot')], 8, [1280, 854]],
])('shows a HEIC file upright: one %s', async (name, changes, rotation, [originalWidth, originalHeight]) => {
  const file = join(folder, `${name}.HEIC`)
  await copyFile(photograph('phone.heic'), file)
  await exiftool(['-overwrite_original', '-Orientation#=8', file])
  await writeFile(
    file,
    changes.reduce<Buffer>((heic, change) => change(heic), await readFile(file)),
  )
  expect((await readMetadata([file])).get(file)!.shot.rotation).toBe(rotation)
  expect(await expectFindings(file)).toMatchObject({ rotation, originalWidth, faces: [] })
  expect(await quickPicture({ file })).toMatchObject({ rotation, originalHeight })
})

/** Gives the first picture of the file the property `irot`, which takes the place of one that another picture needs. */
function turned(heic: Buffer): Buffer {
  const turned = Buffer.from(heic)
  let at = 0
  for (let count = 0; count < 3; count++) at = turned.indexOf('hvcC', at + 1)
  turned.write('irot', at) // its next byte is 1, for a quarter turn
  const properties = Buffer.from('4e24038102854e250283044e260102', 'hex')
  properties.copy(turned, turned.indexOf('ipma') + 12)
  return turned
}

/** Moves the description of the pictures to the end of the file. Pixels take its place, and may look like a part of it. */
function describedLast(pixels = '') {
  return (heic: Buffer): Buffer => {
    const start = heic.indexOf('meta') - 4
    const end = start + heic.readUInt32BE(start)
    const others = Buffer.from(heic).fill(pixels, start + 8, end)
    others.write('free', start + 4)
    return Buffer.concat([others, heic.subarray(start, end)])
  }
}

/** Leaves out the mark before the EXIF data. */
function withoutMark(heic: Buffer): Buffer {
  const at = heic.indexOf('Exif\0\0MM')
  return Buffer.from(heic)
    .fill(0, at - 4, at)
    .copyWithin(at, at + 6, at + 44) // the data are this short
}

test('the first picture comes from the thumbnail if that is large enough, without its black bars', async () => {
  const file = join(folder, 'quick.jpg')
  const jpeg = await readFile(photograph('hills.jpg'))
  const bars = { fit: 'contain', background: '#000' } as const
  const thumbnail = await sharp(jpeg).resize(160, 120, bars).jpeg().toBuffer()
  await writeFile(file, jpegFile(jpeg, { ...shot, orientation: 6, thumbnail }))
  const metadata = (await readMetadata([file])).get(file)!
  const [tiny, large] = [await quickPicture({ file, metadata }, 0), await quickPicture({ file, metadata })]
  if (tiny.problem || large.problem) throw new Error('No picture')
  expect(tiny).toMatchObject({ rotation: 6, originalWidth: 1920, originalHeight: 1278 })
  expect(await sharp(tiny.jpeg).metadata()).toMatchObject({ width: 160, height: 107 })
  expect(await quickPicture({ file }, 0)).toEqual(tiny) // the same before the file's metadata is known
  expect(await sharp(large.jpeg).metadata()).toMatchObject({ width: 1024 })
})

test('shows a JPEG in whose head a part is longer than it says', async () => {
  const jpeg = jpegFile(await readFile(photograph('hills.jpg')), { ...shot, orientation: 6 })
  const file = join(folder, 'longer.jpg')
  const comment = Buffer.concat([Buffer.from('fffe0005627264', 'hex'), Buffer.alloc(5000, 'x')])
  await writeFile(file, Buffer.concat([jpeg.subarray(0, 2), comment, jpeg.subarray(2)]))
  expect(await expectFindings(file)).toMatchObject({ rotation: 6, originalWidth: 1920, damaged: false })
  const { picture } = (await storedPicture({ file })) as StoredPicture
  expect(picture).toMatchObject({ rotation: 6 })
  expect((await sharp(picture!.jpeg).metadata()).orientation).toBeUndefined() // or it would be turned twice
})

test.each(['HEIC', 'DNG'])('a JPEG that a cloud still calls .%s is shown as a JPEG', async type => {
  const jpeg = jpegFile(await readFile(photograph('people-1.jpg')), { ...shot, orientation: 6 })
  const seenAs = async (type: string) => {
    const file = join(folder, `cloud.${type}`)
    await writeFile(file, jpeg)
    const metadata = (await readMetadata([file])).get(file)!
    const stored = await storedPicture({ file, metadata })
    return { rotation: metadata.shot.rotation, stored, quick: await quickPicture({ file }), found: await analyse(file) }
  }
  const seen = await seenAs(type)
  expect(seen).toMatchObject({ rotation: 6, stored: { picture: { rotation: 6 } } })
  expect(seen).toEqual(await seenAs('JPG'))
})

test('every bad file gets an answer', async () => {
  const whole = await readFile(photograph('bowl.jpg'))
  const progressive = await sharp(whole).jpeg({ progressive: true }).toBuffer()
  const size = progressive.indexOf('ffc2', undefined, 'hex') + 5
  progressive.writeUInt16BE(30_000, size)
  progressive.writeUInt16BE(30_000, size + 2)
  const pixel = await sharp({ create: { width: 1, height: 1, channels: 3, background: '#c60' } })
    .jpeg()
    .toBuffer()
  const files: [name: string, content: Buffer | string, problem: string | undefined][] = [
    ['empty.jpg', '', 'empty'],
    ['text.jpg', 'The cake comes at nine.', 'damaged'],
    ['text.heic', 'The cake comes at nine.', 'damaged'],
    ['head.jpg', whole.subarray(0, whole.indexOf('ffda', undefined, 'hex')), 'damaged'],
    ['huge.jpg', progressive, 'too large'],
    ['without picture.nef', await readFile(photograph('raw/head.nef')), 'no embedded picture'],
    ['pixel.jpg', pixel, undefined],
    ['misnamed.jpg', await sharp(whole).resize(300).png().toBuffer(), undefined],
  ]
  const look = async ([name, content, problem]: (typeof files)[number]) => {
    await writeFile(join(folder, name), content)
    expect((await analyse(join(folder, name))).problem, name).toBe(problem)
  }
  for (const file of files) await look(file)
  const torn = { 'cut off.jpg': whole.subarray(0, whole.length / 2), 'with a gap.jpg': Buffer.from(whole) }
  torn['with a gap.jpg'].fill(0, whole.length >> 1, (whole.length >> 1) + 50_000)
  for (const [name, content] of Object.entries(torn)) {
    await writeFile(join(folder, name), content)
    expect(await analyse(join(folder, name)), name).toMatchObject({ damaged: true, hash: expect.any(String) })
  }
  expect(await analyse(join(folder, 'missing.jpg'))).toMatchObject({ problem: 'missing' })
})
