import { tmpdir } from 'node:os'
import { expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK } from '../contract.ts'
import type { Project } from '../records/projects.ts'
import type { Tools } from './stage.ts'

test('a folder that changes just when its tab is opened is checked once more, and then thoroughly', async () => {
  vi.stubEnv('QUORRIN_WAITS', '0.01')
  const { Scans } = await import('./scans.ts')
  const attributes = { status: PROJECT_COMPLETE_MASK, path: tmpdir(), available: true, last_accessed: '' }
  const project = { id: 'p', attributes } as Project
  const checks: { isThorough: boolean; end: (hasGrown: boolean) => void }[] = []
  const scans = new Scans({
    database: { file: `${tmpdir()}/data.db`, all: () => [], get() {}, run() {} },
    projects: { list: () => [project] },
    previews: { hasRoom: () => true },
    workshop: {
      looksAt: [],
      beside: (_: string, { isThorough }: { isThorough: boolean }) =>
        new Promise(end => void checks.push({ isThorough, end })),
    },
  } as unknown as Tools)
  scans.lookForNew(project)
  scans.watch()
  await expect.poll(() => checks).toHaveLength(1)
  scans.lookAgain(project) // photographs were moved into a subfolder
  checks[0]!.end(false)
  await expect.poll(() => checks.map(({ isThorough }) => isThorough)).toEqual([false, true])
})

test('a folder in which another program replaces photographs is checked again until all are written', async () => {
  vi.stubEnv('QUORRIN_WAITS', '0.01')
  vi.resetModules()
  const { Scans } = await import('./scans.ts')
  const attributes = { status: PROJECT_COMPLETE_MASK, path: tmpdir(), available: true, last_accessed: '' }
  const project = { id: 'p', attributes } as Project
  const asked: string[] = []
  const answers: Record<string, () => unknown> = {
    hasGrown: () => true,
    areBeingReplaced: () => asked.length < 6,
    folderContents: () => 'others',
  }
  const scans = new Scans({
    database: { file: `${tmpdir()}/data.db`, all: () => [], get() {}, run() {} },
    projects: { list: () => [project], around: () => [], change() {}, announce() {} },
    previews: { hasRoom: () => true },
    workshop: {
      looksAt: [],
      async beside(task: string) {
        asked.push(task)
        return answers[task]!()
      },
    },
  } as unknown as Tools)
  scans.lookForNew(project)
  scans.watch()
  const looks = Array.from({ length: 3 }, () => ['hasGrown', 'areBeingReplaced']).flat()
  await expect.poll(() => asked).toEqual([...looks, 'folderContents'])
})

test('shoots on a drive that hangs are away after a single question, and others are still there', async () => {
  vi.stubEnv('QUORRIN_WAITS', '0.01')
  const asked: string[] = []
  vi.doMock('../../files.ts', async original => ({
    ...(await original<object>()),
    isFolder(path: string) {
      asked.push(path)
      return path.startsWith('/Volumes/NAS') ? new Promise(() => {}) : Promise.resolve(true)
    },
  }))
  vi.resetModules()
  const { Scans } = await import('./scans.ts')
  const { platform } = process
  Object.defineProperty(process, 'platform', { value: 'darwin' })
  const shoots = ['/Volumes/NAS/a', '/Volumes/NAS/b', '/Volumes/NAS/c', '/Users/d'].map(path => {
    const attributes = { status: PROJECT_COMPLETE_MASK, path, available: true, last_accessed: '', asset_count: 1 }
    return { id: path, attributes } as Project
  })
  new Scans({
    database: { file: '/Users/data.db', all: () => [], get() {}, run() {} },
    previews: { hasRoom: () => true },
    projects: {
      list: () => shoots,
      change: ({ attributes }: Project, change: object) => Object.assign(attributes, change),
      announce() {},
    },
    workshop: { looksAt: [] },
  } as unknown as Tools).watch()
  const areThere = () => shoots.map(({ attributes }) => attributes.available)
  await expect.poll(areThere, { timeout: 60_000 }).toEqual([false, false, false, true])
  expect(asked.filter(path => path.startsWith('/Volumes/NAS'))).toHaveLength(1)
  Object.defineProperty(process, 'platform', { value: platform })
})
