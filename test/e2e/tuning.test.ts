/*
 * Starts the internal build, waits until near-duplicates are stacked, and then raises the
 * similarity limit until no stack is left. Afterwards it steps through the dialogs with a helper
 * that the page offers on its global `dt`. Uncaught page errors are gathered from early on and
 * judged at the end.
 */
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import type { ModalType } from '../../src/ui/modal/requests.ts'
import { makeShoot } from '../shoot.ts'
import { startApp } from './app.ts'

interface Tools {
  store: AppStore
  /**
   * Optional because it may be missing at first; the test polls for it before calling it.
   */
  showNextModal?(): void
  showModal(type: ModalType): void
}
/**
 * This only informs the type checker. The name exists in the page, so it may be used inside
 * `evaluate` callbacks but not in the test's own process.
 */
declare const dt: Tools

test('those who tune the models see why frames are stacked, and change it; every dialog opens', async () => {
  await using app = await startApp({
    folder: await makeShoot({ count: 12 }),
    env: { TESSARY_BUILD_TYPE: 'internal' },
  })
  const { page } = app
  const failures: string[] = []
  page.on('pageerror', error => failures.push(error.message))
  const stacked = () =>
    page.evaluate(
      () =>
        dt.store
          .getState()
          .images.images.buckets.flat()
          .filter(image => image.duplicateGroupId).length,
    )
  await expect.poll(stacked, { timeout: 180_000 }).toBeGreaterThan(1)

  await page.keyboard.press('Alt+d')
  await page.getByRole('button', { name: 'Image information' }).waitFor()
  await page.keyboard.press('Alt+s')
  await expect.poll(() => page.getByText('Duplicate Diagnostics').isVisible()).toBe(true)
  await page.getByRole('button', { name: 'Duplicate detection' }).click()
  // The test expects that no two frames reach a similarity of 2, so the rescan has to dissolve the
  // stacks.
  await page.getByLabel('msmsSimilarityMin').fill('2')
  await page.getByRole('button', { name: 'Apply' }).click()
  await expect.poll(() => page.getByLabel('msmsSimilarityMin').getAttribute('class')).not.toContain('red')
  await page.getByRole('button', { name: 'Rescan' }).click()
  await expect.poll(stacked, { timeout: 60_000 }).toBe(0)

  await expect.poll(() => page.evaluate(() => !!dt.showNextModal), { timeout: 60_000 }).toBe(true)
  const opened = new Set<string>()
  // The helper is expected to go round in a circle. With dialogs a, b, c, a, the loop ends at the
  // second a, after three were checked.
  for (;;) {
    const type = await page.evaluate(() => {
      dt.showNextModal!()
      return dt.store.getState().modals.activeModal!.type
    })
    if (opened.has(type)) break
    opened.add(type)
    await expect.poll(() => page.getByRole('dialog').count(), { message: type }).toBeGreaterThan(0)
  }
  expect(failures).toEqual([])
})
