/*
 * Compares the colours the page gets from the engine with colours reckoned here by the same
 * developing functions. A raw file made of 64 known patches is read back patch by patch for the
 * makers' presets, and two files marked as Adobe RGB are read without a preset. After that the
 * large picture is watched while a black-and-white preset is applied and deleted again. The code
 * inside `evaluate` runs in the page, so the engine's address and the style ids are handed over as
 * arguments.
 */
import { mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { type Colour, colourDeveloper } from '../../platform/engine/develop/colour.ts'
import { makersStyles } from '../../platform/engine/develop/makers.ts'
import { settingsFor } from '../../platform/engine/develop/style.ts'
import { decodeSrgb, encodeSrgb, lightOf } from '../../platform/engine/pictures/find/lightSeen.ts'
import { exiftool } from '../../platform/engine/pictures/read/exiftool.ts'
import type { AppStore } from '../../src/core/store.ts'
import { jpegFile, rawFile } from '../camera.ts'
import { startApp, until } from './app.ts'

const SIDE = 128
const SIZE = 8 * SIDE

/** Returns a picture of coloured patches. They are so large that JPEG artefacts don't reach their middles. */
async function patches(): Promise<{ jpeg: Buffer; colours: Colour[] }> {
  const levels = [0, 70, 128, 200, 255]
  const all = levels.flatMap(r => levels.flatMap(g => levels.map(b => [r, g, b] as Colour)))
  // Five levels in three channels make 125 colours. Every second one is taken, and the last index
  // wraps: 63 * 2 = 126 becomes 1, which is [0, 0, 70], so no colour occurs twice.
  const colours = Array.from({ length: 64 }, (_, at) => all[(at * 2) % all.length]!)
  const tiles = colours.map(([r, g, b], at) => ({
    input: { create: { width: SIDE, height: SIDE, channels: 3 as const, background: { r, g, b } } },
    left: (at % 8) * SIDE,
    top: Math.floor(at / 8) * SIDE,
  }))
  const ground = { create: { width: SIZE, height: SIZE, channels: 3 as const, background: 'grey' } }
  return {
    jpeg: await sharp(ground).composite(tiles).jpeg({ quality: 98, chromaSubsampling: '4:4:4' }).toBuffer(),
    colours,
  }
}

test('the page shows photographs in the colours of their preset, as the engine has reckoned them, or in their own', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'patches-'))
  const { jpeg, colours } = await patches()
  // The other two files are dated a second later, and the page code below takes `ids[0]` for the
  // patches.
  const shot = { capturedAt: Date.UTC(2026, 5, 1), orientation: 1, camera: 'X 1', serial: '1', lens: 'L' }
  await writeFile(join(folder, 'A.NEF'), rawFile(jpeg, shot))
  const [later, inAdobeRgb] = [
    { ...shot, capturedAt: shot.capturedAt + 1000 },
    [join(folder, 'B.JPG'), join(folder, 'C.NEF')],
  ]
  const red = { create: { width: 2400, height: 1600, channels: 3 as const, background: 'rgb(200, 60, 60)' } }
  // `jpegFile` writes B.JPG and `rawFile` writes C.NEF, both around the same plain red.
  for (const [at, make] of [jpegFile, rawFile].entries())
    await writeFile(inAdobeRgb[at]!, make(await sharp(red).jpeg({ quality: 100 }).toBuffer(), later))
  // An uncalibrated colour space together with interoperability index R03 is how camera files
  // declare Adobe RGB.
  await exiftool(['-overwrite_original', '-ColorSpace#=65535', '-InteropIndex=R03', ...inAdobeRgb])
  await using app = await startApp({ folder })
  await app.page.getByTestId('active-image-name').waitFor()
  const shown = await app.page.evaluate(
    async ({ engine, styles }) => {
      const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
      const { projectId, images } = store.getState().images
      const addressOf = (id: string) => `${engine}/projects/${projectId}/assets/${id}`
      const address = addressOf(images.ids[0]!)
      const read = async (path: string, of = address) => {
        const response = await fetch(of + path)
        const bitmap = await createImageBitmap(await response.blob())
        const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
        context.drawImage(bitmap, 0, 0)
        // Positions follow the width of the picture received, so a preview of another size works
        // too. At a width of 1024, patch 9 is read at 192, 192, the middle of its square.
        const scale = bitmap.width / 8
        return Array.from({ length: 64 }, (_, at) => [
          ...context
            .getImageData(Math.round(((at % 8) + 0.5) * scale), Math.round((Math.floor(at / 8) + 0.5) * scale), 1, 1)
            .data.slice(0, 3),
        ])
      }
      const { status } = await fetch(`${address}/preview?style_id=gone`)
      // Two photographs, each as preview and in full, give the four equal colours expected below.
      // Their first sample is enough, because they have one colour throughout.
      const others = images.ids.slice(1).flatMap(id => [read('/preview', addressOf(id)), read('/full', addressOf(id))])
      const colours = await Promise.all(styles.map(id => read(`/preview?style_id=${id}`)))
      return { status, colours, inAdobeRgb: (await Promise.all(others)).map(([first]) => first) }
    },
    { engine: app.engine, styles: makersStyles.map(({ style }) => style.id) },
  )
  expect(shown.status, 'the page then asks for the plain one').toBe(422)
  expect(shown.inAdobeRgb, 'as 200, 60, 60 looks in Adobe RGB').toEqual(Array(4).fill([231, 57, 56]))
  const light = await lightOf(jpeg)
  for (const [at, { style, model }] of makersStyles.entries()) {
    const develop = colourDeveloper(settingsFor(model, light))
    // The developer works on decoded values between 0 and 1, so the sRGB curve is undone before it
    // and applied again afterwards.
    const expected = colours.map(colour =>
      develop(colour.map(value => decodeSrgb(value / 255)) as Colour).map(value => encodeSrgb(value) * 255),
    )
    // A patch counts with its worst channel: deviations of 1, 0 and 3 make 3. The mean over the 64
    // patches has to stay below 2 of 255.
    const errors = shown.colours[at]!.map((colour, patch) =>
      Math.max(...colour.map((value, channel) => Math.abs(value - expected[patch]![channel]!))),
    )
    expect(errors.reduce((sum, error) => sum + error) / errors.length, style.name).toBeLessThan(2)
  }

  // The large picture shows the chosen preset. Without a preset, it looks as it was taken.
  const isGrey = () =>
    app.page.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')!
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
      let strongest = 0
      // Four bytes make a pixel, so this looks at one pixel in 997. Neighbouring channels are
      // compared: 200, 60, 60 gives 140, far from grey.
      for (let at = 0; at < data.length; at += 4 * 997)
        strongest = Math.max(strongest, Math.abs(data[at]! - data[at + 1]!), Math.abs(data[at + 1]! - data[at + 2]!))
      return strongest < 12
    })
  const dispatch = (type: string, payload: unknown) =>
    app.page.evaluate(action => void (globalThis as unknown as { dt: { store: AppStore } }).dt.store.dispatch(action), {
      type,
      payload,
    })
  // The steps below need the last of the makers' styles to be a black-and-white one.
  const noir = makersStyles.at(-1)!.style.id
  const projectId = await app.page.evaluate(
    () => (globalThis as unknown as { dt: { store: AppStore } }).dt.store.getState().images.projectId,
  )
  // A canvas that has not been drawn on is blank and counts as grey, so this also waits for the
  // picture itself.
  await until(async () => !(await isGrey()))
  await dispatch('preEdit/applyPresetToAll', { projectId, styleId: noir, imageIds: [] })
  await until(isGrey)
  await dispatch('preEdit/stylesDeleted', [noir])
  await until(async () => !(await isGrey()))
})
