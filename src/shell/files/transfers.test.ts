import { chmod, link, mkdir, mkdtemp, readdir, readFile, rm, stat, symlink, utimes, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import type { FileTransfer } from '../channels.ts'
import { driveTasks } from '../helpers/driveTasks.ts'
import { receiveMessage } from '../messages.ts'
import { store } from '../store.ts'
import { transferFiles } from './transfers.ts'

vi.mock('../helpers/helpers.ts', () => ({
  onDrive: (name: keyof typeof driveTasks, ...args: never[]) =>
    (driveTasks[name] as (...args: never[]) => unknown)(...args),
}))
vi.mock('../support/log.ts', () => ({ log: { info() {}, error() {}, debug() {} } }))
/** The names in the destination folder just before the last copy got its own. */
const meanwhile = vi.hoisted(() => ({ names: [] as string[] }))
/** The drive with the folder "out" is pulled out as soon as the file `with` is copied. */
const pulled = vi.hoisted(() => ({ with: '', isOut: false }))
/** The file "locked.jpg" lies on another disk, which is read-only. */
vi.mock('node:fs/promises', async importOriginal => {
  const fs = await importOriginal<typeof import('node:fs/promises')>()
  const refuse = (code: string) => Promise.reject(Object.assign(new Error(code), { code }))
  const isLocked = (file: unknown) => path.basename(String(file)) === 'locked.jpg'
  return {
    ...fs,
    copyFile: async (from: string, to: string, mode: number) => {
      await fs.copyFile(from, to, mode)
      meanwhile.names = await fs.readdir(path.dirname(to))
      pulled.isOut ||= path.basename(from) === pulled.with
    },
    stat: async (file: string) => {
      const found = await fs.stat(file)
      return pulled.isOut && path.basename(file) === 'out' ? Object.assign(found, { dev: found.dev + 1 }) : found
    },
    rename: (from: string, to: string) => (isLocked(from) ? refuse('EXDEV') : fs.rename(from, to)),
    rm: (file: string, options?: object) => (isLocked(file) ? refuse('EROFS') : fs.rm(file, options)),
  }
})

let folder: string
const at = (name: string) => path.join(folder, name)
const transfer = (name: string, to = `out/${name}`, isRootAssetFile = true): FileTransfer => ({
  assetId: name,
  origin: at(name),
  destination: at(to),
  type: 'jpg',
  isRootAssetFile,
})
beforeEach(async () => {
  folder = await mkdtemp(path.join(os.tmpdir(), 'tessary-transfers-'))
  for (const name of ['a.jpg', 'b.jpg', 'c.jpg']) await writeFile(at(name), `photograph ${name}`)
})
afterEach(() => rm(folder, { recursive: true }))

test('copies keep their content and times, and leave what exists alone', async () => {
  const taken = new Date('2024-05-04T12:00:00Z')
  await utimes(at('a.jpg'), taken, taken)
  await mkdir(at('out'))
  await writeFile(at('out/a.jpg'), 'another')
  const [result] = await transferFiles([transfer('a.jpg')], 'copy')
  expect(result).toMatchObject({ type: 'success', data: { destination: at('out/a_1.jpg') } })
  expect(await readFile(at('out/a_1.jpg'), 'utf8')).toBe('photograph a.jpg')
  expect((await stat(at('out/a_1.jpg'))).mtime).toEqual(taken)
  expect(await readFile(at('out/a.jpg'), 'utf8')).toBe('another')
  expect(await readdir(at('out'))).toHaveLength(2)
})

test('a photograph gets its name only when it is whole', async () => {
  await transferFiles([transfer('a.jpg')], 'copy')
  expect(meanwhile.names).toHaveLength(1)
  expect(meanwhile.names).not.toContain('a.jpg')
  expect(await readdir(at('out'))).toEqual(['a.jpg'])
})

test('copying again completes what was broken off, under the same names', async () => {
  const files = [transfer('a.jpg'), transfer('b.jpg'), transfer('c.jpg')]
  await transferFiles(files.slice(0, 2), 'copy')
  const left = `.${os.hostname()}-4194305-1.part` // no process has such a high number
  await writeFile(at(`out/${left}`), 'phot')
  const { ino } = await stat(at('out/a.jpg'))
  const results = await transferFiles(files, 'copy')
  expect(results.map(({ type }) => type)).toEqual(['success', 'success', 'success'])
  expect(await readdir(at('out'))).toEqual(['a.jpg', 'b.jpg', 'c.jpg'])
  expect((await stat(at('out/a.jpg'))).ino).toBe(ino)
  await transferFiles([transfer('a.jpg', 'a.jpg')], 'copy')
  expect(await readdir(folder), 'a copy beside the photograph is wanted').toContain('a_1.jpg')
})

test('a second copy finds the first, whose side file has newer work', async () => {
  await writeFile(at('a.xmp'), 'edits')
  const files = [transfer('a.jpg'), { ...transfer('a.xmp', 'out/a.xmp', false), assetId: 'a.jpg' }]
  await transferFiles(files, 'copy')
  await writeFile(at('out/a.xmp'), 'edits and stars')
  const results = await transferFiles(files, 'copy')
  expect(results.map(({ type }) => type)).toEqual(['success', 'success'])
  expect(await readdir(at('out'))).toEqual(['a.jpg', 'a.xmp'])
  expect(await readFile(at('out/a.xmp'), 'utf8')).toBe('edits and stars')
})

test('a RAW file keeps one name with its own JPEG, and not with that of another camera', async () => {
  const shot = { capturedAt: Date.UTC(2026, 4, 16, 13), orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' }
  const names = ['raw/1.NEF', 'raw/2.NEF', 'jpeg/1.JPG', 'phone/2.JPG']
  for (const name of names) {
    const capturedAt = shot.capturedAt + (name.startsWith('phone') ? 60_000 : 0)
    await mkdir(path.dirname(at(name)), { recursive: true })
    await writeFile(at(name), (name.startsWith('raw') ? rawFile : jpegFile)(Buffer.alloc(9), { ...shot, capturedAt }))
  }
  await transferFiles(
    names.map(name => transfer(name, `out/${path.basename(name)}`)),
    'copy',
  )
  expect(await readdir(at('out'))).toEqual(['1.JPG', '1.NEF', '2.NEF', '2_1.JPG'])
})

test('side files go with their photograph, or stay with it', async () => {
  const files: FileTransfer[] = []
  for (const [name, to] of [
    ['a', 'a'],
    ['locked', 'd'],
  ]) {
    await writeFile(at(`${name}.jpg`), 'photograph')
    await writeFile(at(`${name}.xmp`), 'edits')
    files.push(transfer(`${name}.jpg`, `out/${to}.jpg`))
    files.push({ ...transfer(`${name}.xmp`, `out/${to}.xmp`, false), assetId: `${name}.jpg` })
  }
  // An earlier move was killed after it had copied the side file, but not yet its photograph.
  await transferFiles([files[1]!], 'copy')
  const results = await transferFiles(files, 'move')
  expect(results.map(({ type }) => type)).toEqual(['success', 'success', 'failure', 'success'])
  expect(await readdir(at('out'))).toEqual(['a.jpg', 'a.xmp'])
  expect(await readdir(folder)).toEqual(['b.jpg', 'c.jpg', 'locked.jpg', 'locked.xmp', 'out'])
})

test('if only the RAW file of a pair can be moved, both files keep their edits', async () => {
  const types = ['nef', 'jpg', 'xmp']
  const files = types.map(type => ({ ...transfer(`locked.${type}`, `out/a.${type}`), assetId: 'pair' }))
  for (const { origin } of files) await writeFile(origin, 'photograph or edits')
  await transferFiles(files, 'move')
  expect(await readdir(at('out'))).toEqual(['a.nef', 'a.xmp'])
  expect(await readdir(folder)).toEqual(['a.jpg', 'b.jpg', 'c.jpg', 'locked.jpg', 'locked.xmp', 'out'])
})

test.each(['copy', 'move'] as const)(
  'a %s onto a file that was overlooked fails and changes neither',
  async operation => {
    await mkdir(at('out'))
    await writeFile(at('out/a.jpg'), 'another')
    const [result] = await transferFiles([transfer('a.jpg')], operation, { _existingDestinationFiles: [] })
    expect(result).toMatchObject({ type: 'failure', error: { code: 'EEXIST' } })
    expect(await readFile(at('out/a.jpg'), 'utf8')).toBe('another')
    expect(await readFile(at('a.jpg'), 'utf8')).toBe('photograph a.jpg')
  },
)

test('a file that cannot be read fails alone and leaves no part of itself', async () => {
  const results = await transferFiles([transfer('missing.jpg'), transfer('b.jpg')], 'move')
  expect(results.map(({ type }) => type)).toEqual(['failure', 'success'])
  expect(await readdir(at('out'))).toEqual(['b.jpg'])
  expect(await readdir(folder)).not.toContain('b.jpg')
})

test('once the drive is pulled out, nothing goes to the disk beneath it', async () => {
  pulled.with = 'b.jpg'
  const files = [transfer('a.jpg'), transfer('b.jpg'), transfer('c.jpg')]
  const results = await transferFiles(files, 'copy', { operationChunkSize: 1 })
  Object.assign(pulled, { with: '', isOut: false })
  expect(results.map(({ type }) => type)).toEqual(['success', 'failure', 'failure'])
  expect(await readdir(at('out'))).toEqual(['a.jpg'])
})

test('moving again leaves no photograph double that a kill has left at both places', async () => {
  const files = [transfer('a.jpg'), transfer('b.jpg'), transfer('c.jpg')]
  await transferFiles([files[0]!, files[2]!], 'copy')
  await link(at('b.jpg'), at('out/b.jpg'))
  const { mtime } = await stat(at('c.jpg'))
  await writeFile(at('out/c.jpg'), 'photograph x.jpg')
  await utimes(at('out/c.jpg'), mtime, mtime)
  const results = await transferFiles(files, 'move')
  expect(results.map(({ type }) => type)).toEqual(['success', 'success', 'success'])
  expect([await readdir(at('out')), await readdir(folder)]).toEqual([['a.jpg', 'b.jpg', 'c.jpg', 'c_1.jpg'], ['out']])
})

test('stars that were given after a broken move go with their photograph', async () => {
  const files = [transfer('a.jpg'), { ...transfer('a.xmp', 'out/a.xmp', false), assetId: 'a.jpg' }]
  await writeFile(at('a.xmp'), '3 stars')
  await transferFiles(files, 'copy')
  await writeFile(at('a.xmp'), '5 stars')
  await transferFiles(files, 'move')
  expect(await readFile(at('out/a_1.xmp'), 'utf8')).toBe('5 stars')
  expect(await readdir(folder)).toEqual(['b.jpg', 'c.jpg', 'out'])
})

test('what lies in a folder that is reached in two ways is no copy of itself', async () => {
  await symlink(folder, at('again'))
  await transferFiles([transfer('a.jpg', 'again/a.jpg')], 'move')
  expect((await readdir(folder)).filter(name => name.startsWith('a_1') || name === 'a.jpg')).toHaveLength(1)
})

test('a photograph that is only linked here is still found from its new folder', async () => {
  await symlink('a.jpg', at('linked.jpg'))
  await transferFiles([transfer('linked.jpg', 'out/below/linked.jpg')], 'move')
  expect(await readFile(at('out/below/linked.jpg'), 'utf8')).toBe('photograph a.jpg')
  expect(await readdir(folder)).toEqual(['a.jpg', 'b.jpg', 'c.jpg', 'out'])
})

test('what cannot be moved off a locked card stays there alone', async () => {
  await writeFile(at('locked.jpg'), 'photograph')
  const [result] = await transferFiles([transfer('locked.jpg', 'out/a.jpg')], 'move')
  expect(result).toMatchObject({ type: 'failure', error: { code: 'EROFS' } })
  expect(await readdir(at('out'))).toEqual([])
})

test('tells how many photographs are done, and ends with the group in which it is cancelled', async () => {
  const updateChannel = 'transfer-files-progress-7a0f3bd4-7c43-4a6e-9d33-0a8d6f9e1c55'
  const counts: unknown[] = []
  const send = (channel: string, progress: unknown) => {
    counts.push([channel === updateChannel, progress])
    receiveMessage(updateChannel, [])
  }
  store.setMainWindow({ send } as never)
  const files = [transfer('a.jpg'), transfer('b.jpg', 'out/b.xmp', false), transfer('c.jpg')]
  const results = await transferFiles(files, 'copy', { updateChannel, operationChunkSize: 2 })
  expect(counts).toEqual([[true, { count: 1 }]])
  expect(results.map(result => (result.type === 'failure' ? result.error : 'done'))).toEqual([
    'done',
    'done',
    'cancelled',
  ])
})

test('removes sidecars at any depth, but none behind a link', async () => {
  await mkdir(at('shoot/day 1'), { recursive: true })
  await mkdir(at('elsewhere'))
  for (const name of ['shoot/A.XMP', 'shoot/day 1/b.xmp', 'shoot/day 1/b.jpg', 'elsewhere/c.xmp'])
    await writeFile(at(name), '')
  await symlink(at('elsewhere'), at('shoot/linked'))
  await chmod(at('shoot/A.XMP'), 0o444)
  expect(await driveTasks.deleteSidecars(at('shoot'))).toBe(2)
  expect(await readdir(at('shoot/day 1'))).toEqual(['b.jpg'])
  expect(await readdir(at('elsewhere'))).toEqual(['c.xmp'])
})
