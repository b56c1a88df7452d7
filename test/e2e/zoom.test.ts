import { copyFile, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, expect, test } from 'vitest'
import type { Switches } from '../../platform/engine/server/switches.ts'
import { routes } from '../../src/core/routes.ts'
import type { RootState } from '../../src/core/store.ts'
import { sensorFile } from '../camera.ts'
import { type App, launch, routeOf, startApp, tap } from './app.ts'

const read = <Value>(app: App, select: (state: RootState) => Value): Promise<Value> =>
  app.page.evaluate(
    `(${select})(dt.store.getState())`, // as text, because the page does not know the test's names
  ) as Promise<Value>

const folders: string[] = []
async function newFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'tessary-zoom-'))
  folders.push(folder)
  return folder
}
afterAll(() => Promise.all(folders.map(folder => rm(folder, { recursive: true }))))

test('eyes are looked at from one photograph to the next, and rated on the full screen', async () => {
  const folder = await newFolder()
  for (const name of ['people-1.jpg', 'people-3.jpg', 'people-6.jpg'])
    await copyFile(join(import.meta.dirname, '../photographs', name), join(folder, name))
  await using app = await startApp({ folder })
  const { page } = app
  const press = (key: string) => page.keyboard.press(key)
  const viewport = page.getByTestId('main-panel-zoomed-viewport')
  const name = () => page.getByTestId('active-image-name').textContent()

  const faces = page.getByTestId('face-frame')
  await faces.first().waitFor({ state: 'attached' }) // the engine has to analyse the photograph first
  const first = await name()

  await faces.first().click()
  await viewport.waitFor()
  const faceId = await read(app, ({ zoom }) => zoom.zoomState.type === 'face' && zoom.zoomState.faceId)
  await press('ArrowRight')
  await press('ArrowLeft')
  await expect.poll(() => read(app, ({ zoom }) => zoom.zoomState)).toEqual({ type: 'face', faceId }) // after painting
  await press('ArrowDown')
  await expect.poll(name).not.toBe(first)
  expect(await viewport.count()).toBe(1)
  await expect.poll(() => read(app, ({ zoom }) => zoom.zoomState)).not.toEqual({ type: 'face', faceId })
  await press('ArrowUp')
  await press(' ')
  await viewport.waitFor({ state: 'detached' })

  await press('f')
  await page.getByTestId('zen-mode').waitFor()
  await tap(page, ' ')
  await viewport.waitFor()
  await press('4')
  await press('Escape')
  await page.getByTestId('zen-mode').waitFor({ state: 'detached' })
  expect(await name()).toBe(first)
  expect(await page.getByTestId('active-image-rating').getByRole('img').getAttribute('aria-label')).toBe(
    '4 out of 5 stars',
  )
  expect(await read(app, ({ zoom }) => zoom.zoomActive)).toBe(false)
})

test('a click leads to what was clicked on, however the camera was held, and all is as sharp as the screen', async () => {
  const folder = await newFolder()
  const [width, height] = [1500, 1000]
  const field = (background: string, left: number, top: number) => ({
    input: { create: { width, height, channels: 3 as const, background } },
    left,
    top,
  })
  await sharp({ create: { width: 2 * width, height: 2 * height, channels: 3, background: 'red' } })
    .composite([field('lime', width, 0), field('blue', 0, height), field('white', width, height)])
    .withMetadata({ orientation: 6 })
    .jpeg()
    .toFile(join(folder, 'fields.jpg'))
  await using app = await startApp({ folder })
  const { page } = app
  const overlay = page.getByTestId('main-image-overlay')
  for (const across of [0.25, 0.75]) {
    const { x, y, width, height } = (await overlay.boundingBox())!
    const position = { x: across * width, y: 0.25 * height }
    const clicked = await colourAt(app, x + position.x, y + position.y)
    await overlay.click({ position })
    await expect.poll(() => read(app, ({ draw }) => draw.loadedAsset?.type)).toBe('full')
    expect(await colourAt(app)).toBe(clicked)
    await page.keyboard.press('Escape')
    await overlay.waitFor()
  }

  // A touch that the system breaks off lets the photograph go, and does not count as a click.
  const screen = await page.context().newCDPSession(page)
  await overlay.click()
  const zoomed = page.getByTestId('zoomed-image')
  const touchPoints = [{ x: 900, y: 500 }]
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  const cursor = () => zoomed.evaluate(element => getComputedStyle(element).cursor)
  await expect.poll(cursor).toBe('grabbing')
  await screen.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] })
  await expect.poll(cursor).toBe('grab')
  await page.keyboard.press('Escape')
  await overlay.waitFor()

  // On a finer screen, a preview has too few pixels, even without zooming.
  const shown = () => read(app, ({ draw }) => draw.loadedAsset?.type)
  await expect.poll(shown).toBe('preview')
  const finer = { deviceScaleFactor: 4, width: 0, height: 0, mobile: false }
  await screen.send('Emulation.setDeviceMetricsOverride', finer)
  await expect.poll(shown).toBe('full')
})

/** Returns the colour at a point of the large picture, or in its middle. */
function colourAt({ page }: App, x?: number, y?: number): Promise<string> {
  return page.getByTestId('main-panel-image').evaluate(
    (element, [x, y]) => {
      const canvas = element as HTMLCanvasElement
      const box = canvas.getBoundingClientRect()
      const at = [x === undefined ? canvas.width / 2 : x - box.x, y === undefined ? canvas.height / 2 : y - box.y]
      const { data } = canvas.getContext('2d')!.getImageData(at[0]!, at[1]!, 1, 1)
      return Array.from(data, channel => (channel > 127 ? 1 : 0)).join('')
    },
    [x, y],
  )
}

declare const goOn: () => Promise<void>
test('a RAW photograph with a small picture gets sharp while it is looked at, without a flash or a move', async () => {
  const folder = await newFolder()
  const size = { width: 2400, height: 1600 }
  const tooFineForTheSmallOne = '<svg width="10" height="10"><rect width="5" height="10" opacity="0.6"/></svg>'
  const pixels = await sharp(join(import.meta.dirname, '../photographs/people-3.jpg'))
    .resize(size)
    .composite([{ input: Buffer.from(tooFineForTheSmallOne), tile: true }])
    .removeAlpha()
    .raw()
    .toBuffer()
  const small = await sharp(pixels, { raw: { ...size, channels: 3 } })
    .resize(480)
    .jpeg()
    .toBuffer()
  await writeFile(join(folder, 'A.DNG'), sensorFile(pixels, size, small))
  await using app = await startApp({ env: { QUORRIN_TEST_SWITCHES: 'true' } })
  const { page } = app
  const setSwitches = (switches: Switches) =>
    fetch(`${app.engine}/_test`, { method: 'POST', body: JSON.stringify(switches) })
  // It gets a sharper preview after the whole shoot has been read, and its own pixels once somebody looks closely.
  await setSwitches({ slowness: Number.MAX_SAFE_INTEGER, operation: 'full', answer: { status: 503 } })
  await launch(app.data, { folder })
  await expect.poll(() => routeOf(page)).toBe(routes.projectOpenLoupeView) // until then, no key counts
  await page.getByTestId('active-image-name').waitFor()
  await tap(page, 'z')
  await page.getByTestId('main-panel-zoomed-viewport').waitFor()
  await expect.poll(() => read(app, ({ draw }) => draw.loadedAsset?.type)).toBe('preview')

  const steps: Switches[] = [{ slowness: 0 }, { operation: 'full', answer: null }]
  await page.exposeFunction('goOn', () => setSwitches(steps.shift()!).then(() => {}))
  const getSharper = async () => {
    const look = (width: number) => {
      const canvas = document.querySelector<HTMLCanvasElement>('[data-testid=main-panel-image]')!
      const context = new OffscreenCanvas(width, width / 2).getContext('2d')!
      context.imageSmoothingQuality = 'high'
      context.drawImage(canvas, 0, 0, width, width / 2)
      return context.getImageData(0, 0, width, width / 2).data.filter((_, at) => at % 4 === 1)
    }
    const mean = (values: Uint8ClampedArray, other: (at: number) => number) =>
      values.reduce((sum, value, at) => sum + Math.abs(value - other(at)), 0) / values.length
    const detailNow = () => {
      const pixels = look(1024)
      return mean(pixels, at => pixels[at + 1] ?? 0)
    }
    const [fromAfar, detail] = [look(16), detailNow()]
    await goOn()
    let change = 0
    for (const end = performance.now() + 120_000; performance.now() < end && detailNow() < detail * 1.15; ) {
      await new Promise(requestAnimationFrame)
      change = Math.max(
        change,
        mean(look(16), at => fromAfar[at]!),
      )
    }
    return { detail: detailNow() / detail, change }
  }
  while (steps.length) {
    const { detail, change } = await page.evaluate(getSharper)
    expect(detail).toBeGreaterThan(1.15)
    expect(change).toBeLessThan(8)
  }
})
