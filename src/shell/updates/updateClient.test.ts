/*
 * Runs the real update client against a small HTTP server on this computer, with real archives and
 * signatures, while quitting, relaunching and the folder of versions are replaced. A test uses
 * offer to publish a feed and an archive, then lets the client check, download and perhaps
 * install, and looks at the first event and at what is left in the folder. The client is one
 * shared object whose feed, offer and downloaded version carry over, so the order of the tests
 * matters: the refused downloads must run before one succeeds.
 */
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createSigner } from '../../../platform/cloud/signing.ts'

/**
 * Hoisted because the mock factory below needs it before the ordinary constants exist. The process
 * id keeps parallel runs apart.
 */
const folder = vi.hoisted(() => `${process.env.TMPDIR ?? '/tmp'}/tessary-versions-${process.pid}`)
vi.mock('../versions.ts', async original => ({ ...(await original<object>()), versionsFolder: folder }))
vi.mock('../quit.ts', () => ({ letUpdateQuit: vi.fn() }))
vi.mock('../runtime.ts', () => ({ runtime: { relaunch: vi.fn(), quit: vi.fn() } }))
const { updateClient } = await import('./updateClient.ts')
const { runtime } = await import('../runtime.ts')

const files = new Map<string, Buffer | string>()
const server = createServer((request, response) => {
  const file = files.get(request.url!)
  response.writeHead(file ? 200 : 404).end(file)
})
let archive: Buffer
const signerOf = (name: string) => createSigner(mkdtempSync(path.join(os.tmpdir(), `tessary-${name}-`)))
const maker = signerOf('maker')
beforeAll(async () => {
  // Port 0 lets the system choose a free port, which is known only once the server listens. The
  // client accepts plain HTTP for this host.
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/tessary`
  updateClient.feed = { url, channel: 'latest', key: maker.publicKey }
  const build = mkdtempSync(path.join(os.tmpdir(), 'tessary-build-'))
  // The archive holds 9.0.0 whatever version a test offers, which makes the offer of 9.1.0 a
  // mismatch.
  writeFileSync(path.join(build, 'package.json'), '{"version":"9.0.0"}')
  archive = execFileSync('tar', ['-czf', '-', '-C', build, '.'])
  rmSync(build, { recursive: true })
})
beforeEach(() => mkdirSync(folder, { recursive: true }))
afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true, force: true })
})

function offer(version: string, content = archive, { signFeed } = maker): void {
  // Checksum and size describe the intact archive, not the content that is served, so altered
  // content contradicts the signed feed.
  const sha512 = createHash('sha512').update(archive).digest('base64')
  const file = { url: 'build.tar.gz', sha512, size: archive.length }
  const feed = signFeed({ version, files: [file], path: file.url, sha512, releaseDate: '' })
  // The client asks for the "-mac" name on macOS and for the other elsewhere.
  for (const name of ['latest.yml', 'latest-mac.yml']) files.set(`/tessary/${name}`, JSON.stringify(feed))
  files.set('/tessary/build.tar.gz', content)
}
/** Resolves with the first event. */
const outcome = () =>
  new Promise(resolve => {
    // Drops the listeners of the previous test, whose promise is already settled.
    updateClient.removeAllListeners()
    updateClient
      .on('update-downloaded', ({ version }) => resolve(version))
      .on('error', ({ message }) => resolve(message))
  })

// Zeroing bytes 20 to 23 keeps the length, so only the checksum can notice it. The doubled archive
// is stopped while it arrives, before any checksum is computed.
test.each([
  ['modified on the way', '9.0.0', () => Buffer.from(archive).fill(0, 20, 24), 'The downloaded update is damaged'],
  ['incomplete', '9.0.0', () => archive.subarray(0, -10), 'The downloaded update is damaged'],
  [
    'larger than announced',
    '9.0.0',
    () => Buffer.concat([archive, archive]),
    'The update is larger than its feed says',
  ],
  ['of another version than announced', '9.1.0', () => archive, 'The update for 9.1.0 holds 9.0.0'],
])('an update that is %s is not kept and cannot be installed', async (_, version, content, message) => {
  offer(version, content())
  await updateClient.checkForUpdates()
  const result = outcome()
  await updateClient.downloadUpdate()
  expect(await result).toBe(message)
  // The client removes its work folder after a failure too, and nothing was renamed to a ready
  // version.
  expect(readdirSync(folder)).toEqual([])
  await expect(updateClient.quitAndInstall()).rejects.toThrow('no downloaded update')
  expect(runtime.relaunch).not.toHaveBeenCalled()
})

test('an update with another signature is not even downloaded', async () => {
  offer('9.0.0', archive, signerOf('thief'))
  await updateClient.checkForUpdates()
  // Listens before the download starts, because events are not repeated for late listeners.
  const result = outcome()
  await updateClient.downloadUpdate()
  expect(await result).toBe('The update is not signed by its maker')
})

test('a complete update is unpacked and installed when the user agrees', async () => {
  offer('9.0.0')
  await updateClient.checkForUpdates()
  const result = outcome()
  await updateClient.downloadUpdate()
  expect(await result).toBe('9.0.0')
  expect(readdirSync(folder), 'no start takes it yet').toEqual(['9.0.0.ready'])
  await updateClient.quitAndInstall()
  expect(readFileSync(path.join(folder, '9.0.0/package.json'), 'utf8')).toContain('9.0.0')
  expect(runtime.relaunch).toHaveBeenCalledOnce()
  expect(runtime.quit).toHaveBeenCalledOnce()
})

test('an update that an earlier run has downloaded is announced only after the caller has continued', async () => {
  // An empty folder is enough, since the client only asks whether it exists.
  mkdirSync(path.join(folder, '9.3.0.ready'))
  offer('9.3.0')
  await updateClient.checkForUpdates()
  const downloaded = vi.fn()
  updateClient.on('update-downloaded', downloaded)
  // Not awaited yet, so that the next line runs before the client's own pause is over.
  const end = updateClient.downloadUpdate()
  expect(downloaded).not.toHaveBeenCalled()
  await end
  expect(downloaded).toHaveBeenCalledOnce()
})

test('an update that failed to start is not offered again', async () => {
  mkdirSync(path.join(folder, '9.2.0.refused'))
  offer('9.2.0')
  const offered = vi.fn()
  updateClient.on('update-available', offered)
  expect(await updateClient.checkForUpdates()).toEqual({ version: '9.2.0', isPutAside: true })
  expect(offered).not.toHaveBeenCalled()
})

test('updates are refused over a connection that others could change', async () => {
  // The shared client keeps this address, so a test added below would have to set the feed again.
  updateClient.feed = { ...updateClient.feed, url: 'http://downloads.orvelle.example/tessary' }
  const result = outcome()
  await updateClient.checkForUpdates()
  expect(await result).toBe('Updates are not taken from http://downloads.orvelle.example')
})
