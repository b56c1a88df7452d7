/*
 * Signs a new account in along two routes: through a separately launched Chromium, and through the
 * form in the program's own window. On the browser route, `onAccountPage` waits for the address
 * the program recorded, works on that page, and starts the program again with the link found
 * there. The first test then starts once more on the same data folder with the cloud unreachable,
 * which can only succeed if the sign-in was kept on disk.
 */
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { test } from 'vitest'
import { createAccount, setSwitches } from '../../platform/cloud/testing.ts'
import { findBrowser } from '../../platform/runtime/browser.ts'
import { makeShoot } from '../shoot.ts'
import { type App, closeWindow, launch, routeOf, startApp, until } from './app.ts'

const anna = { email: 'anna@example.com', password: 'sheep over hedges' }

test('a newcomer creates an account in the browser, and is back at the folder the program was opened with', async () => {
  const data = await mkdtemp(join(tmpdir(), 'tessary-sign-in-'))
  const folder = await makeShoot({ count: 3, size: 600 })
  try {
    await using app = await startApp({ data, folder, signedOut: true })
    await app.page.getByRole('button', { name: 'Sign in with browser' }).click()
    await onAccountPage(app, async page => {
      await page.getByLabel('E-mail').fill(anna.email)
      await page.getByLabel('Password').fill(anna.password)
      await page.getByRole('button', { name: 'Create an account' }).click()
    })
    await app.page.getByTestId('active-image-name').waitFor()
    // Both starts use the same data folder, so the first run has to be over before the second
    // begins.
    await closeWindow(app.page)
    await app.gone()

    // The next start needs no network.
    setSwitches(join(data, 'cloud'), { unreachable: true })
    await using again = await startApp({ data, folder })
    await again.page.getByTestId('active-image-name').waitFor()
  } finally {
    // Both `await using` programs are disposed of when the `try` block ends, so the folder is
    // removed after them.
    await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
})

test('whoever has no browser gets a form, which tells what is wrong and signs in', async () => {
  await using app = await startApp({ signedOut: true })
  const { page } = app
  await createAccount(app.cloud!, anna)
  // Rounds two and three can only begin if the browser button can be clicked again after the link
  // of the round before.
  for (const _ of [1, 2, 3]) {
    await page.getByRole('button', { name: 'Sign in with browser' }).click()
    await page.getByTestId('additional-link').click()
  }
  const submit = page.getByTestId('login-button')
  await submit.click()
  await page.getByText('Email is required').waitFor()
  await page.getByPlaceholder('Email').fill(anna.email)
  await page.getByPlaceholder('Password').fill('wrong')
  await submit.click()
  await page.getByText('Either the email or password, or both, are incorrect.').waitFor()

  await page.getByTestId('reset-password-button').click()
  await page.getByTestId('reset-password-email').fill(anna.email)
  await page.getByTestId('reset-password-submit').click()
  await page.getByText('No email can be sent from here').waitFor()
  await page.keyboard.press('Escape')

  // The address is still filled in from the rejected attempt, so replacing the password is enough.
  await page.getByPlaceholder('Password').fill(anna.password)
  await submit.click()
  await until(async () => (await routeOf(page)) === '/project/new/source')
})

/** Opens the page that the application would show in the system's browser, and follows its last link. */
async function onAccountPage(app: App, act: (page: Page) => Promise<void>): Promise<void> {
  // Entries without arguments are passed over by `?.`, and the first address on the test's cloud
  // wins.
  const opened = async () => (await app.recorded()).find(({ args }) => args[0]?.startsWith(app.cloud!))
  await until(opened)
  const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] })
  try {
    const page = await browser.newPage()
    await page.goto((await opened())!.args[0]!)
    await act(page)
    const link = await page.getByRole('link', { name: 'Open Orvelle Tessary' }).getAttribute('href')
    // The second process is expected to exit by itself; the result shows in the window of the
    // first one.
    const second = await launch(app.data, { args: [link!] })
    await once(second, 'exit')
  } finally {
    await browser.close()
  }
}
