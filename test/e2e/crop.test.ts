import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { startApp } from './app.ts'

function crops() {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  return store
    .getState()
    .images.images.buckets.flat()
    .map(({ crop }) => crop ?? null)
}

test('a crop is drawn by hand, given to the whole shoot, and taken back in one step', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12 }) })
  const { page } = app
  const cropped = async () => (await page.evaluate(crops)).filter(Boolean).length
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('c')
  const corner = (await page.getByTestId('crop-handle-11').boundingBox())!
  await page.mouse.move(corner.x + 16, corner.y + 16)
  await page.mouse.down()
  await page.mouse.move(corner.x - 100, corner.y - 60, { steps: 5 })
  await page.mouse.up()
  await page.getByRole('button', { name: 'Batch Apply…' }).click()
  await expect.poll(cropped).toBe(1)

  await page.getByRole('button', { name: 'Photo selection' }).click()
  await page.getByRole('menuitemradio', { name: 'All photos' }).click()
  await page.getByRole('button', { name: 'Apply To 12 Photos' }).click()
  await expect.poll(cropped).toBe(12)
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByTestId('crop-mode').count()).toBe(0)
  await page.keyboard.press('Control+z')
  await expect.poll(cropped).toBe(1)
})
