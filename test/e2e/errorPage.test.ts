/*
 * Starts the app with an address that has no page behind it and steers its error page through the
 * DevTools port noted in its data folder. What the clicks did is checked in the files the app
 * leaves there, and closing by the processes that remain.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { chromium } from 'playwright-core'
import { expect, test } from 'vitest'
import { closeWindow, launch, processesOf, until } from './app.ts'

test('a page that cannot be loaded says so, tries again, and lets the window close', async () => {
  const data = await mkdtemp(path.join(os.tmpdir(), 'tessary-e2e-'))
  const main = await launch(data, { env: { TESSARY_PAGE_ADDRESS: 'http://tessary.localhost/missing.html' } })
  try {
    const readPort = () => readFile(path.join(data, 'page', 'DevToolsActivePort'), 'utf8').catch(() => '')
    await until(readPort)
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${(await readPort()).split('\n')[0]}`)
    const page = browser.contexts()[0]!.pages()[0]!
    // Playwright dismisses dialogs by itself unless there is a listener, so this empty one leaves
    // them open.
    page.on('dialog', () => {})
    await page.getByRole('heading', { name: 'Something went wrong' }).waitFor()
    await page.getByRole('button', { name: 'Copy Error Details' }).click()
    await page.getByText('Error details copied to clipboard').waitFor()

    await page.getByRole('link', { name: 'support' }).click()
    const recorded = () => readFile(path.join(data, 'recorded.jsonl'), 'utf8').catch(() => '')
    await until(async () => (await recorded()).includes('"https://help.orvelle.example/en/"'))

    // Counts how often the message occurs: two occurrences cut the log into three parts, and 3 - 1
    // gives 2.
    const failures = async () =>
      (await readFile(path.join(data, 'logs', 'main.log'), 'utf8')).split('Failed to load app content').length - 1
    expect(await failures()).toBe(1)
    await page.getByRole('button', { name: 'Retry' }).click()
    await until(async () => (await failures()) === 2)
    await page.getByRole('heading', { name: 'Something went wrong' }).waitFor()

    await closeWindow(page)
    await until(async () => !(await processesOf(data, main.pid)).length)
  } finally {
    // The processes must be gone before their data folder is removed, also when a step above has
    // failed.
    main.kill('SIGKILL')
    await until(async () => !(await processesOf(data, main.pid)).length)
    await rm(data, { recursive: true })
  }
})
