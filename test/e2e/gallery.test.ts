/*
 * Builds the gallery of interface controls, serves it locally and tries the controls in a real
 * browser. All tests share one page, and each loads it anew with the section, theme or language it
 * needs. Dialogs report their outcome as toasts, so the list of toasts tells what happened and how
 * often. Whatever the page reports as an error is collected and fails the test during which it
 * came.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { AxeBuilder } from '@axe-core/playwright'
import { type Browser, chromium, type Locator, type Page } from 'playwright-core'
import { build, type PreviewServer, preview } from 'vite'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../platform/runtime/browser.ts'

/** The built page with all controls of the interface kit. It is a development build, so that React reports faults. */
let folder: string
let server: PreviewServer
let browser: Browser
let page: Page
/**
 * Filled by the listeners on the page and emptied after each test.
 */
const complaints: string[] = []

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'gallery-'))
  // Has to be set before the build, which takes it over into the bundle; with "production" React
  // would leave out its warnings.
  process.env.NODE_ENV = 'development'
  await build({
    logLevel: 'error',
    mode: 'development',
    configFile: 'vite.config.ts',
    root: 'src/app/gallery',
    build: { outDir: folder, minify: false },
  })
  // Port 0 lets the system pick a free one, so the address is known only from resolvedUrls.
  server = await preview({ logLevel: 'error', build: { outDir: folder }, preview: { port: 0, host: '127.0.0.1' } })
  browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] })
  const context = await browser.newContext({ viewport: { width: 1400, height: 900 } })
  page = await context.newPage()
  page.on('pageerror', error => complaints.push(error.message))
  page.on('console', message => message.type() === 'error' && complaints.push(message.text()))
})
afterAll(async () => {
  // The question marks matter when beforeAll failed halfway: the browser or the server may not
  // exist then, and the folder should still be removed.
  await browser?.close()
  await server?.close()
  await rm(folder, { recursive: true, force: true })
})

// splice(0) takes out all entries and returns them, so a complaint fails one test and is not
// counted again in the next.
afterEach(() => expect(complaints.splice(0)).toEqual([]))

/**
 * Loads the page afresh, which also clears dialogs and toasts of the test before. The heading
 * shows that React has drawn the page.
 */
const open = async (choice = '') => {
  await page.goto(`${server.resolvedUrls!.local[0]}${choice}`)
  await page.getByRole('heading', { level: 1 }).waitFor()
}
/**
 * Returns one line for each element at fault, so that a failed comparison with the empty list
 * names the rule and the markup. Legacy mode lets axe finish in this page instead of opening
 * another one.
 */
const faults = async () => {
  const { violations } = await new AxeBuilder({ page })
    .setLegacyMode()
    .disableRules(['color-contrast', 'region'])
    .analyze()
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
}
/**
 * The match is exact, since a name would otherwise also find buttons that merely contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const hasFocus = (element: Locator) => element.evaluate(it => it === document.activeElement)
/**
 * Reads the toasts as they are now, without waiting; call toastSays first, so that the expected
 * ones have arrived.
 */
const toasts = () => page.getByTestId('toast').allTextContents()
const toastSays = (text: string) => page.getByTestId('toast').filter({ hasText: text }).waitFor()

test.each(['?theme=light&locale=en-US', '?theme=dark&locale=de'])(
  'all controls are accessible with %s',
  async choice => {
    await open(choice)
    expect(await faults()).toEqual([])
  },
)

// Loading is the whole test: a text that is reported missing on the console fails it in afterEach.
test.each(['en-GB', 'es'])('all controls have their texts in %s', async locale => {
  await open(`?locale=${locale}`)
})

test('a dialog keeps the keyboard, and Enter presses the button that has it', async () => {
  await open('?section=messages')
  await button('warning').press('Enter')
  await page.getByTestId('confirmation-modal').waitFor()
  expect(await faults()).toEqual([])

  // With the focus on Cancel, Enter must not confirm. A single toast proves that the key was not
  // handled a second time by the dialog itself.
  await page.getByTestId('confirmation-modal-cancel').focus()
  await page.keyboard.press('Enter')
  await toastSays('Cancelled')
  expect(await toasts()).toEqual(['Cancelled'])
  await page.getByTestId('confirmation-modal').waitFor({ state: 'detached' })
  // After closing, the focus returns to the button that opened the dialog; this may take a moment,
  // hence the poll.
  await expect.poll(() => button('warning').evaluate(opener => opener === document.activeElement)).toBe(true)
})

test('Enter confirms once, however often it is pressed', async () => {
  await open('?section=messages')
  await button('standard').click()
  await page.getByTestId('confirmation-modal').waitFor()
  // Both events are sent from within the page, 20 milliseconds apart, so that the second can
  // arrive while the dialog is still closing. Separate calls from the test could be too slow for
  // that.
  await page.evaluate(() => {
    const enter = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true }))
    enter()
    setTimeout(enter, 20)
  })
  await toastSays('Confirmed')
  await page.getByTestId('confirmation-modal').waitFor({ state: 'detached' })
  expect(await toasts()).toEqual(['Confirmed'])
})

test('a key that is still held from opening a dialog does not confirm it', async () => {
  await open('?section=messages')
  await button('warning').focus()
  await page.keyboard.down('Enter')
  await page.getByTestId('confirmation-modal').waitFor()
  // Pressing a key that is already down makes Playwright send a repeated keydown, as a held key
  // does.
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await page.getByTestId('confirmation-modal-cancel').click()
  await toastSays('Cancelled')
  expect(await toasts()).toEqual(['Cancelled'])
})

test('a dialog that takes the place of another takes the keyboard; a double click opens it all the same', async () => {
  await open('?section=messages')
  await button('rename-person').dblclick()
  await button('Another').click()
  const another = page.getByRole('dialog', { name: 'Another' })
  // Focus on any element inside the dialog will do, or on the dialog itself, as contains is also
  // true for that.
  await expect.poll(() => another.evaluate(dialog => dialog.contains(document.activeElement))).toBe(true)
  await page.keyboard.press('Escape')
  await another.waitFor({ state: 'detached' })
  await expect.poll(() => page.evaluate(() => document.activeElement === document.body)).toBe(true) // as before the click
})

// Each row gives the button that opens the dialog, the way to close it, and the toasts expected in
// order. Some dialogs tell of the attempt first and then of the closing, which makes two toasts.
test.each([
  ['rename-person', 'Escape', ['Closed: escape']],
  ['rename-person', 'backdrop', ['Told: overlay_click', 'Closed: overlay_click']],
  ['rename-person', 'button', ['Closed: by itself']],
  ['edit-opt-out-video', 'Escape', ['Told: escape', 'Closed: escape']],
])('"%s" closed by %s', async (type, way, told) => {
  await open('?section=messages')
  await button(type).click()
  await page.getByTestId('dialog').waitFor()
  if (way === 'Escape') await page.keyboard.press('Escape')
  else if (way === 'backdrop') await page.mouse.click(5, 5)
  else await button('Done').click()
  await page.getByTestId('dialog').waitFor({ state: 'detached' })
  // Waiting for the last toast makes sure that the list compared next is complete.
  await toastSays(told.at(-1)!)
  expect(await toasts()).toEqual(told)
})

test('a menu in a dialog is chosen from, and Escape closes it first', async () => {
  await open('?section=messages')
  await button('rename-person').click()
  const options = page.getByRole('menu', { name: 'Rating' })
  await page.getByTestId('stars').click()
  await page.getByTestId('stars-option-4').click()
  await page.getByTestId('stars-current').filter({ hasText: '★★★★' }).waitFor()
  await page.getByTestId('stars').click()
  await options.waitFor()
  // This Escape may close only the menu: the button hovered next is in the dialog, which therefore
  // has to be open still.
  await page.keyboard.press('Escape')
  await options.waitFor({ state: 'detached' })
  await button('Done').hover()
  await page.getByRole('tooltip').waitFor()
  // A visible tooltip must not use up the key; one Escape is enough to close the dialog.
  await page.keyboard.press('Escape')
  await page.getByTestId('dialog').waitFor({ state: 'detached' })
})

test('an update cannot be waved away', async () => {
  await open('?section=messages')
  await button('update-ready').click()
  await page.getByTestId('dialog').waitFor()
  // Neither Escape nor the click beside the dialog may close it. Otherwise the button pressed next
  // would be gone.
  await page.keyboard.press('Escape')
  await page.mouse.click(5, 5)
  await button('Done').click()
  await toastSays('Closed: by itself')
})

test('a dialog that is always light is light in the dark theme', async () => {
  await open('?section=messages&theme=dark')
  for (const [type, colour] of [
    ['preferences', 'rgb(255, 255, 255)'],
    ['rename-person', 'rgb(46, 38, 57)'],
  ] as const) {
    await button(type).click()
    const ground = await page.getByTestId('dialog').evaluate(dialog => getComputedStyle(dialog).backgroundColor)
    expect(ground).toBe(colour)
    await page.keyboard.press('Escape')
    await page.getByTestId('dialog').waitFor({ state: 'detached' })
  }
})

test('a menu is used with the keyboard', async () => {
  await open('?section=menus')
  await button('Filters').press('Enter')
  const menu = page.getByRole('menu', { name: 'Filters' })
  await menu.waitFor()
  expect(await faults()).toEqual([])

  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter') // the menu stays open for check boxes
  await menu.getByRole('menuitemcheckbox', { name: 'Tagged', checked: false }).waitFor()
  await page.keyboard.press('Escape')
  await menu.waitFor({ state: 'detached' })
  await expect.poll(() => button('Filters').evaluate(opener => opener === document.activeElement)).toBe(true)

  await page.getByTestId('bordered-year').click()
  // Typing digits moves to the entry that begins with them, and Enter then takes it.
  await page.keyboard.type('2010')
  await page.keyboard.press('Enter')
  await page.getByTestId('bordered-year-current').filter({ hasText: '2010' }).waitFor()
})

test('a menu in a menu closes alone', async () => {
  await open('?section=menus')
  await button('Filters').click()
  const year = page.getByTestId('inner-year')
  // Goes down until the inner menu's button has the focus. The limit of 20 presses ends the loop
  // if it is never reached.
  for (let press = 0; press < 20 && !(await hasFocus(year)); press++) await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  const entry = page.getByRole('menuitemradio', { name: '2010' })
  await entry.waitFor()
  await page.keyboard.press('Escape')
  await entry.waitFor({ state: 'detached' })
  // This click works only if the outer menu has survived the Escape that closed the inner one.
  await year.click()
  await entry.click()
  await page.getByTestId('inner-year-current').filter({ hasText: '2010' }).waitFor()
  await page.keyboard.press('Escape')
  await year.waitFor({ state: 'detached' })
})

test('a text field in a menu takes letters, and leads on to the entries', async () => {
  await open('?section=menus')
  await button('People').click()
  const name = page.getByPlaceholder('Name')
  await name.click()
  // The space and the letters would choose or search entries in the menu if the field did not keep
  // them.
  await page.keyboard.type('an a')
  expect(await name.inputValue()).toBe('an a')
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => hasFocus(page.getByRole('menuitem', { name: 'Anna' }))).toBe(true)
})

test('screen readers hear which suggestion Enter takes', async () => {
  await open('?section=pieces')
  const field = page.getByRole('combobox', { name: 'Shoot type' })
  await field.click()
  // Gives the text of the option that the field points to for screen readers, or false if there is
  // none.
  const named = () =>
    field.evaluate(({ ariaActiveDescendantElement: option }) => option?.role === 'option' && option.textContent)
  const first = await named()
  await page.keyboard.press('ArrowDown')
  await expect.poll(named).not.toBe(first)
  const second = await named()
  await page.keyboard.press('Enter')
  // The value has to be the option announced last, not the one marked at first.
  await expect.poll(() => field.inputValue()).toBe(second)
})

test('a menu with little room shows its first entry, and scrolls to its last', async () => {
  await page.setViewportSize({ width: 900, height: 560 })
  try {
    await open('?section=menus')
    await button('Filters').click()
    const menu = page.getByRole('menu', { name: 'Filters' })
    await menu.waitFor()
    // A top edge below 0 would put the first entry out of reach above the window.
    await expect.poll(async () => (await menu.boundingBox())!.y).toBeGreaterThanOrEqual(0)
    await menu.getByRole('menuitem', { name: 'Clear all' }).click()
    await menu.waitFor({ state: 'detached' })
  } finally {
    // The page is shared, so the size has to go back to normal even if the test fails.
    await page.setViewportSize({ width: 1400, height: 900 })
  }
})

test('a tooltip comes when the pointer rests, and goes with Escape until the pointer has left', async () => {
  await open('?section=buttons')
  const tooltip = page.getByRole('tooltip')
  await button('Tooltip above').hover()
  await tooltip.filter({ hasText: 'Shown above' }).waitFor()
  await page.keyboard.press('Escape')
  await tooltip.waitFor({ state: 'detached' })
  // The pointer has to leave first, because Escape keeps the tooltip away for as long as the
  // pointer rests there.
  await page.mouse.move(0, 0)
  await button('Tooltip above').hover()
  await tooltip.waitFor()
})

test('a film that does not come says so, and can be asked for again', async () => {
  await open('?section=pictures')
  await button('Watch the video').click()
  await toastSays('Check your internet connection')
  // The button is back after the failure, so that the film can be requested anew.
  await button('Watch the video').waitFor()
})
