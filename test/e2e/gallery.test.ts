import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { AxeBuilder } from '@axe-core/playwright'
import { type Browser, chromium, type Page } from 'playwright-core'
import { build, type PreviewServer, preview } from 'vite'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'

/** Every control of the interface kit, built for development so that React reports its complaints. */
let folder: string
let server: PreviewServer
let browser: Browser
let page: Page
const complaints: string[] = []

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'gallery-'))
  process.env.NODE_ENV = 'development'
  await build({
    logLevel: 'error',
    mode: 'development',
    build: { outDir: folder, minify: false, rolldownOptions: { input: resolve('src/ui/gallery/index.html') } },
  })
  server = await preview({ logLevel: 'error', build: { outDir: folder }, preview: { port: 0, host: '127.0.0.1' } })
  browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
})
afterAll(async () => {
  await browser?.close()
  await server?.close()
  await rm(folder, { recursive: true, force: true })
})

beforeEach(async () => {
  const context = await browser.newContext({ viewport: { width: 1400, height: 900 } })
  page = await context.newPage()
  page.on('pageerror', error => complaints.push(error.message))
  page.on('console', message => message.type() === 'error' && complaints.push(message.text()))
})
afterEach(async () => {
  await page.context().close()
  expect(complaints.splice(0)).toEqual([])
})

const open = async (choice = '') => {
  await page.goto(`${server.resolvedUrls!.local[0]}ui/gallery/index.html${choice}`)
  await page.getByRole('heading', { level: 1 }).waitFor()
}
const faults = async () => {
  const { violations } = await new AxeBuilder({ page }).disableRules(['color-contrast']).analyze()
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
}

test.each(['en-US', 'en-GB', 'de', 'es'])('all controls are accessible in %s', async locale => {
  await open(`?theme=${locale === 'de' ? 'dark' : 'light'}&locale=${locale}`)
  expect(await faults()).toEqual([])
})
