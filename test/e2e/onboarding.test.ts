import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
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
