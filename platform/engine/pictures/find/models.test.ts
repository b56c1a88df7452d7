import { mkdtempDisposable, readdir } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { analysePicture } from '../worker.ts'

vi.mock('onnxruntime-node', () => {
  throw new Error('The specified module could not be found.')
})

test('photographs get their pictures and focus even if the face models do not run', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'models-'))
  const file = join(import.meta.dirname, '../../../../test/photographs/people-1.jpg')
  const at = (name: string) => join(folder.path, name)
  const findings = await analysePicture({ file, preview: at('preview'), thumb: at('thumb') })
  expect(findings).toMatchObject({ faces: [], focus: expect.any(Number), hotPoint: expect.any(Object) })
  expect(await readdir(folder.path)).toEqual(['preview', 'thumb'])
})
