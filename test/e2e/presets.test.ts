/*
 * Works through the presets as a photographer would, once beside the photographs of a shoot and
 * once on the page that lists them. The first test acts with pointer and keys and then compares
 * the state of the store, which readPresets fetches from the page; the second mostly follows
 * headings, dialogs and routes. The steps build on each other: the order, the selection and the
 * focus that one step leaves are what the next one starts from.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { routeOf, startApp, until } from './app.ts'

const readPresets = (page: Page) =>
  page.evaluate(() => {
    // The styles of single images are stored by image and then by a second key, and ofImages
    // flattens them into one list: two images with one style each give two entries. A project
    // without such styles gives an empty list, not undefined, so the tests can compare it with [].
    const { preEdit, projects } = (globalThis as unknown as { dt: { store: AppStore } }).dt.store.getState()
    const id = projects.activeProjectId!
    return {
      applied: preEdit.appliedPresetIdsByProject[id],
      ofShoot: preEdit.activeStyleIdByProject[id],
      ofImages: Object.values(preEdit.assetStylesByProject[id] ?? {}).flatMap(Object.values),
      hovered: preEdit.hoveredStyleId,
    }
  })

test('presets are tried, given and put in order beside the photographs, by pointer and by keyboard', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 9 }) })
  const { page } = app
  await page.emulateMedia({ reducedMotion: 'reduce' }) // otherwise, the pointer would miss cards that still move
  const presets = () => readPresets(page)
  await page.getByTestId('active-image-name').waitFor()
  await page.keyboard.press('End') // the last photograph is a RAW file
  const photograph = () => page.getByTestId('active-image-name').textContent()
  await expect.poll(photograph).toContain('B_')
  const last = await photograph()
  await page.keyboard.press('Shift+P')
  const cards = page.getByTestId('pre-edit-preset-card')
  await cards.nth(1).waitFor()
  const [first, second] = (await presets()).applied!

  // Hovering tries a preset without giving it. The empty ofImages proves that, because
  // toMatchObject compares arrays in full length.
  await cards.nth(1).hover()
  await expect.poll(presets).toMatchObject({ hovered: second, ofImages: [] })
  await page.getByTestId('active-image-name').hover()
  await expect.poll(presets).toMatchObject({ hovered: null, ofImages: [] })
  await cards.nth(1).hover()
  await expect.poll(presets).toMatchObject({ hovered: second })
  await page.mouse.down()
  await page.mouse.up() // the pointer stays there, but must not get in the way of the keys
  expect(await presets()).toMatchObject({ ofImages: [second], hovered: null })
  const name = await cards.nth(1).getByTestId('pre-edit-preset-name').textContent()
  expect(await page.getByTestId('status-bar-preset').textContent()).toBe(name)

  // The photographs still receive the keys.
  await page.keyboard.press('ArrowLeft')
  await expect.poll(photograph).not.toBe(last)
  await page.keyboard.press('ArrowRight')
  await expect.poll(photograph).toBe(last)

  // Giving the preset to the whole shoot also clears the image's own choice, so ofImages goes from
  // one entry to none.
  await page.getByTestId('preset-apply-all').click()
  await expect.poll(presets).toMatchObject({ ofShoot: second, ofImages: [] })

  // Holding the key gives the image a style of its own, 'no-preset', over that of the shoot.
  // Letting go puts the preset in its place, so ofImages ends with one entry and not empty as
  // before.
  await page.keyboard.down('\\') // compares while it is held, even when another photograph is shown
  await expect.poll(presets).toMatchObject({ ofImages: ['no-preset'] })
  const heldSince = Date.now() // later than the page received the key
  await page.keyboard.press('ArrowLeft')
  await expect.poll(photograph).not.toBe(last)
  await expect.poll(() => Date.now() - heldSince).toBeGreaterThan(300)
  await page.keyboard.up('\\')
  await expect.poll(presets).toMatchObject({ ofImages: [second] })

  // Tab leads from the card without a preset to the first movable one. Space picks it up,
  // ArrowDown moves it one place, and the second Space puts it down.
  await page.getByTestId('pre-edit-no-preset-card').focus()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Space')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Space')
  await expect.poll(presets).toMatchObject({ applied: [second, first] })

  // The handle lies beside the card, not in it, hence the step up to the parent. A short move of
  // 10 pixels begins the drag before the long one crosses the second card, and this undoes the
  // order made by the keys.
  const handle = (await cards.first().locator('..').getByTestId('pre-edit-drag-handle').boundingBox())!
  const below = (await cards.nth(1).boundingBox())!
  await page.mouse.move(handle.x + 5, handle.y + 20)
  await page.mouse.down()
  await page.mouse.move(handle.x + 5, handle.y + 30, { steps: 3 })
  await page.mouse.move(handle.x + 5, below.y + 30, { steps: 6 })
  await page.mouse.up()
  await expect.poll(presets).toMatchObject({ applied: [first, second] })

  // Delete takes the preset out of the applied ones, and Enter adds it again at the end, so the
  // order is reversed afterwards.
  await page.getByRole('button', { name: /^Remove Orvelle Natural/ }).focus()
  await page.getByRole('listitem', { name: 'Orvelle Natural' }).press('Delete')
  await expect.poll(presets).toMatchObject({ applied: [second] })
  await page.getByRole('listitem', { name: 'Orvelle Natural' }).press('Enter')
  await expect.poll(presets).toMatchObject({ applied: [second, first] })

  const offered = (await page.getByRole('listitem', { name: 'Orvelle Golden' }).boundingBox())!
  const button = (await page.getByTestId('preset-apply-all').boundingBox())!
  await page.mouse.move(offered.x + 80, offered.y + 20)
  await page.mouse.down()
  await page.mouse.move(offered.x + 80, offered.y, { steps: 3 })
  // The preview card shows that the drag has begun; the long move waits for it.
  await page.getByTestId('pre-edit-preview-card').waitFor()
  await page.mouse.move(offered.x + 80, button.y + 60, { steps: 6 }) // the button is lower now
  await page.mouse.up()
  await expect.poll(async () => (await presets()).applied).toHaveLength(3)
})

test('presets are looked through, and one is used in a shoot; an own one is renamed and deleted', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 3, size: 600 }) })
  const { page } = app
  const goToPresets = async () => {
    await page.getByTestId('go-to-home').click()
    await page.getByRole('tab', { name: 'AI Presets' }).click()
  }
  await page.getByTestId('active-image-name').waitFor()
  await goToPresets()

  await page.getByRole('listitem', { name: 'Orvelle Golden' }).press('Enter')
  await page.getByRole('heading', { name: 'Orvelle Golden' }).waitFor()
  await page.locator('[data-ratio]').first().waitFor()
  await page.getByTestId('preview-nav-right').click()
  await page.getByRole('heading', { name: 'Orvelle Matte' }).waitFor()
  await page.getByTestId('use-this-preset').press('Enter')
  // The locator must match exactly one element, which holds because this test has made a single
  // shoot.
  await page.getByTestId('use-style-project-selector').locator('[data-project]').press('Enter')
  await expect.poll(() => page.getByRole('option', { name: 'Orvelle Matte', selected: true }).count()).toBe(1)
  await page.keyboard.press('Escape')

  await goToPresets()
  // This creates the preset that the list then shows as AI Preset 1, the one to be renamed and
  // deleted below.
  await page.getByText('Train it manually').click()
  await until(async () => (await routeOf(page)).endsWith('catalog-selection'))
  await goToPresets()
  const own = page.getByRole('listitem', { name: 'AI Preset 1' })
  await own.click()
  await page.getByTestId('profiles-toolbar-menu-button').click()
  await page.getByTestId('profile-toolbar-more-option-rename').click()
  await page.getByTestId('change-name').fill('Weddings')
  await page.keyboard.press('Enter')
  await page.getByTestId('rename-profile-modal').waitFor({ state: 'detached' })
  await page.getByRole('listitem', { name: 'Weddings' }).waitFor()
  await page.getByTestId('project-toolbar-delete').click()
  await page.getByTestId('delete-profile').waitFor()
  await page.keyboard.press('Escape')
  await page.keyboard.press('Enter') // after cancelling, the card has the focus again, so this opens it
  await until(async () => (await routeOf(page)).endsWith('catalog-selection'))
  await goToPresets()
  // A click selects the card for the toolbar, whereas Enter opens it.
  await page.getByRole('listitem', { name: 'Weddings' }).click()
  await page.getByTestId('project-toolbar-delete').click()
  await page.getByTestId('delete-profile').click()
  await page.getByTestId('delete-profile-modal').waitFor({ state: 'detached' })
  // Counted once, without polling: when the dialog is gone, the list must already be without the
  // preset.
  expect(await page.getByRole('listitem', { name: 'Weddings' }).count()).toBe(0)
  expect(await page.getByTestId('profile-tab').count()).toBe(0)
})
