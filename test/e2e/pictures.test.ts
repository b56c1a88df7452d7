/*
 * Starts the program for each test and judges what reaches the screen by its pixels, read from the
 * main canvas or from recorded screencast frames. Photographs with a red, a green and a blue part
 * reveal how a picture is turned and cropped; photographs of a single hue reveal which one is
 * visible. The first three tests share a folder made once before them, while the last two make
 * their own and delete it. Functions given to evaluate run inside the page, so they cannot see
 * variables of the test and receive outer values as arguments.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ProjectStatus } from '../../platform/engine/contract.ts'
import type { AppStore } from '../../src/core/store.ts'
import { jpegFile, storePixels } from '../camera.ts'
import { launch, routeOf, startApp, tap, until } from './app.ts'

declare const dt: { store: AppStore; seen(): string }

let folder = ''
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'tessary-pictures-'))
  // The capture day and the file name come from the same number, so ArrowDown walks from 1.jpg
  // through the orientations in order. The black 9.jpg has to be last, because the second test
  // reaches it with End.
  for (let orientation = 1; orientation <= 8; orientation++) {
    const file = join(folder, `${orientation}.jpg`)
    await writeFile(file, await photograph(orientation))
  }
  await sharp({ create: { width: 600, height: 400, channels: 3, background: '#000' } })
    .jpeg()
    .toFile(join(folder, '9.jpg'))
})
afterAll(() => rm(folder, { recursive: true }))

/** Returns a photograph that, upright, is red at the top left, green at the top right and blue below. */
async function photograph(orientation: number): Promise<Buffer> {
  const size = { width: 600, height: 400 }
  const part = (background: string, width: number) =>
    ({ create: { width, height: 200, channels: 3, background } }) as const
  // Blue fills 600 by 200 pixels, 200 rows are added above it, and the red and green halves cover
  // those rows. The size given to storePixels names no channels, so alpha is removed to leave
  // three bytes a pixel, 720,000 in total.
  const pixels = await sharp(part('#00f', 600))
    .extend({ top: 200 })
    .composite([
      { input: part('#f00', 300), left: 0, top: 0 },
      { input: part('#0f0', 300), left: 300, top: 0 },
    ])
    .removeAlpha()
    .raw()
    .toBuffer()
  const jpeg = await (await storePixels(pixels, size, orientation)).jpeg().toBuffer()
  const shot = { camera: 'Camera', serial: '1', lens: '35mm', orientation, capturedAt: Date.UTC(2026, 4, orientation) }
  return jpegFile(jpeg, shot)
}

/** Returns the colours of the shown picture at the top left, the top right and below. */
function readPicture(): string {
  const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')!
  const colourAt = (x: number, y: number) => {
    const { data } = canvas.getContext('2d')!.getImageData(canvas.width * x, canvas.height * y, 1, 1)
    // A channel counts as lit above 200, which leaves room for the losses of JPEG: 254, 0, 0 gives
    // red, and black gives none.
    return ['red', 'green', 'blue'].filter((_, channel) => data[channel]! > 200).join('+') || 'none'
  }
  // The points keep away from the borders at half width and half height, so edges that are blurred
  // by scaling do not change the answer.
  return [colourAt(0.4, 0.3), colourAt(0.6, 0.3), colourAt(0.5, 0.7)].join(' ')
}

test('photographs stand upright, however the camera was held, and use each pixel of the screen', async () => {
  await using app = await startApp({ folder })
  const name = app.page.getByTestId('active-image-name')
  await name.waitFor()
  for (let orientation = 1; orientation <= 8; orientation++) {
    await expect.poll(() => name.textContent()).toBe(`${orientation}.jpg`)
    await expect.poll(() => app.page.evaluate(readPicture)).toBe('red green blue')
    await app.page.keyboard.press('ArrowDown')
  }
  const screen = await app.page.context().newCDPSession(app.page)
  const finer = { deviceScaleFactor: 2, width: 0, height: 0, mobile: false }
  await screen.send('Emulation.setDeviceMetricsOverride', finer)
  const canvas = app.page.getByTestId('main-panel-image')
  // Canvas pixels for each CSS pixel: at a density of 2, a canvas that is shown 500 wide needs a
  // width of 1000.
  const pixelsEach = () => canvas.evaluate(element => (element as HTMLCanvasElement).width / element.clientWidth)
  await expect.poll(pixelsEach).toBeCloseTo(2)
})

test('what the engine tells of the former photograph does not bring it back', async () => {
  await using app = await startApp({ folder })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('End')
  await expect.poll(() => page.evaluate(readPicture)).toBe('none none none')
  await page.keyboard.press('ArrowUp')
  await expect.poll(() => page.evaluate(readPicture)).toBe('red green blue')
  // The key, the late message and the reading share one evaluate, so no round trip to the test
  // lets the page settle in between. The point at 70 percent of the height is blue in the former
  // photograph: had that come back, the result would be near 0, 0, 255 instead of black.
  const drawn = await page.evaluate(async () => {
    const former = dt.store.getState().viewer.activeImageId!
    dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }))
    const payload = [{ id: former, attributesToUpdate: { previewGeneratedAt: Date.now() } }]
    dt.store.dispatch({ type: 'images/attributesUpdated', payload })
    await new Promise<void>(queueMicrotask) // until the views are updated
    const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')!
    return [...canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height * 0.7, 1, 1).data]
  })
  expect(drawn).toEqual([0, 0, 0, 255])
  // A click right after a key decides which photograph is shown.
  await page.evaluate(async () => {
    dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp' }))
    const thumbnail = document.querySelector('[role=option][aria-label="5.jpg"]')!
    thumbnail.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    // Three frames give a delayed reaction to the key time to show. The name is then read once,
    // since a poll would also accept a 5.jpg that 8.jpg replaces a moment later.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  })
  expect(await page.getByTestId('active-image-name').textContent()).toBe('5.jpg')
})

test('a crop shows the same part of a photograph, however it is turned and levelled', async () => {
  await using app = await startApp({ folder })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await expect.poll(() => page.evaluate(readPicture)).toBe('red green blue')
  // Sets the crop at every try, because the engine is still reading the photograph and may replace it.
  const cropped = async (crop: object, rotation: number) => {
    await page.evaluate(
      attributesToUpdate => {
        const id = dt.store.getState().viewer.activeImageId!
        dt.store.dispatch({ type: 'images/attributesUpdated', payload: [{ id, attributesToUpdate }] })
      },
      { crop, rotation },
    )
    return page.evaluate(readPicture)
  }
  // The crop is given in parts of the unturned photograph. Its right half holds green above blue,
  // so a turn by 180 degrees puts the blue on top and the green below.
  const rightHalf = { left: 0.5, top: 0, right: 1, bottom: 1, angle: 0 }
  await expect.poll(() => cropped(rightHalf, 0)).toBe('green green blue')
  await expect.poll(() => cropped(rightHalf, 180)).toBe('blue blue green')
  // In pixels this is 120 to 210 across and 40 to 160 down, well inside the red part of 300 by
  // 200, so neither levelling by 10 degrees nor a quarter turn may bring in another colour.
  const withinRed = { left: 0.2, top: 0.1, right: 0.35, bottom: 0.4, angle: 10 }
  await expect.poll(() => cropped(withinRed, 90)).toBe('red red red')
})

test('a key that is held down shows every photograph, however late they come, and never an empty moment', async () => {
  const count = 8
  const colours = await colouredShoot(count)
  try {
    // The program starts without a folder, so the delays are in place before the first photograph
    // is asked for.
    await using app = await startApp({ env: { QUORRIN_TEST_SWITCHES: 'true' } })
    const { page } = app
    for (const [operation, delay] of Object.entries({ thumb: 200, preview: 1000 }))
      await fetch(`${app.engine}/_test`, { method: 'POST', body: JSON.stringify({ operation, answer: { delay } }) })
    await launch(app.data, { folder: colours })
    await page.getByTestId('active-image-name').waitFor()
    await page.evaluate(watchColours, count)
    const seen = () => page.evaluate(() => (globalThis as unknown as { seen: unknown[] }).seen)
    await expect.poll(seen).toEqual([0])
    const position = page.getByTestId('active-image-position')
    // Pressing down again without letting go acts like the automatic repeat of a held key.
    while (!(await position.textContent())?.startsWith(String(count))) await page.keyboard.down('ArrowDown')
    await page.keyboard.up('ArrowDown')
    await expect.poll(async () => (await seen()).at(-1)).toBe(count - 1)
    expect(await seen()).toEqual(Array.from({ length: count }, (_, at) => at))
  } finally {
    await rm(colours, { recursive: true })
  }
})

test('no other photograph and no empty moment comes to the screen when the view changes', async () => {
  const colours = await colouredShoot(8)
  try {
    await using app = await startApp({ folder: colours })
    const { page } = app
    const name = page.getByTestId('active-image-name')
    await name.waitFor()
    const areScenesFound = (found: number) =>
      Object.values(dt.store.getState().projects.projects).every(({ status }) => status & found)
    await expect.poll(() => page.evaluate(areScenesFound, ProjectStatus.Scenes)).toBe(true)
    await page.keyboard.press('Home')
    await expect.poll(() => name.textContent()).toBe('0.jpg')
    await expect.poll(() => page.evaluate(() => dt.seen())).toBe('preview')
    const tools = await page.context().newCDPSession(page)
    const frames: string[] = []
    tools.on('Page.screencastFrame', ({ data, sessionId }) => {
      frames.push(data)
      // The browser holds back further frames until earlier ones are acknowledged, so without this
      // the recording would stall.
      tools.send('Page.screencastFrameAck', { sessionId }).catch(() => {}) // the window may already be closing
    })
    await tools.send('Page.startScreencast', { format: 'jpeg', maxWidth: 400 })
    await until(() => frames.length, 'The recording does not begin')
    const isFullScreen = () => page.getByTestId('zen-mode').isVisible()
    const isZoomed = () => page.getByTestId('zoomed-image').isVisible()
    // Each round goes one photograph further and changes the view right after, which would expose
    // a view that first draws the former one. Six rounds lead from 0.jpg to 6.jpg; 7.jpg is never
    // chosen and must not appear.
    for (const [at, [key, hasChanged]] of [
      ['f', isFullScreen] as const,
      ['Escape', async () => !(await isFullScreen())] as const,
      ['s', async () => (await routeOf(page)).endsWith('scenes')] as const,
      ['z', isZoomed] as const,
      ['z', async () => !(await isZoomed())] as const,
      ['e', async () => (await routeOf(page)).endsWith('loupe')] as const,
    ].entries()) {
      await page.keyboard.press('ArrowDown')
      await expect.poll(() => name.textContent()).toBe(`${at + 1}.jpg`)
      await tap(page, key)
      await until(hasChanged, `${key} at ${at}`)
    }
    await until(async () => (await colourInTheMiddle(frames.at(-1)!)) === 6, 'The last photograph is not recorded')
    await tools.send('Page.stopScreencast')
    const seen = await Promise.all(frames.map(colourInTheMiddle))
    // Drops repeats, so 0, 0, 1, 1, 2 becomes 0, 1, 2. A flash back such as 0, 1, 0, 1 stays and
    // fails the comparison, as do "none" and 7.
    const changes = seen.filter((colour, at) => colour !== seen[at - 1])
    // A busy screen may be so late that it never shows a photograph that is left at once.
    expect(changes).toEqual([0, 1, 2, 3, 4, 5, 6].filter(colour => seen.includes(colour)))
  } finally {
    await rm(colours, { recursive: true })
  }
})

/** Returns the number of the colour, one of eight, or "none". */
async function colourInTheMiddle(frame: string): Promise<number | 'none'> {
  const { data, info } = await sharp(Buffer.from(frame, 'base64')).raw().toBuffer({ resolveWithObject: true })
  const at = (Math.round(info.height * 0.45) * info.width + Math.round(info.width * 0.55)) * info.channels
  const [red, green, blue] = [data[at]!, data[at + 1]!, data[at + 2]!]
  if (Math.max(red, green, blue) - Math.min(red, green, blue) < 20) return 'none'
  // Angles beyond half a turn come out negative, so a whole turn is added and the remainder taken.
  // A hue of 270 degrees is -0.25, and 0.75 times 8 gives 6. Red that JPEG has shifted to -0.01
  // gives 7.92, which rounds to 8 and folds back to 0.
  const hue = Math.atan2(Math.sqrt(3) * (green - blue), 2 * red - green - blue) / (2 * Math.PI)
  return Math.round((hue + 1) * 8) % 8
}

/** Writes photographs of one colour each, taken on consecutive days. */
async function colouredShoot(count: number): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'tessary-colours-'))
  const shot = { camera: 'Camera', serial: '1', lens: '35mm', orientation: 1 }
  for (let at = 0; at < count; at++) {
    // Eight photographs lie 45 degrees of hue apart, so the number in the file name can be
    // computed back from a pixel, even if it is off by up to 22 degrees.
    const background = `hsl(${(at * 360) / count}, 90%, 50%)`
    const pixels = await sharp({ create: { width: 600, height: 400, channels: 3, background } })
      .jpeg()
      .toBuffer()
    await writeFile(join(folder, `${at}.jpg`), jpegFile(pixels, { ...shot, capturedAt: Date.UTC(2026, 4, at + 1) }))
  }
  return folder
}

/** Records which colours are shown, one after the other. */
function watchColours(count: number): void {
  const seen: (number | 'none')[] = []
  Object.assign(globalThis, { seen })
  const look = () => {
    // The next frame is requested first, so a frame in which the canvas is missing and the reading
    // throws does not end the watch.
    requestAnimationFrame(look)
    const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')!
    const pixel = canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data
    const [red, green, blue] = pixel as unknown as [number, number, number]
    const hue = Math.atan2(Math.sqrt(3) * (green - blue), 2 * red - green - blue) / (2 * Math.PI)
    const isGrey = Math.max(red, green, blue) - Math.min(red, green, blue) < 20
    const colour = isGrey ? 'none' : Math.round((hue + 1) * count) % count
    // Counting from "none" leaves out the empty canvas before the first photograph, while an empty
    // moment later on is recorded.
    if (colour !== (seen.at(-1) ?? 'none')) seen.push(colour)
  }
  look()
}
