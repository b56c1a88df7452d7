import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { routeOf, startApp } from './app.ts'

test('keys belong to the photographs again once a dialog, a slider, a name or a field is done with', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12, size: 1200 }) })
  const { page } = app
  const { keyboard } = page
  const decided = () => page.getByTestId('active-image-rating').getByRole('img').getAttribute('aria-label')
  await page.getByTestId('active-image-name').waitFor()

  const photograph = page.locator('[data-active-photograph]')
  await photograph.click()
  await photograph.click()
  await keyboard.press('Control+e')
  await page.getByRole('dialog').waitFor()
  await keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await keyboard.press('Enter')
  await keyboard.press('4')
  await expect.poll(decided).toBe('4 out of 5 stars')
  expect(await routeOf(page)).toBe('/project/loupe')

  await keyboard.press('i')
  await page.getByTestId('shoot-type-select').click()
  await page.getByTestId('shoot-type-select-option-other').click()
  const field = page.getByTestId('shootType')
  for (const [leave, stars] of [
    ['Enter', 2],
    ['Escape', 3],
  ]) {
    await field.fill('wed')
    await keyboard.press(String(leave))
    await keyboard.press(String(stars))
    await expect.poll(decided).toBe(`${stars} out of 5 stars`)
  }

  await field.fill('wed')
  await keyboard.press('Tab') // closes the suggestions, so the photographs receive the arrow keys
  const name = () => page.getByTestId('active-image-name').textContent()
  const first = await name()
  await keyboard.press('ArrowDown')
  await expect.poll(name).not.toBe(first)
  await keyboard.press('ArrowUp')
  await expect.poll(name).toBe(first)

  await keyboard.press('g')
  const cells = page.getByRole('option')
  await page.getByRole('slider', { name: 'Thumbnail size' }).click()
  await keyboard.press('Home')
  await keyboard.press('ArrowRight')
  await expect.poll(() => cells.nth(1).getAttribute('aria-selected')).toBe('true')

  await page.getByRole('button', { name: 'Filter by People' }).click()
  const person = page.getByRole('menuitemcheckbox', { name: /^Person/ }).first()
  await person.getByRole('button').click()
  await keyboard.type('Anna')
  await keyboard.press('Enter')
  for (const key of ['x', '5', 'Delete', 'Space']) await keyboard.press(key) // the open menu receives all keys
  await keyboard.press('Escape')
  await page.getByRole('menuitemcheckbox', { name: 'Anna' }).waitFor({ state: 'detached' })
  await keyboard.press('Enter')
  await keyboard.press('ArrowLeft')
  await expect.poll(() => cells.nth(0).getAttribute('aria-selected')).toBe('true')
  expect(await routeOf(page)).toBe('/project/grid')
  expect(await page.getByRole('checkbox', { name: 'Reject image', checked: true }).count()).toBe(0)
})
