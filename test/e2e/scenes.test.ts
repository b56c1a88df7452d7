/*
 * Drives the app through a shoot whose reading is slowed down on purpose, and checks that scenes
 * can be walked while the work goes on and that its end does not change the photograph on the
 * screen. The test steers the engine through a test route and reads progress from the store inside
 * the page. The order matters: the slowness is raised before the folder is opened, and set to 0
 * only once the last photograph's name is noted.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { jpegFile } from '../camera.ts'
import { makeShoot } from '../shoot.ts'
import { launch, startApp } from './app.ts'

test('while a shoot is read, its scenes can be looked through one by one, and the photograph on the screen stays', async () => {
  const folder = await makeShoot({ count: 30, size: 800 }, await mkdtemp(join(tmpdir(), 'tessary-scenes-')))
  const shot = { capturedAt: Date.UTC(2026, 4, 16, 13, 0, 40), orientation: 1, camera: '', serial: '', lens: '' }
  // These four bytes are the start and end markers of a JPEG with nothing between them, so this
  // file never gets a result. That is why the count further down settles at 1 and not at 0.
  await writeFile(join(folder, 'no picture, after scene 1.JPG'), jpegFile(Buffer.from([0xff, 0xd8, 0xff, 0xd9]), shot))
  await using app = await startApp({ env: { QUORRIN_TEST_SWITCHES: 'true', QUORRIN_THREADS: '1' } })
  const { page } = app
  const slowDown = (slowness: number) =>
    fetch(`${app.engine}/_test`, { method: 'POST', body: JSON.stringify({ slowness }) })
  const name = () => page.getByTestId('active-image-name').textContent()
  const scene = (number: number) => page.getByRole('option', { name: `Scene ${number}, ` })
  const unranked = () => page.evaluate(countUnranked)

  await slowDown(2000)
  await launch(app.data, { folder })
  await page.getByRole('button', { name: 'Scenes view' }).click()
  const first = await name()
  await scene(1).waitFor()
  // More than 15 photographs still lack a result, which proves that the scene appeared during the
  // reading and not after it.
  expect(await unranked()).toBeGreaterThan(15)
  expect(await name()).toBe(first)

  await expect.poll(() => page.evaluate(countScenes)).toBeGreaterThan(1)
  const toNextScene = async () => {
    await page.keyboard.press('ArrowRight') // repeated, because the last scene may be ready before the second one
    return await name()
  }
  await expect.poll(toNextScene).not.toBe(first)
  await page.keyboard.press('End')
  await page.keyboard.press('ArrowRight') // more scenes will follow, so this is not the end of the shoot
  await page.getByText('Check back soon').waitFor()
  const last = await name()
  await slowDown(0)
  await expect.poll(unranked, { timeout: 60_000 }).toBe(1)
  expect(await name()).toBe(last)

  await page.keyboard.press('e')
  await page.keyboard.press('Home')
  await page.keyboard.press('ArrowDown') // the first arrow key above has decided which arrows lead to scenes
  await expect.poll(name).toBe('A_0003.JPG')
  await rm(folder, { recursive: true })
})

/**
 * The two functions below are sent to the page as text, so they can use this global but no
 * variable of the test.
 */
declare const dt: { store: AppStore }
function countUnranked(): number {
  return dt.store
    .getState()
    .images.images.buckets.flat()
    .filter(image => !image.firstPassPlusResult).length
}
/**
 * Photographs without a scene add nothing, and the Set counts each id once: the ids 7, 7, none and
 * 9 give 2.
 */
function countScenes(): number {
  return new Set(
    dt.store
      .getState()
      .images.images.buckets.flat()
      .flatMap(({ sceneId }) => sceneId ?? []),
  ).size
}
