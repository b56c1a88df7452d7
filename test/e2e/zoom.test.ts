import { copyFile, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, expect, test } from 'vitest'
import type { RootState } from '../../src/core/store.ts'
import { type App, startApp } from './app.ts'

const read = <Value>(app: App, select: (state: RootState) => Value): Promise<Value> =>
  app.page.evaluate(
    `(${select})(dt.store.getState())`, // as text: the page knows none of the test's names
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
  await faces.first().waitFor({ state: 'attached' }) // as soon as the engine has looked at the photograph
  const first = await name()

  await faces.first().click()
  await viewport.waitFor()
  const faceId = await read(app, ({ zoom }) => zoom.zoomState.type === 'face' && zoom.zoomState.faceId)
  await press('ArrowRight')
  await press('ArrowLeft')
  expect(await read(app, ({ zoom }) => zoom.zoomState)).toEqual({ type: 'face', faceId })
  await press('ArrowDown')
  await expect.poll(name).not.toBe(first)
  expect(await viewport.count()).toBe(1)
  expect(await read(app, ({ zoom }) => zoom.zoomState)).not.toEqual({ type: 'face', faceId })
  await press('ArrowUp')
  await press(' ')
  await viewport.waitFor({ state: 'detached' })

  await press('f')
  await page.getByTestId('zen-mode').waitFor()
  await Promise.all([page.keyboard.down(' '), page.keyboard.up(' ')]) // on a slow page, a key held down only peeks
  await viewport.waitFor()
  await press('4')
  await press('Escape')
  await page.getByTestId('zen-mode').waitFor({ state: 'detached' })
  expect(await name()).toBe(first)
  expect(await page.getByTestId('active-image-rating').getByRole('img').getAttribute('aria-label')).toBe('4 / 5')
  expect(await read(app, ({ zoom }) => zoom.zoomActive)).toBe(false)
})

test('a click leads to what was clicked on, however the camera was held', async () => {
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
})

/** Of the large picture; without a point, of its middle. */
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
