import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { listShots } from './photographs.ts'

test('photographs inside photo libraries and catalogs do not belong to a shoot', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'pictures-'))
  const kept = ['Photos Library.photoslibrary/originals/0/A.HEIC', 'Wedding Smart Previews.lrdata/0/B.DNG']
  for (const name of [...kept, 'Wedding/C.JPG']) {
    await mkdir(dirname(join(folder, name)), { recursive: true })
    await writeFile(join(folder, name), '')
  }
  expect((await listShots(folder)).shots).toEqual([{ path: 'Wedding/C', types: ['JPG'] }])
  await rm(folder, { recursive: true })
})
