/*
 * Follows a crop from the first drag to the reopened shoot, in one long test whose steps build on
 * each other. The number of photographs with a crop, read from the store in the page, is the main
 * measure: it goes from 0 to 1, to 12 after the batch, back to 1 by a single undo, and ends at 2.
 * Keys are sometimes sent without a pause between them, since the order in which the app finishes
 * its work is part of what is checked.
 */
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { startApp, tap } from './app.ts'

/**
 * Runs inside the page and so relies on its globals alone. A photograph without a crop gives null,
 * which the callers filter out.
 */
function crops() {
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  return store
    .getState()
    .images.images.buckets.flat()
    .map(({ crop }) => crop ?? null)
}

test('a crop is drawn by hand, given to the whole shoot, taken back in one step, and kept when the shoot is closed at once', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12 }) })
  const { page } = app
  const cropped = async () => (await page.evaluate(crops)).filter(Boolean).length
  const draw = async () => {
    const corner = (await page.getByTestId('crop-handle-11').boundingBox())!
    await page.mouse.move(corner.x + 16, corner.y + 16)
    await page.mouse.down()
    await page.mouse.move(corner.x - 100, corner.y - 60, { steps: 5 })
    await page.mouse.up()
  }
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('c')
  const frame = (await page.getByTestId('crop-frame').boundingBox())!
  await page.mouse.move(frame.x + frame.width + 22, frame.y + frame.height / 2)
  await page.mouse.down()
  // Moving by a single pixel while the button is down must still count as a click and not as a
  // turn of the picture.
  await page.mouse.move(frame.x + frame.width + 22, frame.y + frame.height / 2 + 1)
  await page.mouse.up()
  expect(await cropped()).toBe(0) // a click beside the frame levels nothing
  const aspect = page.getByRole('button', { name: 'Aspect:' })
  await aspect.click()
  await page.getByRole('menuitemradio', { name: '16 x 9' }).click()
  await expect.poll(cropped).toBe(1)
  await aspect.click()
  for (const _ of ['pressed', 'held']) await page.keyboard.down('Escape') // closes only the menu
  await page.keyboard.up('Escape')
  await aspect.click()
  await page.getByRole('menuitemradio', { name: 'Square' }).click()
  const left = async () => (await page.evaluate(crops)).find(Boolean)?.left
  // A square in a 3:2 photograph takes 2/3 of its width. The remaining 1/3 is shared by both
  // sides, so the left edge lies at 1/6.
  await expect.poll(left).toBeCloseTo(1 / 6, 5) // the photographs are 3:2
  // Two steps back, one for the square and one for 16 x 9, lead to the original aspect.
  for (let step = 0; step < 2; step++) await page.keyboard.press('Control+z')
  await expect.poll(() => aspect.textContent()).toContain('Original')
  await draw()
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

  for (const key of ['z', 'ArrowDown']) {
    await page.getByTestId('crop-frame').waitFor() // undo has opened the crop panel again
    // Both taps are sent without waiting for the first to take effect, so Escape arrives while the
    // crop may still be closing.
    await Promise.all([tap(page, key), tap(page, 'Escape')])
    await expect.poll(() => page.getByTestId('crop-mode').count()).toBe(0)
    expect(await cropped(), `${key} has ended the crop before Escape could remove it`).toBe(1)
    await page.keyboard.press('c')
  }
  await page.getByRole('textbox', { name: 'Level' }).fill('5')
  await draw()
  // The shoot is closed right after the drag, with no wait for saving. Two crops after reopening
  // are the one kept from before and the one just drawn on the next photograph.
  await page.keyboard.press('Control+w')
  await page.locator('[data-project]').first().dblclick()
  await expect.poll(cropped).toBe(2)
  // Missing and zero angles become empty lists and vanish, so one value is left. The typed 5 is
  // stored as -5.
  const angles = (await page.evaluate(crops)).flatMap(crop => crop?.angle || [])
  expect(angles, 'a typed level is kept, though a drag followed').toEqual([expect.closeTo(-5)])
})
