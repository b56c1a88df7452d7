/*
 * Checks what the shell offers to the page: ids and run records, the wake lock, crash reports,
 * file transfers, the upload of logs and the clearing of caches. The tests share one app and one
 * data folder, beside two small servers: one collects crash reports, the other listens on the
 * engine's port at another address and counts the requests that reach it. They run in the written
 * order, and the last one restarts the app and removes a file that an earlier one reads, so it has
 * to stay last.
 */
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type {} from '../../src/shell/api.ts'
import { findFreePort } from '../freePort.ts'
import { type App, startApp, until } from './app.ts'

let data: string
let app: App
const reports: string[] = []
/**
 * The body is read to its end before it is stored, so a report in the list is complete and can be
 * parsed.
 */
const makers = createServer(async (request, response) => {
  reports.push(await text(request))
  response.end()
})
const stranger = { heard: 0 }
const onOtherAddress = createServer((_, response) => {
  stranger.heard++
  response.end('{"data":[]}')
})
beforeAll(async () => {
  data = await mkdtemp(path.join(os.tmpdir(), 'tessary-e2e-'))
  // Port 0 lets the system choose a free port, so the number can be read only after the server
  // listens.
  makers.listen(0, '127.0.0.1')
  await once(makers, 'listening')
  const { port } = makers.address() as AddressInfo
  const enginePort = await findFreePort()
  // An error event without a listener would be thrown and end the run, hence the empty handler.
  onOtherAddress.on('error', () => {}).listen(enginePort, '::1') // fails on machines without IPv6
  const env = { CRASH_REPORT_ADDRESS: `http://127.0.0.1:${port}`, QUORRIN_PORT: String(enginePort) }
  app = await startApp({ data, env })
})
afterAll(async () => {
  // If the start failed there is no app, and the optional call lets the rest of the cleanup go on.
  await app?.end()
  makers.close()
  onOtherAddress.close()
  await rm(data, { recursive: true, force: true, maxRetries: 5 })
})

test('only the engine is asked, though another user answers on its port too', () => {
  expect(stranger.heard).toBe(0)
})

test('the page learns of the installation and the machine', async () => {
  const known = await app.page.evaluate(async () => {
    const { getInstallId, runManager, systemInfoHelper, fileHelper } = tessaryApi
    // Two requests at once must agree on one id, the one in installId.txt, even if both find that
    // none exists yet.
    const ids = await Promise.all([getInstallId(), getInstallId()])
    const before = await runManager.isFirstRunForVersion('2.0.0')
    // Both versions are noted at the same time. If one write replaced the other, an entry would be
    // missing from runInformation.json below.
    await Promise.all([runManager.notifyVersionHasRun('1.0.0'), runManager.notifyVersionHasRun('2.0.0')])
    const { total } = await systemInfoHelper.systemInfo.mem()
    const [error, apps] = await fileHelper.getInstalledPhotoApps()
    return { ids, before, after: await runManager.isFirstRunForVersion('2.0.0'), total, error, apps }
  })
  expect(known).toMatchObject({ before: true, after: false, total: os.totalmem(), error: null })
  expect(known.apps).toBeInstanceOf(Array)
  const id = await readFile(path.join(data, 'installId.txt'), 'utf8')
  expect(known.ids).toEqual([id, id])
  expect(JSON.parse(await readFile(path.join(data, 'runInformation.json'), 'utf8'))).toEqual({
    '1.0.0': true,
    '2.0.0': true,
  })
})

test('the page may keep the computer awake', async () => {
  // A wake lock is not released as long as it is held, so false means that the request was
  // granted.
  expect(await app.page.evaluate(async () => (await navigator.wakeLock.request()).released)).toBe(false)
})

test('the makers hear of a failure of the page, and of no secret', async () => {
  await app.page.evaluate(() => {
    // The timer lets the error go uncaught in the page. Thrown directly, it would only reject this
    // evaluate call.
    setTimeout(() => {
      throw new Error('The token=abc.def-1 was refused')
    })
  })
  await until(() => reports.length)
  const { message, release, extra } = JSON.parse(reports[0]!)
  expect([message, release]).toEqual(['Error: The token=[REDACTED] was refused', '1.0.0'])
  expect(extra.state.user.user.id).toBeTruthy()
  // The whole report is searched, because the state sent with it could hold the token or the mail
  // address outside the message.
  expect(reports[0]).not.toMatch(/abc\.def|test@example\.com/)
})

test('the page copies files, hears of each photograph, and can stop', async () => {
  const card = path.join(data, 'card')
  await mkdir(card)
  // The numbers run from 10 to 21, all with two digits, so the alphabetical order of the names is
  // also the order of the transfers. The comparison with the folder below needs this.
  const names = Array.from({ length: 12 }, (_, index) => `IMG_${index + 10}.jpg`)
  for (const name of names) await writeFile(path.join(card, name), name)
  const transfers = names.map(name => ({
    ...{ assetId: name, type: 'jpg', isRootAssetFile: true },
    ...{ origin: path.join(card, name), destination: path.join(data, 'shoot', name) },
  }))
  const { counts, results } = await app.page.evaluate(async transfers => {
    const counts: number[] = []
    // Does nothing until subscribeToAbort puts the real cancel function in its place.
    let stop = () => {}
    const results = await tessaryApi.fileSystem.transferFiles(transfers, 'copy', {
      operationChunkSize: 1,
      subscribeToAbort: cancel => {
        stop = cancel
      },
      onProgress({ count }) {
        counts.push(count)
        if (count === 3) stop()
      },
    })
    return { counts, results: results.map(result => (result.type === 'failure' ? result.error : 'copied')) }
  }, transfers)
  // The stop is asked for at the third file, but a file already under way may still arrive, so the
  // number is measured and not fixed. With 4 copied, the counts must be 1, 2, 3, 4 and the folder
  // must hold IMG_10 to IMG_13.
  const copied = results.filter(result => result === 'copied').length
  expect(counts).toEqual(Array.from({ length: copied }, (_, index) => index + 1))
  expect(await readdir(path.join(data, 'shoot'))).toEqual(names.slice(0, copied))
  expect(copied).toBeGreaterThanOrEqual(3)
  // The last file was not copied, yet it has a result: a failure that names the cancellation.
  expect(results.at(-1)).toBe('cancelled')
})

test('logs reach the support', async () => {
  const arrived = await app.page.evaluate(async cloud => {
    const answer = await fetch(`${cloud}/api/support-packs/upload-url?filename=logs`)
    const { data } = await answer.json()
    return new Promise(resolve => {
      // The listener comes before the message, since an outcome that arrived without a listener
      // would be lost.
      tessaryApi.messages.on('support-pack-lite-upload-finished', (_, success) => resolve(success))
      const signedS3Url = data.attributes['upload-url']
      tessaryApi.messages.send('do-support-pack-lite-upload', { signedS3Url, silent: false })
    })
  }, app.cloud)
  expect(arrived).toBe(true)
  expect(await readdir(path.join(data, 'cloud/support-packs'))).toHaveLength(1)
})

test('clearing the caches keeps projects and accounts, and starts again', async () => {
  // Splitting gives one part more than there are matches, so a log with one start yields 2. Only
  // the growth is compared.
  const starts = async () =>
    (await readFile(path.join(data, 'logs/main.log'), 'utf8')).split('Orvelle Tessary v').length
  await mkdir(path.join(data, 'previewCache/1'), { recursive: true })
  await writeFile(path.join(data, 'previewCache/1/a.jpg'), '')
  const before = await starts()
  const accounts = await readFile(path.join(data, 'cloud/cloud.db'))
  await app.page.evaluate(() => tessaryApi.messages.send('clear-app-data-cache'))
  await until(async () => (await starts()) > before, 'It does not start again')
  const left = await readdir(data)
  expect(left).toEqual(expect.arrayContaining(['cloud', 'data.db', 'lock']))
  expect(left).not.toContain('runInformation.json')
  // The cached file is gone, but the folder that held it is there.
  expect(await readdir(path.join(data, 'previewCache/1'))).toEqual([])
  expect((await readFile(path.join(data, 'cloud/cloud.db'))).equals(accounts)).toBe(true)
})
