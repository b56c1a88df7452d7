import { rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp, { type Sharp } from 'sharp'
import { expect, test } from 'vitest'
import { applySettings } from './development.ts'
import { profileOfJpeg } from './jpeg.ts'
import { makersStyles } from './makers.ts'
import { ScreenColours } from './screen.ts'

const jpegOf = (picture: Sharp) => picture.jpeg({ quality: 100, chromaSubsampling: '4:4:4' }).toBuffer()
const colourOf = async (picture: Sharp) => [...(await picture.raw().toBuffer()).subarray(0, 3)]

test('photographs show the right colours on the current screen, also in a preset', async () => {
  const file = join(tmpdir(), `screen-${process.pid}.icc`)
  const background = { r: 200, g: 90, b: 60 }
  const plain = await jpegOf(sharp({ create: { width: 16, height: 16, channels: 3, background } }))
  const screen = new ScreenColours(file)
  expect(await screen.fit(plain)).toBe(plain)

  await writeFile(file, profileOfJpeg(await jpegOf(sharp(plain).withIccProfile('p3'))))
  for (const jpeg of [plain, applySettings(plain, makersStyles[0]!.model.settings)]) {
    const wanted = await colourOf(
      sharp(await colours(jpeg), { raw: { width: 16, height: 16, channels: 3 } }).withIccProfile('p3', {
        attach: false,
      }),
    )
    const shown = await colourOf(sharp(await screen.fit(jpeg)))
    const before = await colourOf(sharp(jpeg))
    expect(Math.abs(before[0]! - wanted[0]!)).toBeGreaterThan(8) // otherwise this would test nothing
    for (const [at, value] of wanted.entries()) expect(Math.abs(shown[at]! - value)).toBeLessThan(4)
  }
  await rm(file)
})
const colours = (jpeg: Uint8Array) => sharp(jpeg).raw().toBuffer()
