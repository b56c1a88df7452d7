/*
 * Runs a copy of the program against an update feed made from the same sources with a higher
 * version number. The feed is written before the start, and the offer is brought up by telling the
 * page that the application is inactive. The update is then held up by a running copy, made to
 * fail, and finally carried out. Since the restarted program is a new process, `lookAtWindow`
 * connects to it afresh through the data folder.
 */
import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { cp, mkdir, mkdtemp, readFile, rename, rm, symlink, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { chromium } from 'playwright-core'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { lastAct, startApp, until } from './app.ts'

const sources = fileURLToPath(new URL('../../', import.meta.url))

test('an update is offered, and after "Restart Now" it shows the same photograph, also when that fails at first', async () => {
  const data = await mkdtemp(path.join(os.tmpdir(), 'tessary-e2e-'))
  const program = path.join(data, 'program')
  // The update works inside the program's folder, as its `versions` directory shows, so the test
  // runs a copy and leaves the sources alone.
  await copyProgram(program)
  await symlink(path.join(sources, 'node_modules'), path.join(program, 'node_modules'))
  await offerUpdate(path.join(data, 'cloud/updates/tessary'), '1.0.1')
  try {
    await using app = await startApp({
      data,
      folder: await makeShoot({ count: 12, size: 1200, broken: true }),
      program: path.join(program, 'src/shell/start.ts'),
      env: { ALLOW_APP_UPDATES: 'true' },
    })
    const { page } = app
    expect(await page.evaluate(() => tessaryApi.app.version)).toBe('1.0.0')
    const name = page.getByTestId('active-image-name')
    await page.keyboard.press('Home')
    const first = await name.textContent()
    // Moving away from the first photograph is needed to tell a restored position from an ordinary
    // start.
    await page.keyboard.press('End')
    await until(async () => (await name.textContent()) !== first)
    const last = await name.textContent()

    const dialog = page.getByTestId('updating-modal')
    await page.evaluate(() => tessaryApi.messages.send('set-app-active-state', { appState: 'inactive' }))
    await dialog.waitFor()
    await page.keyboard.press('Escape')
    // Escape must leave the dialog open. The clock may already have ticked, so both the full two
    // hours and 1:59 are accepted.
    await dialog.getByText('2:00:00').or(dialog.getByText('1:59:')).waitFor()
    const copy = (status: string) =>
      page.evaluate(status => {
        const payload = { id: 'i', projectId: 'p', status }
        Object(globalThis).dt.store.dispatch({ type: 'projects/ingestionStatusUpdated', payload })
      }, status)
    // While a copy seems to run, the button asks for confirmation first. Cancelling leads back to
    // the offer, and "Complete" lifts the obstacle.
    await copy('Copying')
    await dialog.getByTestId('trigger-update').click()
    await page.getByTestId('confirmation-modal-cancel').click()
    await dialog.waitFor()
    await copy('Complete')
    const [ready, away] = ['versions/1.0.1.ready', 'away'].map(name => path.join(program, name))
    // With the prepared version moved away the installation has to fail. Moving it back lets the
    // same button succeed.
    await rename(ready!, away!)
    await dialog.getByTestId('trigger-update').click()
    await dialog.getByTestId('install-failed-message').waitFor()
    await rename(away!, ready!)
    await lastAct(dialog.getByTestId('trigger-update').click())

    // While the program restarts, there may be nothing to connect to. Such a failure becomes null,
    // which differs from the wanted text, so `until` looks again.
    const shown = async () => JSON.stringify(await lookAtWindow(data).catch(() => null))
    await until(async () => (await shown()) === JSON.stringify(['1.0.1', last]), 'The update does not show it')
  } finally {
    await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
})

/** Returns the version of the application that is running with this data, and the photograph it shows. */
async function lookAtWindow(data: string): Promise<(string | null | undefined)[]> {
  // Chromium writes its debugging port into the first line of this file, and a restart may change
  // it, so it is read again for each look.
  const port = (await readFile(path.join(data, 'page/DevToolsActivePort'), 'utf8')).split('\n')[0]
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  try {
    return await browser
      .contexts()[0]!
      .pages()[0]!
      .evaluate(() => [tessaryApi.app.version, document.querySelector('[data-testid=active-image-name]')?.textContent])
  } finally {
    // For a browser joined over CDP this ends the connection and leaves the program running.
    await browser.close()
  }
}

async function copyProgram(to: string): Promise<void> {
  for (const part of ['src', 'platform', 'dist/page', 'package.json'])
    await cp(path.join(sources, part), path.join(to, part), { recursive: true })
}

/** Adds this program to the update feed, with another version number. */
async function offerUpdate(feed: string, version: string): Promise<void> {
  const build = await mkdtemp(path.join(os.tmpdir(), 'tessary-build-'))
  await copyProgram(build)
  const description = JSON.parse(await readFile(path.join(build, 'package.json'), 'utf8'))
  // `version` stands after the spread, so it replaces the one copied from the sources.
  await writeFile(path.join(build, 'package.json'), JSON.stringify({ ...description, version }))
  await mkdir(feed, { recursive: true })
  const archive = path.join(feed, 'build.tar.gz')
  // `-C` with "." stores paths relative to the build, so the temporary folder's name doesn't get
  // into the archive.
  await promisify(execFile)('tar', ['-czf', archive, '-C', build, '.'])
  await rm(build, { recursive: true })
  const content = await readFile(archive)
  // Hash and size describe the finished archive, so they can't be taken before `tar` has ended.
  const sha512 = createHash('sha512').update(content).digest('base64')
  const file = { url: 'build.tar.gz', sha512, size: content.length }
  // JSON is valid YAML as well, so no YAML writer is needed.
  await writeFile(path.join(feed, 'latest.yml'), JSON.stringify({ version, files: [file] }))
}
