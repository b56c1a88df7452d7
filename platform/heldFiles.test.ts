import { mkdir, mkdtemp, readdir, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { isCopy } from './copies.ts'
import * as disk from './disk.ts'
import { changeSideFiles } from './engine/sidecars/files.ts'
import { beginPart, listDestination, move, moveNow } from './files.ts'

vi.mock('./disk.ts', { spy: true })

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'files-'))
  vi.stubGlobal('process', { ...process, platform: 'win32' })
})
afterEach(async () => {
  vi.unstubAllGlobals()
  vi.resetAllMocks()
  await rm(folder, { recursive: true })
})

const busy = Object.assign(new Error('resource busy or locked'), { code: 'EBUSY' })

test.each([
  ['gets its new name once the other program releases it', true, ['B.JPG']],
  ['keeps its old name if that never happens', false, ['A.JPG']],
])('on Windows, a photograph that another program blocks %s', async (_, letsGo, names) => {
  const [from, to] = [join(folder, 'A.JPG'), join(folder, 'B.JPG')]
  await writeFile(from, 'A')
  vi.mocked(disk.unlinkSync).mockImplementation(() => {
    throw busy
  })
  if (letsGo) {
    vi.mocked(disk.rename).mockRejectedValueOnce(busy).mockRejectedValueOnce(busy)
    vi.mocked(disk.rm).mockRejectedValueOnce(busy) // the new name is blocked, too
  } else vi.mocked(disk.rename).mockRejectedValue(busy)
  const moving = async () => moveNow(from, to) || (await move(from, to))
  await (letsGo ? moving() : expect(moving()).rejects.toBe(busy))
  expect(await readdir(folder)).toEqual(names)
})

test('on Windows, stars are saved even if another program briefly blocks the side file', async () => {
  const photograph = join(folder, 'A.JPG')
  await writeFile(photograph, 'A')
  const written = vi.fn()
  vi.mocked(disk.rename).mockRejectedValueOnce(busy)
  await changeSideFiles([{ path: photograph }], () => true, written)
  expect(written.mock.lastCall?.[1]).toMatchObject({ type: 'xmp', isNew: true })
})

test('copies are recognised on network drives that give all files the same number', async () => {
  const [from, to] = [join(folder, 'A.JPG'), join(folder, 'copies/A.JPG')]
  await mkdir(join(folder, 'copies'))
  for (const file of [from, to]) await writeFile(file, 'A')
  for (const file of [from, to]) await utimes(file, 1, 1)
  vi.mocked(disk.stat).mockImplementation(async file => Object.assign(await stat(file), { ino: 0 }))
  expect(await isCopy(from, to)).toBe(true)
  expect(await isCopy(from, from), 'no file is a copy of itself').toBe(false)
})

test('unfinished copies on a memory stick stay, although Windows reports no last change there', async () => {
  const own = beginPart(folder)
  const another = own.replace(`-${process.pid}-`, `-${process.ppid}-`) // belongs to another process
  for (const part of [own, another]) await writeFile(part, 'A')
  vi.mocked(disk.stat).mockImplementation(async file => Object.assign(await stat(file), { ctimeMs: 0 }))
  await listDestination(folder)
  expect(await readdir(folder)).toHaveLength(2)
})
