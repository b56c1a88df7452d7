import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { listShots } from './photographs.ts'

test('photographs that other programs, network drives and cameras keep for themselves do not belong to a shoot', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'pictures-'))
  const kept = [
    'Photos Library.photoslibrary/originals/0/A.HEIC',
    'Wedding Smart Previews.lrdata/0/B.DNG',
    'Wedding/@eaDir/C.JPG/SYNOPHOTO_THUMB_XL.jpg',
    '#recycle/D.JPG',
    'PRIVATE/M4ROOT/THMBNL/C0001T01.JPG',
  ]
  for (const name of [...kept, 'Wedding/C.JPG']) {
    await mkdir(dirname(join(folder, name)), { recursive: true })
    await writeFile(join(folder, name), '')
  }
  expect((await listShots(folder)).shots).toEqual([{ path: 'Wedding/C', types: ['JPG'] }])
  await rm(folder, { recursive: true })
})
