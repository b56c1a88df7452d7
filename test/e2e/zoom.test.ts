import { copyFile, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import type { RootState } from '../../src/core/store.ts'
import { type App, startApp } from './app.ts'

const read = <Value>(app: App, select: (state: RootState) => Value): Promise<Value> =>
  app.page.evaluate(
    `(${select})(dt.store.getState())`, // as text: the page knows none of the test's names
  ) as Promise<Value>

const folder = await mkdtemp(join(tmpdir(), 'tessary-people-'))
afterAll(() => rm(folder, { recursive: true }))

test('eyes are looked at from one photograph to the next, and rated on the full screen', async () => {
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
