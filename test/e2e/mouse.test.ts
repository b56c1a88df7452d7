import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { AxeBuilder } from '@axe-core/playwright'
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { ProjectStatus } from '../../platform/engine/contract.ts'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { startApp, tap } from './app.ts'
import { dragOut } from './dragOut.ts'

declare const dt: { store: AppStore }

test('photographs are selected and decided about with the mouse, and keys go on as before', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12, size: 1200, broken: true }) })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  // Before the capture times are known, photographs may change places between two clicks.
  const areTimesRead = (read: number) =>
    Object.values(dt.store.getState().projects.projects).every(({ status }) => status & read)
  await expect.poll(() => page.evaluate(areTimesRead, ProjectStatus.MetadataRead)).toBe(true)
  await page.keyboard.press('Home')
  const thumbnails = page.getByRole('option')
  const selected = page.getByRole('option', { selected: true })
  await thumbnails.nth(0).click()
  await thumbnails.nth(2).click({ modifiers: ['Shift'] })
  await expect.poll(() => selected.count()).toBe(3)
  const isSaid = (hasText: string | RegExp) =>
    page.getByRole('status').filter({ hasText }).waitFor({ state: 'attached' })
  await isSaid('3 selected')
  await page.keyboard.press('2')
  await isSaid('Images rated 2 stars')
  const stars = page.getByTestId('active-image-rating').getByRole('img')
  await expect.poll(() => stars.getAttribute('aria-label')).toBe('2 out of 5 stars')

  const box = (await stars.boundingBox())!
  await page.mouse.click(box.x + box.width - 8, box.y + box.height / 2) // without hovering first
  await expect.poll(() => stars.getAttribute('aria-label')).toBe('5 out of 5 stars')
  await page.getByTestId('main-panel-tagged-checkbox').click()
  await tap(page, 'Space')
  await expect.poll(() => page.evaluate(() => dt.store.getState().zoom.zoomActive)).toBe(true)
  const decided = await page.evaluate(() => {
    const images = dt.store.getState().images.images.buckets.flat()
    return images.filter(({ rating }) => rating).map(({ rating, tag }) => `${rating} ${tag}`)
  })
  expect(decided.sort()).toEqual(['2 untagged', '2 untagged', '5 tagged'])

  // One hand is on the arrows, and the other on the stars.
  await tap(page, 'Space')
  await page.keyboard.press('End')
  await expect.poll(() => stars.getAttribute('aria-label')).toBe('0 out of 5 stars')
  await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2)
  await page.mouse.down()
  await tap(page, 'ArrowUp') // before the button is released
  await page.mouse.up()
  await page.mouse.down({ clickCount: 2 }) // counts, because a key lies between both clicks
  await page.mouse.up({ clickCount: 2 })
  const countWith = (decision: number | string) =>
    page.evaluate(
      decision =>
        dt.store
          .getState()
          .images.images.buckets.flat()
          .filter(({ rating, tag }) => rating === decision || tag === decision).length,
      decision,
    )
  await expect.poll(() => countWith(3)).toBe(2)

  const rejectionOf = (of: Locator) => of.getByRole('checkbox', { name: 'Reject image' })
  await page.keyboard.press('g')
  await page.getByRole('slider', { name: 'Thumbnail size' }).waitFor()
  await selected.hover()
  await rejectionOf(selected).hover()
  await page.mouse.down()
  await tap(page, 'Space') // opens the large picture
  await page.mouse.up()
  await expect.poll(() => countWith('rejected')).toBe(1)
  await page.keyboard.press('Shift+ArrowUp')
  await page.keyboard.press('n')
  const cross = (await rejectionOf(page.getByTestId('survey-tile').first()).boundingBox())! // before the mouse is there
  await page.mouse.move(cross.x + cross.width / 2, cross.y + cross.height / 2)
  await page.mouse.down()
  await page.mouse.move(cross.x + cross.width / 2 + 4, cross.y + cross.height / 2) // no hand is quite still
  await tap(page, ',') // removes the photograph from the comparison
  await page.mouse.up()
  await expect.poll(() => countWith('rejected')).toBe(2)
  const tiles = page.getByTestId('survey-tile')
  await expect.poll(() => tiles.count()).toBe(1)
  await rejectionOf(tiles).hover()
  await page.mouse.down()
  await tap(page, 'Escape') // closes the comparison
  await page.mouse.up()
  await expect.poll(() => countWith('rejected')).toBe(1) // it was rejected before

  const zoomed = () => page.evaluate(() => dt.store.getState().zoom.zoomActive)
  const photograph = (await page.getByTestId('main-image-overlay').boundingBox())!
  const middle = [photograph.x + photograph.width / 2, photograph.y + photograph.height / 2] as const
  await page.mouse.click(...middle, { button: 'right' })
  await page.getByRole('menu').waitFor()
  await page.mouse.click(photograph.x + 9, photograph.y + 9) // only closes the menu
  await page.mouse.move(...middle)
  await page.mouse.down() // completes what waits for the paint
  expect(await zoomed()).toBe(false)
  await page.mouse.up()
  await expect.poll(zoomed).toBe(true)
  await page.mouse.down()
  await page.mouse.move(middle[0] + 1, middle[1])
  await page.mouse.up()
  await expect.poll(zoomed).toBe(false)
  // Thumbnails and tabs contain other controls. That is allowed, because there are keys for the same.
  const axe = new AxeBuilder({ page }).setLegacyMode().disableRules(['region', 'nested-interactive', 'color-contrast'])
  expect((await axe.analyze()).violations.map(({ id, nodes }) => [id, nodes[0]!.html])).toEqual([])
  await page.getByRole('button', { name: 'Info Panel' }).click()
  await page.keyboard.press('Home')
  await page.keyboard.press('End')
  await isSaid(/, (\d+) of \1/)
  expect(await page.locator('button:focus-visible').count()).toBe(0)

  await thumbnails.nth(4).click({ button: 'right' })
  for (const key of ['Escape', 'Home', '3']) await page.keyboard.press(key)
  await expect.poll(() => stars.getAttribute('aria-label')).toBe('3 out of 5 stars')
  const { x, y } = (await selected.boundingBox())!
  const pen = { x: x + 50, y: y + 30, button: 'left', clickCount: 1, pointerType: 'pen' } as const
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Input.dispatchMouseEvent', { ...pen, type: 'mousePressed' })
  const clear = page.getByRole('menuitem', { name: 'Clear Star and Color Rating' })
  await clear.waitFor() // a pen that rests on a photograph opens its menu
  await devtools.send('Input.dispatchMouseEvent', { ...pen, type: 'mouseReleased' })
  await clear.click()
  await expect.poll(() => stars.getAttribute('aria-label')).toBe('0 out of 5 stars')

  // Two fingers on a touchpad move the strip below the picture sideways.
  await page.keyboard.press('Home')
  await page.evaluate(() => dt.store.dispatch({ type: 'preferences/setFilmstripPosition', payload: 'bottom' }))
  const strip = page.locator('[data-filmstrip]')
  await expect.poll(async () => (await strip.boundingBox())!.width).toBeGreaterThan(1000)
  const place = (await strip.boundingBox())!
  const gesture = {
    x: place.x + 500,
    y: place.y + 50,
    xDistance: -400,
    gestureSourceType: 'mouse',
    preventFling: true,
  } as const
  await devtools.send('Input.synthesizeScrollGesture', gesture)
  await expect.poll(() => strip.evaluate(element => element.scrollLeft)).toBe(400)
})

test('a thumbnail that is dragged out takes a copy of its photograph along: the shoot keeps its own', async () => {
  const folder = await makeShoot({ count: 12, size: 1200 }, await mkdtemp(join(tmpdir(), 'tessary-drag-')))
  await using app = await startApp({ folder })
  const thumbnails = app.page.getByRole('option')
  await thumbnails.first().click()
  await app.page.keyboard.press('3')
  await thumbnails.nth(2).click({ modifiers: ['Shift'] })
  await app.page.getByTestId('filter-SHOW_BY_RATING-3').click()
  await expect.poll(() => thumbnails.count()).toBe(1) // the hidden photographs are still selected, but not dragged
  const withStars = { names: ['A_0001.JPG', 'A_0001.xmp'], allows: 'copies' }
  // On a busy machine, the side file may not be written yet when the first drags begin.
  await expect.poll(() => dragOut(thumbnails.first()), { timeout: 60_000 }).toEqual(withStars)
  await rm(folder, { recursive: true })
})
