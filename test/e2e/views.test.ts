/*
 * One test follows the last of twelve photographs through the views of a single running
 * application and checks after each change that it is still the active one. Keys, clicks and menus
 * drive the page, while the route, the displayed name and the ratings in the store show the
 * result. The functions at the end run inside the page, so they reach the store through its global
 * dt and cannot use variables of the test.
 */
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { routeOf, startApp } from './app.ts'

test('a photograph stays before the photographer from view to view, to the end of the shoot and back', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12, size: 800 }) })
  const { page } = app
  const press = (key: string) => page.keyboard.press(key)
  const name = () => page.getByTestId('active-image-name').textContent()
  const end = page.getByTestId('fin-view')
  const choose = async (...path: string[]) => {
    for (const item of path) await page.getByRole('menuitem', { name: item }).click()
  }

  await expect.poll(() => page.evaluate(isRanked), { timeout: 60_000 }).toBe(true) // until then, images change places
  await press('End')
  await expect.poll(name).not.toBe('A_0001.JPG')
  const last = await name()
  await page.getByRole('button', { name: 'Scenes view' }).click()
  await expect.poll(() => routeOf(page)).toBe('/project/scenes')
  expect(await name()).toBe(last)
  await press('g')
  await expect.poll(() => routeOf(page)).toBe('/project/grid')
  expect(await name()).toBe(last)

  // Large cells make the grid taller than the window, so that the active photograph can be
  // scrolled out of sight.
  await page.evaluate(showLargeThumbnails)
  const active = page.getByRole('option', { selected: true })
  // After scrolling up, the cell lies below the window, so comparing its upper edge with the
  // window height is enough.
  const isInSight = () => active.evaluate(cell => cell.getBoundingClientRect().top < innerHeight)
  await active.hover()
  await page.mouse.wheel(0, -9000)
  await expect.poll(isInSight).toBe(false)
  await press('3')
  await expect.poll(isInSight).toBe(true)
  // A single entry shows that no other photograph was rated.
  expect(await page.evaluate(ratings)).toEqual([3])
  await press('Control+z')
  await expect.poll(() => page.evaluate(ratings)).toEqual([])

  for (const [elsewhere, route] of [
    ['create-new-project-toolbar', '/project/new/source'],
    ['go-to-home', '/projects'],
  ] as const) {
    await page.getByTestId(elsewhere).click()
    await expect.poll(() => routeOf(page)).toBe(route)
    await page.getByRole('tab').first().click()
    await expect.poll(() => routeOf(page)).toBe('/project/grid') // the shoot is still in the same view
  }
  await expect.poll(name).toBe(last)
  await press('e')
  await expect.poll(() => routeOf(page)).toBe('/project/loupe')

  await press('f')
  await page.getByTestId('zen-mode').waitFor()
  await press('ArrowDown')
  await end.waitFor()
  expect(await page.getByTestId('zen-mode').count()).toBe(0)
  await press('3') // no photograph is visible, so none may be rated
  expect(await page.evaluate(ratings)).toEqual([])
  await press('ArrowUp')
  await end.waitFor({ state: 'detached' })
  expect(await name()).toBe(last)

  await page.getByTestId('main-image-overlay').click({ button: 'right' })
  await choose('Set Star Rating', '★★★★★')
  await expect.poll(() => page.evaluate(ratings)).toEqual([5])
})

/**
 * Describes only the part of the page's globals that the functions below read.
 */
interface Page {
  dt: { store: AppStore }
}
function isRanked(): boolean {
  const { buckets } = (globalThis as unknown as Page).dt.store.getState().images.images
  // The length is checked because every gives true for an empty list, which would end the wait
  // before images are loaded.
  return buckets.length > 0 && buckets.flat().every(image => image.sceneRank !== undefined)
}
function showLargeThumbnails(): void {
  const { store } = (globalThis as unknown as Page).dt
  store.dispatch({ type: 'preferences/setGridViewThumbnailWidth', payload: 600 })
}
function ratings(): number[] {
  const { buckets } = (globalThis as unknown as Page).dt.store.getState().images.images
  // A missing rating becomes an empty list and disappears: undefined, 3 and null give [3].
  return buckets.flat().flatMap(({ rating }) => rating ?? [])
}
