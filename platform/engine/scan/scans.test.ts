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
