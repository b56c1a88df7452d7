import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { launch, startApp } from './app.ts'

test('while a shoot is read, its scenes can be looked through one by one, and the photograph on the screen stays', async () => {
  await using app = await startApp({ env: { QUORRIN_TEST_SWITCHES: 'true', QUORRIN_THREADS: '1' } })
  const { page } = app
  const slowDown = (slowness: number) =>
    fetch(`${app.engine}/_test`, { method: 'POST', body: JSON.stringify({ slowness }) })
  const name = () => page.getByTestId('active-image-name').textContent()
  const scene = (number: number) => page.getByRole('option', { name: `Scene ${number}, ` })

  await slowDown(2000)
  await launch(app.data, { folder: await makeShoot({ count: 30, size: 800 }) })
  await page.getByRole('button', { name: 'Scenes view' }).click()
  const first = await name()
  await scene(1).waitFor()
  expect(await page.evaluate(unranked)).toBeGreaterThan(15)
  expect(await name()).toBe(first)

  await scene(2).waitFor()
  await page.keyboard.press('ArrowRight')
  await expect.poll(() => scene(2).getAttribute('aria-current')).toBe('true')
  await page.keyboard.press('End')
  await page.keyboard.press('ArrowRight') // others are still to come: this is not the end of the shoot
  await page.getByText('Check back soon').waitFor()
  const last = await name()
  await slowDown(0)
  await expect.poll(() => page.evaluate(unranked), { timeout: 60_000 }).toBe(0)
  expect(await name()).toBe(last)
})

function unranked(): number {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  return store
    .getState()
    .images.images.buckets.flat()
    .filter(image => !image.firstPassPlusResult).length
}
