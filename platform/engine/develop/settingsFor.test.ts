import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { lightOf } from '../pictures/find/lightSeen.ts'
import { type Colour, colourDeveloper } from './colour.ts'
import { makersStyles } from './makers.ts'
import { settingsFor } from './style.ts'

const photographs = join(import.meta.dirname, '../../../test/photographs')

test('dark, bright and yellow versions of a photograph become more alike', async () => {
  const jpeg = await readFile(join(photographs, 'people-6.jpg'))
  const takes = await Promise.all(
    [
      [1, 1, 1],
      [0.5, 0.5, 0.5],
      [1.25, 1.25, 1.25],
      [1.05, 0.95, 0.7],
    ].map(factors => sharp(jpeg).resize(256).linear(factors, [0, 0, 0]).jpeg().toBuffer()),
  )
  const [usual, dark, bright, yellow] = await Promise.all(
    takes.map(async take => settingsFor(makersStyles[0]!.model, await lightOf(take))),
  )
  expect(dark!.exposure).toBeGreaterThan(usual!.exposure + 0.5)
  expect(bright!.exposure).toBeLessThan(usual!.exposure - 0.1)
  expect(yellow!.warmth).toBeLessThan(usual!.warmth - 10)
})

test('skin, leaves and a yellow wall do not count as the colour of the light', async () => {
  const skin = { r: 205, g: 160, b: 135 }
  for (const behind of [
    { r: 70, g: 95, b: 45 },
    { r: 225, g: 175, b: 70 },
  ]) {
    const face = { create: { width: 150, height: 200, channels: 3, background: skin } } as const
    const portrait = sharp({ create: { width: 256, height: 256, channels: 3, background: behind } })
    const jpeg = await portrait
      .composite([{ input: await sharp(face).png().toBuffer() }])
      .jpeg()
      .toBuffer()
    const { warmth, tint } = settingsFor(makersStyles[0]!.model, await lightOf(jpeg))
    expect(Math.max(Math.abs(warmth), Math.abs(tint))).toBeLessThan(20)
  }
})

test('every style keeps white white, black dark and faces natural', () => {
  for (const { style, model } of makersStyles) {
    const dim = settingsFor(model, { brightness: 2, contrast: 0, warmth: 30, tint: 0, cast: 30 })
    const develop = colourDeveloper(dim)
    const [white, black, skin] = [
      [1, 1, 1],
      [0, 0, 0],
      [0.6, 0.34, 0.24],
    ].map(colour => develop(colour as Colour))
    expect(Math.min(...white!), style.name).toBeGreaterThan(0.93)
    expect(Math.max(...black!), style.name).toBeLessThan(0.01)
    const [red, green, blue] = skin!
    if (style.preset_type === 'bw') expect(red).toBeCloseTo(blue!)
    else expect(red! > green! && green! > blue!, style.name).toBe(true)
  }
})

test.each([
  ['a curve of one colour', { ToneCurvePV2012Blue: [0, 40, 255, 215] }],
  [
    'colour grading',
    {
      SplitToningShadowHue: 240,
      SplitToningShadowSaturation: 30,
      SplitToningHighlightHue: 50,
      SplitToningHighlightSaturation: 30,
    },
  ],
])('%s makes shadows blue and bright parts yellow, also in black and white', (_, further) => {
  for (const greyMix of [undefined, {}]) {
    const develop = colourDeveloper({
      ...settingsFor(makersStyles[0]!.model, { brightness: 0, contrast: 0, warmth: 0, tint: 0 }),
      greyMix,
      further,
    })
    const blueness = [0.02, 0.7]
      .map(light => develop([light, light, light]))
      .map(([red, , blue]) => Math.log2(blue / red))
    expect(blueness[0]).toBeGreaterThan(0.1)
    expect(blueness[1]).toBeLessThan(-0.1)
  }
})
