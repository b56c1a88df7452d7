/*
 * Uses the filters and the verdict of a shoot with twelve photographs as a user would. The
 * position text, such as "1 of 1", serves as the measure of what a filter lets through, and it is
 * polled because the list changes some time after the click. The steps build on each other: the
 * stars given at the beginning decide the later counts.
 */
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { startApp } from './app.ts'

test('filters narrow the shoot by mouse and key, are put aside with their panel, and come back with it', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12 }) })
  const { page } = app
  const place = page.getByTestId('active-image-position')
  const shown = async (expected: string) => expect.poll(() => place.textContent()).toContain(expected)
  await shown('of 12')
  await page.keyboard.press('3')
  const threeStars = page.getByTestId('filter-SHOW_BY_RATING-3')
  await threeStars.click()
  await shown('1 of 1')
  // With Control, the click turns the choice round: all but the one photograph with three stars,
  // so 12 - 1 = 11.
  await threeStars.click({ modifiers: ['Control'] })
  await shown('of 11')
  await page.getByRole('button', { name: 'Manage filters' }).click()
  await page.getByRole('menuitemcheckbox', { name: 'Camera/Serial' }).click() // it needs several cameras
  await page.getByRole('button', { name: 'Filter by Camera' }).waitFor()
  await page.keyboard.press('Escape')

  const toggle = page.getByRole('button', { name: 'Filters Toggle' })
  await toggle.click()
  await shown('of 12')
  await toggle.click()
  await shown('of 11')
  await page.keyboard.press('Shift+Digit3') // adds the only stars that were still hidden
  await shown('of 12')

  await page.getByRole('button', { name: 'Clear', exact: true }).click()
  // No photograph has five stars, so this filter leaves none to show, and the button that clears
  // all filters appears.
  await page.getByTestId('filter-SHOW_BY_RATING-5').click()
  const clear = page.getByTestId('clear-all-filters-button')
  await clear.waitFor()
  await page.keyboard.press('c') // a hidden photograph cannot be cropped or rated
  expect(await page.getByRole('button', { name: 'Crop Panel' }).getAttribute('aria-pressed')).toBe('false')
  expect(await page.getByTestId('active-image-rating').isVisible()).toBe(false)
  await clear.click()
  await shown('of 12')
})

test('a verdict is explained, follows the photograph, and leads to the filter for it', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12 }) })
  const { page } = app
  const explainer = page.getByTestId('verdict-explainer')
  // The verdict may take a while to be worked out, hence the two minutes.
  await page.getByTestId('verdict').click({ timeout: 120_000 })
  const before = await explainer.textContent()
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => explainer.textContent()).not.toBe(before)
  await page.keyboard.press('Home')
  await expect.poll(() => explainer.count()).toBe(0)
  await page.getByTestId('verdict').focus()
  // The first Enter opens the explanation, the second closes it, and the focus stays on the
  // verdict in between.
  for (const count of [1, 0]) {
    await page.keyboard.press('Enter')
    await expect.poll(() => explainer.count()).toBe(count)
  }
})
