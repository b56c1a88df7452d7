import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { type App, closeWindow, routeOf, startApp, until } from './app.ts'

let data: string
beforeEach(async () => {
  data = await mkdtemp(join(tmpdir(), 'newcomer-'))
})
afterEach(() => rm(data, { recursive: true, force: true, maxRetries: 5 }))

/** Waits until the page of a step can be used, then presses the keys. */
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
  const done = (task: string) => page.getByTestId(`onboarding-checklist-row-${task}`).getAttribute('data-complete')
  const name = () => page.getByTestId('active-image-name').textContent()
  await page.getByTestId('onboarding-checklist-panel').waitFor()
  const before = await name()

  const question = page.getByRole('dialog', { name: 'How did your last project go' })
  await page.evaluate(ask)
  await question.waitFor()
  for (const key of ['ArrowDown', '4']) await page.keyboard.press(key)
  await page.keyboard.press('Escape')
  await question.waitFor({ state: 'detached' })
  expect([await name(), await done('changePhoto'), await done('rateWithShortcut')]).toEqual([before, 'false', 'false'])

  await page.keyboard.press('ArrowDown')
  await expect.poll(() => done('changePhoto')).toBe('true')
  expect(await name()).not.toBe(before)
  await page.keyboard.press('4')
  await expect.poll(() => done('rateWithShortcut')).toBe('true')
  await page.getByTestId('onboarding-checklist-close').click()
  await page.getByTestId('onboarding-checklist-panel').waitFor({ state: 'detached' })
  await page.getByTestId('checklist-button').getByText('3').waitFor()
})

test('the film about AI presets plays and winds, its end starts the training, and it does not come again', async () => {
  await using app = await startApp({ data, folder: await makeShoot({ count: 24, size: 800 }) })
  const { page } = app
  const film = page.locator('video')
  const played = () => film.evaluate((video: HTMLVideoElement) => video.currentTime)
  const stand = () =>
    film.evaluate(({ currentTime, paused }: HTMLVideoElement) => ({ seconds: Math.round(currentTime), paused }))
  await page.getByTestId('active-image-name').waitFor()
  await page.evaluate(armFilm)
  await expect.poll(played).toBeGreaterThan(1) // keys pressed earlier would go to the photographs
  await page.getByRole('button', { name: 'Pause' }).click()
  const wind = async (key: string, times: number) => {
    for (let press = 0; press < times; press++) await page.getByRole('slider').press(key)
  }
  await wind('ArrowLeft', 6)
  await wind('ArrowRight', 2)
  await page.getByText('It learns your style').waitFor()
  await expect.poll(stand).toEqual({ seconds: 10, paused: true })
  await wind('ArrowRight', 4)
  await page.getByRole('button', { name: 'Next' }).click()
  await page.getByText('Scanning for images').waitFor()
  await page.keyboard.press('Escape')
  await film.waitFor({ state: 'detached' })
  expect(await page.evaluate(hasSeenFilm)).toBe(true)
})

type Page = { dt: { store: AppStore } }
/** Shows the film that comes with the third shoot if there are catalogs to learn from. */
const armFilm = () =>
  void (globalThis as unknown as Page).dt.store.dispatch({
    type: 'profiles/setShouldShowExperiencedUserEditOptOutVideo',
    payload: true,
  })
function hasSeenFilm(): boolean {
  const { profiles } = (globalThis as unknown as Page).dt.store.getState()
  return profiles.hasSeenExperiencedUserEditOptOutVideo && !profiles.shouldShowExperiencedUserEditOptOutVideo
}

/** Asks the question that comes after half a minute in another program. */
function ask(): void {
  ;(globalThis as unknown as { dt: { setFeedbackQuestion(id: string): void } }).dt.setFeedbackQuestion('last-project')
}

test('a tip that counts down does not have the window drawn all the time', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12 }) })
  const ring = app.page.locator('[data-testid^="active-prompt"] circle[stroke-dasharray]')
  const left = () => ring.evaluate(circle => Number.parseFloat(getComputedStyle(circle).strokeDashoffset))
  const before = await left()
  await expect.poll(left).toBeLessThan(before - 1)
  const free = await app.page.evaluate(async () => {
    let running = document.getAnimations()
    // An animation that has just begun may still be stopped in the next frames.
    for (let frame = 0; frame < 10; frame++) {
      await new Promise(requestAnimationFrame)
      running = running.filter(
        ({ effect, playState }) => playState === 'running' && Number(effect?.getComputedTiming().endTime) > 5000,
      )
    }
    return running.length
  })
  expect(free).toBe(0)
})
