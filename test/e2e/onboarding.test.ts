import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { type App, closeWindow, routeOf, startApp, until } from './app.ts'

let data: string
beforeEach(async () => {
  data = await mkdtemp(join(tmpdir(), 'newcomer-'))
})
afterEach(() => rm(data, { recursive: true, force: true, maxRetries: 5 }))

/** Presses keys once the page of the step is there for them. */
async function at({ page }: App, step: string, ...keys: string[]) {
  await until(async () => (await routeOf(page)).endsWith(step), `${step} does not come`)
  await page.locator(`[data-step$="${step}"] main:not([inert])`).waitFor()
  for (const key of keys) await page.keyboard.press(key)
}

test('a newcomer is led to the first shoot by the keyboard alone, goes on after a restart, and is not asked again', async () => {
  {
    await using app = await startApp({ data, isNewcomer: true })
    await at(app, 'welcome', 'Enter')
    await at(app, 'experience', 'ArrowRight', 'Enter')
    await at(app, 'verticals', 'Space', 'Tab', 'Space', 'Enter')
    await at(app, 'desired-culling-solution', 'Shift+Tab')
    await app.page.getByRole('button', { name: 'Previous' }).press('Enter')
    await at(app, 'verticals')
    await closeWindow(app.page)
    await app.gone()
  }
  {
    await using app = await startApp({ data, isNewcomer: true })
    await at(app, 'verticals', 'Space', 'Enter')
    await at(app, 'desired-culling-solution', 'Space')
    await at(app, 'volume', 'ArrowLeft', 'Enter')
    await app.page.getByText('300+ hours').waitFor()
    await at(app, 'benefits', 'Enter')
    await at(app, 'culling/intro', 'Enter')
    await at(app, 'navigate-photos', 'Enter', 'ArrowDown')
    await app.page.locator('main [data-photograph="photo-4"]').last().waitFor()
    await at(app, 'navigate-photos', 'Enter')
    await at(app, 'navigate-scenes', 'ArrowRight', 'Enter')
    await at(app, 'rate-photos', '3')
    await app.page.getByLabel('Metadata').and(app.page.locator('[aria-description^="3 "]')).waitFor()
    await at(app, 'rate-photos', 'Enter')
    await at(app, 'culling/complete', 'Enter')
    await at(app, 'feature-summary', 'Enter')
    await at(app, 'data-collection', 'Enter')
    await until(async () => (await routeOf(app.page)).startsWith('/project/new'))
    await closeWindow(app.page)
    await app.gone()
  }
  await using app = await startApp({ data, isNewcomer: true })
  expect(await routeOf(app.page)).toMatch('/project/new')
})

test('the checklist ticks what the keys have really done; behind a question no key reaches the photographs', async () => {
  await using app = await startApp({ data, isNewcomer: true, folder: await makeShoot({ count: 24, size: 800 }) })
  const { page } = app
  const done = (task: string) => page.getByTestId(`onboarding-checklist-row-${task}`).locator('svg').count()
  const name = () => page.getByTestId('active-image-name').textContent()
  await page.getByTestId('onboarding-checklist-panel').waitFor()
  const before = await name()

  const question = page.getByRole('dialog', { name: 'How did your last project go' })
  await page.evaluate(ask)
  await question.waitFor()
  for (const key of ['ArrowDown', '4']) await page.keyboard.press(key)
  await page.keyboard.press('Escape')
  await question.waitFor({ state: 'detached' })
  expect([await name(), await done('changePhoto'), await done('rateWithShortcut')]).toEqual([before, 0, 0])

  await page.keyboard.press('ArrowDown')
  await expect.poll(() => done('changePhoto')).toBe(1)
  expect(await name()).not.toBe(before)
  await page.keyboard.press('4')
  await expect.poll(() => done('rateWithShortcut')).toBe(1)
  await page.getByTestId('onboarding-checklist-close').click()
  await page.getByTestId('onboarding-checklist-panel').waitFor({ state: 'detached' })
  await page.getByTestId('checklist-button').getByText('3').waitFor()
})

/** As after half a minute in another program. */
function ask(): void {
  ;(globalThis as unknown as { dt: { setFeedbackQuestion(id: string): void } }).dt.setFeedbackQuestion('last-project')
}
