import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { cameraFiles } from '../../../../test/cameraFiles.ts'
import { readMetadata } from '../metadata.ts'
import { readRawHead } from './tags.ts'

const heads = ['nef', 'cr2', 'dng'].map(name =>
  fileURLToPath(new URL(`../../../../test/photographs/raw/head.${name}`, import.meta.url)),
)

test('finds the pictures in RAW files at the same places as ExifTool', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'tags-'))
  const inTiles = join(folder, 'A.ARW')
  await writeFile(inTiles, cameraFiles.ARW!(Buffer.alloc(9), Buffer.alloc(9)))
  const told = await readMetadata([...heads, inTiles])
  expect(told.get(inTiles)).toMatchObject({ width: 7008, height: 4672, shot: { raw_width: 7008, raw_height: 4672 } })
  for (const file of told.keys()) {
    const { orientation, embedded, width, height } = told.get(file)!
    const content = await readFile(file)
    const found = await readRawHead((start, length) => content.subarray(start, start + length))
    expect(found).toMatchObject({ orientation, width, height })
    expect(found?.embedded[0]).toEqual(embedded[0])
  }
  await rm(folder, { recursive: true })
})
