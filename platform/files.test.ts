import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { move, moveNow } from './files.ts'

/** Simulates a network drive that loses answers: it does its work, is asked again, and then finds no such file. */
const drive = vi.hoisted(() => ({ knowsLinks: true }))
const again = vi.hoisted(() => () => Object.assign(new Error('ENOENT'), { code: 'ENOENT' }))
vi.mock('node:fs', async importOriginal => {
  const fs = await importOriginal<typeof import('node:fs')>()
  const unlinkSync = (file: string) => {
    fs.unlinkSync(file)
    throw again()
  }
  return { ...fs, unlinkSync }
})
vi.mock('node:fs/promises', async importOriginal => {
  const fs = await importOriginal<typeof import('node:fs/promises')>()
  const loses =
    <Args extends unknown[]>(call: (...args: Args) => Promise<void>) =>
    async (...args: Args) => {
      await call(...args)
      throw again()
    }
  const link = async (file: string, name: string) => {
    if (!drive.knowsLinks) throw Object.assign(new Error('EPERM'), { code: 'EPERM' })
    await fs.link(file, name)
  }
  return { ...fs, link, rename: loses(fs.rename), rm: loses(fs.rm) }
})

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(path.join(os.tmpdir(), 'tessary-files-'))
})
afterEach(() => rm(folder, { recursive: true }).catch(() => {}))

test.each([
  ['without a pause', true, async (from: string, to: string) => void (moveNow(from, to) || (await move(from, to)))],
  ['with links', true, move],
  ['without links', false, move],
])('a photograph is moved on a drive that loses answers: %s', async (_, knowsLinks, moving) => {
  drive.knowsLinks = knowsLinks
  const [from, to] = [path.join(folder, 'A.JPG'), path.join(folder, 'B.JPG')]
  await writeFile(from, 'photograph')
  await moving(from, to)
  expect(await readdir(folder)).toEqual(['B.JPG'])
  expect(await readFile(to, 'utf8')).toBe('photograph')
})
