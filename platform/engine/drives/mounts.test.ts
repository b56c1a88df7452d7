import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { startEngine } from '../../../test/engine.ts'

const { platform } = process
afterEach(() => void Object.defineProperty(process, 'platform', { value: platform }))

test.each([
  ['win32', '\\\\nas\\photos\\a', '\\\\NAS\\photos\\b', 'E:\\c', 'C:\\Users\\link', 'C:\\Users\\d'],
  ['darwin', '/Volumes/My NAS/a', '/Volumes/My NAS/b', '/Volumes/My NAS 2/c', '/Users/link', '/Users/d'],
  ['linux', '/mnt/My NAS/a', '/mnt/My NAS/b', '/mnt/My NAS 2/c', '/home/link', '/home/d'],
])('on %s, a drive that hangs is asked one question, and no other drive waits for it', async (platform, ...places) => {
  const mounts = ['/', '/mnt/My\\040NAS', '/mnt/My\\040NAS\\0402'].map(mount => `nas ${mount} nfs`).join('\n')
  vi.doMock('node:fs', () => ({
    readFileSync: () => mounts,
    lstatSync: (path: string) => ({ isSymbolicLink: () => path === '/home/link' }),
    readlinkSync: () => places[0],
  }))
  vi.doMock('node:os', () => ({ homedir: () => (platform === 'win32' ? 'C:\\Users' : '/home') }))
  vi.resetModules()
  const { askDrive } = await import('./mounts.ts')
  Object.defineProperty(process, 'platform', { value: platform })

  const [first, second, other, link, own] = places as [string, string, string, string, string]
  const asked: string[] = []
  const ask = (place: string, answer = Promise.resolve()) =>
    askDrive(place, () => {
      asked.push(place)
      return answer
    })
  for (const place of [first, second, link]) void ask(place, new Promise(() => {}))
  await Promise.all([other, own].map(place => ask(place)))
  // Only Linux tells without a question where the link leads.
  expect(asked).toEqual([first, platform === 'linux' ? [] : link, other, own].flat())
})

test.skipIf(platform === 'win32')('a folder opens although the system cannot list its drives', async () => {
  const programs = await mkdtemp(join(tmpdir(), 'programs-'))
  for (const name of ['lsblk', 'df'])
    await writeFile(join(programs, name), '#!/bin/sh\nwhile [ -e "$0" ]; do sleep 0.1; done', { mode: 0o755 })
  const engine = await startEngine({ PATH: `${programs}:${process.env.PATH}` })
  await engine.write({ 'A.JPG': {} })
  await engine.scanned((await engine.openProject()).id)
  await engine.end()
  await rm(programs, { recursive: true })
})
