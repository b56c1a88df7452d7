import { chmod, cp, rename } from 'node:fs/promises'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import type { DriveResource } from '../contract.ts'
import { Events } from '../events.ts'
import { Drives } from './drives.ts'
import { findDrives } from './findDrives.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())
const { platform } = process
afterEach(() => {
  Object.defineProperty(process, 'platform', { value: platform })
  vi.useRealTimers()
})

test('drives stay known while the system cannot list them', async () => {
  const disk = { id: 'disk' } as DriveResource
  const answers = [async () => [disk], async () => [], async () => Promise.reject(new Error('df failed'))]
  const drives = new Drives(new Events(), () => answers.shift()!())
  for (let look = 1; look <= 3; look++) expect(await drives.list()).toEqual([disk])
})

test('a new card is announced even if somebody has just listed the drives', async () => {
  const at = (mount_point: string) => ({ id: mount_point, attributes: { mount_point } }) as DriveResource
  const answers = [[at('/')], [at('/')], [at('/'), at('/EOS')], [at('/'), at('/EOS')]]
  const events = new Events()
  const told = vi.spyOn(events, 'send')
  const drives = new Drives(events, async () => answers.shift()!)
  await drives.pretend([])
  await drives.list()
  await drives.pretend([])
  expect(told.mock.calls).toEqual([['drive_mounted', { data: expect.objectContaining({ id: '/EOS' }) }]])
})

test.each([
  ['win32', 'C:\\', 'E:\\', 'F:\\'],
  ['darwin', '/', '/Volumes/NIKON Z 6', '/Volumes/NIKON Z 6 1'],
  ['linux', '/', '/media/NIKON Z 6', '/media/NIKON Z 61'],
])(
  'on %s, a card that comes during the first listing is announced once a page listens',
  async (platform, disk, ...cards) => {
    const [early, late] = cards as [string, string]
    const mounted = new Set([disk, early])
    vi.doMock('node:fs/promises', async original => ({
      ...(await original<object>()),
      readFile: async () => Array.from(mounted, mount => `/dev/sd ${mount.replaceAll(' ', '\\040')} vfat`).join('\n'),
      readdir: async () => Array.from(mounted, mount => mount.split('/')[2]).filter(Boolean),
      stat: async (mount: string) => (mounted.has(mount) ? { dev: 1 } : Promise.reject(new Error('not mounted'))),
    }))
    vi.resetModules()
    const { Drives } = await import('./drives.ts')
    vi.doUnmock('node:fs/promises')
    Object.defineProperty(process, 'platform', { value: platform })
    vi.useFakeTimers()

    const events = new Events()
    const told = vi.spyOn(events, 'send')
    const listings: ((found: DriveResource[]) => void)[] = []
    const finishListing = () => {
      const found = Array.from(mounted, mount_point => ({ id: mount_point, attributes: { mount_point } }))
      listings.shift()!(found as DriveResource[])
    }
    new Drives(events, () => new Promise(done => listings.push(done))).watch()
    await vi.waitUntil(() => listings.length)
    mounted.add(late)
    finishListing()
    await vi.advanceTimersByTimeAsync(5000)
    expect(listings, 'nobody would hear of it yet').toEqual([])
    events.openings = 1
    await vi.advanceTimersByTimeAsync(1000)
    finishListing()
    await vi.waitUntil(() => told.mock.calls.length)
    expect(told.mock.calls).toEqual([['drive_mounted', { data: expect.objectContaining({ id: late }) }]])
  },
)

test("the volumes of a Mac's own disk are one drive", async () => {
  const mounts = ['/', '/System/Volumes/Data', '/System/Volumes/VM', '/Volumes/Archive']
  vi.doMock('systeminformation', () => ({
    blockDevices: async () => [],
    fsSize: async () => mounts.map((mount, at) => ({ fs: `/dev/disk3s${at}`, mount, size: 1, available: 1 })),
  }))
  const found = await findDrives()
  expect(found.map(({ attributes }) => attributes.mount_point)).toEqual(['/', '/Volumes/Archive'])
})

test("a card in a Mac's slot is a memory card, and a Thunderbolt disk is external", async () => {
  await engine.write({ 'EOS/DCIM/A.JPG': {}, diskutil: '#!/bin/sh\ncat "$(dirname "$0")/answer"' })
  const disk = (at: number, mount: string, system: string, protocol: string, location: string, media: string) => `
   Device Identifier:         disk${at}s1
   Device Node:               /dev/disk${at}s1
   Volume Name:               ${mount.split('/').at(-1)}
   Mount Point:               ${mount}
   File System Personality:   ${system}
   Protocol:                  ${protocol}
   Disk Size:                 64.1 GB (64084770816 Bytes) (exactly 125165568 512-Byte-Units)
   Device Location:           ${location}
   Removable Media:           ${media}
   Solid State:               Yes
`
  const card = `${engine.photographs}/EOS`
  await engine.write({
    answer: [
      disk(3, '/', 'APFS', 'Apple Fabric', 'Internal', 'Fixed'),
      disk(4, card, 'ExFAT', 'Secure Digital', 'Internal', 'Removable'),
      disk(5, '/Volumes/Fast', 'APFS', 'PCI-Express', 'External', 'Fixed'),
      disk(6, '/Volumes/Installer', 'HFS+', 'Disk Image', 'External', 'Removable'),
    ].join('\n**********\n'),
  })
  await chmod(`${engine.photographs}/diskutil`, 0o755)
  vi.stubEnv('PATH', `${engine.photographs}:${process.env.PATH}`)
  const { blockDevices } = await import('systeminformation/darwin')
  const mounts = ['/', card, '/Volumes/Fast', '/Volumes/Installer']
  vi.doMock('systeminformation', () => ({
    blockDevices,
    fsSize: async () => mounts.map((mount, at) => ({ fs: `/dev/disk${at + 3}s1`, mount, size: 1, available: 1 })),
  }))
  const found = await findDrives('darwin')
  vi.unstubAllEnvs()
  expect(found.map(({ attributes }) => [attributes.drive_type, attributes.internal])).toEqual([
    ['SolidState', true],
    ['DigitalCard', false],
    ['SolidState', false],
    ['SolidState', true],
  ])
})

test('on Windows a USB disk is external, although the system calls it a fixed one', async () => {
  const letters = ['C:', 'F:']
  vi.doMock('systeminformation', () => ({
    blockDevices: async () =>
      letters.map((mount, at) => ({
        mount,
        device: `disk${at}`,
        protocol: '',
        fsType: 'ntfs',
        label: ['', 'Backup'][at],
      })),
    fsSize: async () => letters.map(mount => ({ fs: mount, mount, size: 1, available: 1 })),
    diskLayout: async () => ['NVMe', 'USB'].map((interfaceType, at) => ({ device: `disk${at}`, interfaceType })),
  }))
  const found = await findDrives('win32')
  expect(found.map(({ attributes }) => [attributes.mount_point, attributes.mount_name, attributes.internal])).toEqual([
    ['C:\\', '', true],
    ['F:\\', 'Backup', false],
  ])
})

test('a memory card is announced, offered for ingest, and its files are deleted for good', async () => {
  await engine.write({ 'card/DCIM/A.JPG': {} })
  const mount_point = `${engine.photographs}/card`
  const card = {
    type: 'drive',
    id: 'card',
    attributes: { mount_point, name: 'EOS', drive_type: 'DigitalCard', internal: false },
  }
  await engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ drives: [card] }) })
  const mounted = await engine.until(() => engine.heard('drive_mounted')[0])
  expect(mounted.data).toMatchObject({ id: mount_point, attributes: { type: 'DigitalCard', volume_name: 'EOS' } })
  const { body } = await engine.ask('listDrives', { query: { _path: `${mount_point}/DCIM` } })
  expect((body.data as DriveResource).id).toBe('card')

  const data = {
    type: 'project' as const,
    id: '',
    attributes: { path: `${mount_point}/DCIM`, generate_previews: true },
  }
  const copy = `${engine.photographs}/copy`
  await cp(`${mount_point}/DCIM`, copy, { recursive: true, preserveTimestamps: true })
  await engine.scanned((await engine.openProject(copy)).id)
  await rename(copy, `${engine.photographs}/away`)
  expect((await engine.ask('createProject', { body: { data } })).status, 'its copy is away').toBe(409)
  const created = await engine.ask('createProject', { query: { _skip_disk_detect: true }, body: { data } })
  const project = created.body.data.id
  await engine.scanned(project)
  const [image] = await engine.images(project)
  await engine.ask('deleteAsset', { params: { asset: image!.id }, query: { _trash: true } })
  expect(await engine.trash()).toEqual([])

  await engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ drives: [] }) })
  await engine.until(() => engine.heard('drive_unmounted')[0])
})
