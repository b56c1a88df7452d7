import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { startApp } from './app.ts'

function firstCaptureTime(): number | undefined {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  return store.getState().images.images.buckets[0]?.[0]?.captureTimestamp
}

test('photographs go with their files, get names by a formula, and the time of the right clock', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-files-'))
  const folder = join(home, 'shoot')
  await makeShoot({ count: 8, size: 800 }, folder)
  try {
    await using app = await startApp({ folder })
    const { page } = app
    const names = async () => (await readdir(folder)).sort()
    const shown = (count: number) =>
      expect.poll(() => page.getByTestId('active-image-position').textContent()).toContain(`of ${count}`)
    const choose = async (name: string) => {
      await page.getByRole('button', { name: 'Menu', exact: true }).click()
      for (const item of ['Photo', name]) await page.getByRole('menuitem', { name: item }).click()
    }
    await shown(8)
    const before = await names()
    await page.keyboard.press('Delete')
    await page.getByRole('button', { name: 'Delete', exact: true }).click()
    await shown(7)
    await expect.poll(async () => (await names()).length).toBeLessThan(before.length)

    await expect.poll(() => page.evaluate(firstCaptureTime)).toBeTypeOf('number')
    await choose('Rename Files')
    await page.getByRole('button', { name: 'images to be renamed' }).click()
    await page.getByRole('menuitemradio', { name: 'All images (7)' }).click()
    await page.getByRole('button', { name: 'Rename 7 Images' }).click()
    await expect
      .poll(names)
      .toEqual(expect.arrayContaining([expect.stringMatching(/_0001\./), expect.stringMatching(/_0007\./)]))

    const taken = await page.evaluate(firstCaptureTime)
    await choose('Change Capture Time')
    await page.getByTestId('offset-hour').fill('1')
    await page.getByRole('button', { name: 'Change times for 7 images' }).click()
    await expect.poll(() => page.evaluate(firstCaptureTime)).toBe(taken! + 3_600_000)
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})
