/*
 * Follows the stacking question from the moment it opens until its stacks are chosen from, taken
 * apart and rated. Two functions run inside the page, because a key or click has to hit the
 * question within moments of its opening. The rest works through the visible controls, and through
 * the page's global `dt.store` where an action is dispatched directly. Counts taken early, such as
 * `stacked`, are the measure for later steps, so the order of the steps matters.
 */
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { startApp } from './app.ts'

test('near-duplicates are offered as stacks, get another photograph on top, open one by one, and a whole shoot is rated in one step that undo takes back', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 30 }), offersStacks: true })
  const { page } = app
  // The digits at the end of the position text are the total, so a text ending in "/ 30" gives 30.
  const places = async () => Number((await page.getByTestId('active-image-position').textContent())!.match(/\d+$/)![0])
  const question = page.getByRole('button', { name: 'Stack Duplicates' })
  // Each key needs a fresh opening of the question, so the second pass also shows that it comes
  // back after stepping back.
  for (const key of ['4', 'Enter']) expect(await page.evaluate(pressAsQuestionOpens, key)).toBe('stepped back')
  expect(await places()).toBe(30)
  // The early "4" must have reached a photograph as a rating, while the early Enter must not have
  // stacked anything, hence the 30 above.
  await page.getByRole('img', { name: '4 out of 5 stars' }).first().waitFor({ state: 'attached' })
  expect(await page.evaluate(clickAsQuestionOpens)).toBe('stack-duplicates')
  await question.click()
  await expect.poll(places).toBeLessThan(30)
  const stacked = await places()
  const dispatch = (type: string, payload?: object) =>
    page.evaluate(
      action =>
        (globalThis as unknown as { dt: { store: { dispatch(action: object): void } } }).dt.store.dispatch(action),
      { type, payload },
    )
  await dispatch('images/filterValueAdded', { filterType: 'SHOW_BY_FIRST_PASS_PLUS', filterParam: 'bestInScene' })
  const name = () => page.getByTestId('active-image-name').textContent()
  const best = await name()
  await page.getByTestId('stack').first().click()
  const other = page.getByRole('menuitemradio', { checked: false }).first()
  const chosen = await other.textContent()
  await other.click()
  await expect.poll(name).toBe(chosen)
  await page.getByTestId('stack').first().click()
  await page.getByRole('menuitem', { name: 'Unstack this duplicate group' }).click()
  await expect.poll(name).toBe(best)
  await dispatch('images/allFiltersCleared')
  // Taking a group apart gives its members places of their own: with 12 places left by stacking, a
  // group of three would make it 14.
  await expect.poll(places).toBeGreaterThan(stacked)

  await dispatch('modal/showModal', { type: 'auto-rate' })
  await page.getByRole('button', { name: 'Best in scene' }).click()
  await page.mouse.click(5, 400) // only closes the list
  await page.getByRole('button', { name: 'Best in scene' }).click()
  await page.getByRole('menuitemradio', { name: '5 stars' }).click()
  await page.getByRole('button', { name: 'Apply Ratings' }).click()
  // Counts in the store rather than on the screen, so photographs out of view are included.
  const rated = () =>
    page.evaluate(() => {
      const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
      const images = store.getState().images.images.buckets.flat()
      return images.filter(({ rating }) => rating === 5).length
    })
  await expect.poll(rated).toBeGreaterThan(1)
  // Several photographs have five stars by now, so a single undo that leads to 0 proves that the
  // rating was one step.
  await page.keyboard.press('Control+z')
  await expect.poll(rated).toBe(0)
})

/** Presses a key just when the question appears, before anybody could have read it. */
function pressAsQuestionOpens(key: string): Promise<string> {
  // Playwright sends this function to the page as text, so it can use its argument and the page's
  // globals, but nothing from this module.
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  const isOpen = () => store.getState().modals.activeModal?.type === 'stack-duplicates'
  return new Promise(pressed => {
    const press = () => {
      const code = key === 'Enter' ? key : `Digit${key}`
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', { key, code, bubbles: true, cancelable: true }),
      )
      // `dispatchEvent` returns after the listeners have run, so the store already holds their
      // effect.
      pressed(isOpen() ? 'still open' : 'stepped back')
    }
    const stop = store.subscribe(() => {
      if (!isOpen()) return
      // Unsubscribing before the timer starts keeps later store changes from pressing the key
      // again.
      stop()
      setTimeout(press, 50)
    })
  })
}

/** Clicks on the question and beside it just when it appears. Returns the dialog that is open afterwards. */
async function clickAsQuestionOpens(): Promise<string | undefined> {
  const buttons = () => document.querySelectorAll('[data-testid=stack-duplicates] button')
  while (!buttons().length) await new Promise(requestAnimationFrame)
  const { left, top } = [...buttons()].at(-1)!.getBoundingClientRect()
  // The first point lies just inside the last button, the second at the window's left edge, beside
  // the dialog.
  for (const x of [left + 5, 5]) {
    const clicked = document.elementFromPoint(x, top + 5)!
    for (const type of ['pointerdown', 'click']) clicked.dispatchEvent(new PointerEvent(type, { bubbles: true }))
  }
  const { store } = (globalThis as unknown as { dt: { store: AppStore } }).dt
  return store.getState().modals.activeModal?.type
}
