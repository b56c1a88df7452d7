import { mkdtemp, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { photograph } from '../../../test/engine.ts'
import { asStamp } from '../prints/notes.ts'
import { changeSideFiles, type SideFileOutcome } from './files.ts'

test('a copy that was written into is recognised even if the original has no print', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'side-files-'))
  const path = join(folder, 'A.JPG')
  await writeFile(path, await photograph({ width: 300, height: 200 }))
  const { size, mtimeMs } = await stat(path)
  const outcomes: SideFileOutcome[] = []
  for (const taken of [mtimeMs, mtimeMs - 60_000]) {
    const stamp = asStamp({ JPG: { size: size - 2000, mtimeMs: taken, ctimeMs: taken } })
    await changeSideFiles(
      [{ path, stamp }],
      () => true,
      (_, outcome) => void outcomes.push(outcome),
    )
  }
  expect(outcomes).toMatchObject([{ isNew: true }, { problem: 'changed' }])
  await rm(folder, { recursive: true })
})
