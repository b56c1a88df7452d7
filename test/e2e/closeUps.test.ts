/*
 * Drives the views that show faces beside a photograph and several photographs next to each other.
 * Each test starts an app of its own on a fresh copy of the same four pictures, so names, ratings
 * and zoom do not carry over. Keys and clicks go through the page, and the results are read from
 * its elements or, where these do not show enough, from the store. Much of the work finishes some
 * time after the key, so the checks mostly poll or wait for an element to come or go.
 */
import { copyFile, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import type { RootState } from '../../src/core/store.ts'
import { type App, startApp, tap } from './app.ts'

/**
 * The selector is turned into text and run in the page, so it can use its argument but no variable
 * from the test around it. What it returns must survive the trip back, hence the counts, ids and
 * numbers.
 */
const read = <Value>({ page }: App, select: (state: RootState) => Value): Promise<Value> =>
  page.evaluate(`(${select})(dt.store.getState())`) as Promise<Value>

/**
 * Each shoot is noted here as soon as its folder exists, so it is removed at the end even if the
 * copying or the test fails.
 */
const folders: string[] = []
afterAll(() => Promise.all(folders.map(folder => rm(folder, { recursive: true }))))
/** Writes a shoot: first a photograph of people, then two of other people, and at the end one without people. */
async function smallShoot(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'tessary-faces-'))
  folders.push(folder)
  // Files a and b are copies of one picture, so the same people appear in both, and a name given
  // in the first can be expected in the second. File d is the landscape without faces.
  for (const [name, photograph] of Object.entries({ a: 'people-1', b: 'people-1', c: 'people-3', d: 'hills' }))
    await copyFile(join(import.meta.dirname, `../photographs/${photograph}.jpg`), join(folder, `${name}.jpg`))
  return folder
}

test('faces are looked at beside the photograph, and people get their names there', async () => {
  await using app = await startApp({ folder: await smallShoot() })
  const { page } = app
  const faces = page.getByTestId('close-up-face')
  const zoomed = page.getByTestId('zoomed-close-up')
  await page.getByTestId('face-marker').first().waitFor({ state: 'attached' })
  await page.keyboard.press('/')
  await expect.poll(() => faces.count()).toBe(3)
  await expect.poll(() => page.getByTestId('close-up-focus').count()).toBe(3)

  await faces
    .first()
    .getByRole('button')
    .first()
    .click({ position: { x: 60, y: 60 } })
  await zoomed.waitFor()
  // The click inside the close-up has opened the zoomed view, and a zoom of 1 is what the store
  // holds at that moment.
  expect(await read(app, ({ viewer }) => viewer.closeUpsPanAndZoom.zoom)).toBe(1)
  await zoomed.click({ position: { x: 60, y: 300 } })
  await zoomed.waitFor({ state: 'detached' })

  await page.keyboard.press('ArrowDown')
  await expect.poll(() => page.getByTestId('active-image-name').textContent()).toBe('a.jpg')
  const options = page.getByRole('button', { name: /^Options for/ })
  await options.first().waitFor({ state: 'attached', timeout: 60_000 }) // the engine has to find the people first
  await options.first().click()
  await page.getByRole('menuitem', { name: 'Rename person' }).click()
  await page.getByTestId('change-name').pressSequentially('  Ada ') // replaces the old name
  await page.getByTestId('submit-change-name').click()
  await page.getByRole('button', { name: 'Options for Ada' }).waitFor({ state: 'attached' })
  await page.keyboard.press('ArrowDown')
  await page.getByRole('button', { name: 'Options for Ada' }).waitFor({ state: 'attached' }) // the next one has it, too

  await page.keyboard.press('End')
  await page.getByTestId('close-up-element').waitFor() // this photograph shows nobody
})

test('a few photographs are compared: they move together, and a key rates the active one alone', async () => {
  await using app = await startApp({ folder: await smallShoot() })
  const { page } = app
  const tiles = page.getByTestId('survey-tile')
  const selected = () => read(app, ({ viewer }) => viewer.selectedImageIds.length)
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('Control+A')
  await expect.poll(selected).toBe(4)
  await page.keyboard.press('n')
  await expect.poll(() => tiles.count()).toBe(4)

  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('4')
  // Four photographs are selected, yet exactly one tile may carry the rating: the key must act on
  // the active photograph and not on the selection.
  await expect.poll(() => tiles.locator('[data-thumbnail-rating="4"]').count()).toBe(1)

  const scale = page.getByRole('slider')
  // The first tap brings the zoom slider and the second takes it away, so the state is as before
  // when the space key follows.
  await tap(page, 'z')
  await scale.waitFor()
  await tap(page, 'z')
  await scale.waitFor({ state: 'detached' })
  await tap(page, 'Space')
  await page.getByTestId('movable-photograph').first().hover()
  // The wheel is turned while Control is held, and the upward turn has to bring the scale to 100%,
  // the value compared again after the change of view.
  await page.keyboard.down('Control')
  await page.mouse.wheel(0, -500)
  await page.keyboard.up('Control')
  await expect.poll(() => scale.getAttribute('aria-valuetext')).toBe('100%')
  await page.keyboard.press('Shift+N')
  await page.getByTestId('close-up-face').first().waitFor()
  // The landscape has no faces, so its row shows this text. Waiting for it makes sure that the
  // close-ups are really on screen before the key leads back.
  await page.getByText('No faces detected').waitFor()
  await page.keyboard.press('n')
  await expect.poll(() => scale.getAttribute('aria-valuetext')).toBe('100%') // the zoom has not changed

  await page.keyboard.press(',')
  await expect.poll(() => tiles.count()).toBe(3)
  const active = () => read(app, ({ viewer }) => viewer.activeImageId)
  const before = await active()
  // A tile that is not the active one is chosen, since removing it must leave the active
  // photograph as it was.
  const other = page.locator('[data-testid=survey-tile][aria-current=false]').first()
  await other.hover()
  await other.getByRole('button', { name: 'Deselect' }).click()
  await expect.poll(() => tiles.count()).toBe(2)
  expect(await active()).toBe(before) // the next rating is for the same photograph
  await page.keyboard.press('Escape')
  await tiles.first().waitFor({ state: 'detached' })
  await expect.poll(selected).toBe(1) // the next rating is only for the active photograph
})

test('a look into the photograph does not wait for the close-ups to go, or to come back: it lies where it stays', async () => {
  await using app = await startApp({ folder: await smallShoot() })
  const { page } = app
  const panel = page.getByTestId('close-ups-panel')
  // Reads what the key listener below has stored in the page, which is the picture as it was at
  // the latest key press.
  const seenAtKey = () => page.evaluate(() => (globalThis as unknown as { seenAtKey: string }).seenAtKey)
  await page.getByTestId('face-marker').first().waitFor({ state: 'attached' })
  await page.keyboard.press('/')
  await page.getByTestId('close-up-face').first().waitFor()
  await page.evaluate(() => {
    /** Returns a row of pixels from the part of the picture that the panel does not cover. */
    const look = () => {
      const canvas = document.querySelector<HTMLCanvasElement>('[data-testid="main-panel-image"]')!
      // One row at half the height, 400 pixels wide from the left edge, is enough to tell whether
      // the picture has moved. Joined to a string, two such rows can be compared with toBe.
      const copy = new OffscreenCanvas(400, canvas.height).getContext('2d')!
      copy.drawImage(canvas, 0, 0)
      return copy.getImageData(0, canvas.height / 2, 400, 1).data.join()
    }
    Object.assign(globalThis, { look, seenAtKey: '' })
    const panels = () => document.querySelectorAll('[data-testid="close-ups-panel"]').length
    // The microtask runs once this listener has returned and before the browser paints again. It
    // therefore records what the key press changed at once, and not what came after a later render
    // or animation.
    addEventListener('keydown', () =>
      queueMicrotask(() => Object.assign(globalThis, { seenAtKey: look(), panelsAtKey: panels() })),
    )
  })
  const look = () => page.evaluate(() => (globalThis as unknown as { look: () => string }).look())
  const panelsAtKey = () => page.evaluate(() => (globalThis as unknown as { panelsAtKey: number }).panelsAtKey)
  // The panel goes and comes back twice, so both directions are also tried from a state that an
  // earlier round has left.
  for (const state of ['detached', 'attached', 'detached', 'attached'] as const) {
    const before = await look()
    await tap(page, 'Space')
    await panel.waitFor({ state })
    // The picture must already differ from the one before the key, so it did not wait for the
    // panel.
    expect(await seenAtKey()).not.toBe(before)
    // At the key the panel is still in its old state: one is present when it is about to go, none
    // when it is about to come.
    expect(await panelsAtKey()).toBe(state === 'detached' ? 1 : 0)
    // Whatever was drawn at the key must also be the final picture, with no second shift once the
    // panel has settled.
    await expect.poll(look).toBe(await seenAtKey())
  }
})
