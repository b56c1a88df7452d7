import { mkdtemp, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { jpegFile } from '../../../test/camera.ts'
import { photograph } from '../../../test/engine.ts'
import { openQuickEngine } from '../../../test/quickEngine.ts'
import { areBeingReplaced } from './growth.ts'

test.each<[string, files: number[], minutesLater: number, isLongAgo: boolean, expected: boolean]>([
  ['tell other times', [0, 1], 60, false, true],
  ['tell other times, but were written long ago', [0, 1], 60, true, false],
  ['tell the same times, as exports do', [0, 1], 0, false, false],
  ['are only one, which a camera may replace all the time', [0], 60, false, false],
])('a scan waits while photographs are replaced, but not if they %s', async (_, files, later, isLongAgo, expected) => {
  const home = await mkdtemp(join(tmpdir(), 'growth-'))
  const { engine, folder, look, close } = openQuickEngine(home)
  const save = async (file: number, minute: number) => {
    const capturedAt = Date.UTC(2026, 4, 16, 13, minute)
    const shot = { capturedAt, orientation: 1, camera: 'X', serial: '1', lens: '' }
    await writeFile(join(folder, `${file}.JPG`), jpegFile(await photograph(), shot))
  }
  for (const file of [0, 1, 2]) await save(file, file)
  await look(true)
  for (const file of files) {
    await save(file, file + later)
    if (isLongAgo) await utimes(join(folder, `${file}.JPG`), 0, 1_700_000_000)
  }
  const project = engine.projects.list()[0]!.id
  expect(await areBeingReplaced({ database: engine.database.file, project, folder })).toBe(expected)
  close()
  await rm(home, { recursive: true })
})
