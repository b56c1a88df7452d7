import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { readMetadata } from '../metadata.ts'
import { readRawHead } from './tags.ts'

const heads = ['nef', 'cr2', 'dng'].map(name =>
  fileURLToPath(new URL(`../../../../test/photographs/raw/head.${name}`, import.meta.url)),
)

test('finds the pictures in RAW files at the same places as ExifTool', async () => {
  const told = await readMetadata(heads)
  for (const file of heads) {
    const { orientation, embedded, width, height } = told.get(file)!
    const content = await readFile(file)
    const found = await readRawHead((start, length) => content.subarray(start, start + length))
    expect(found).toMatchObject({ orientation, width, height })
    expect(found?.embedded[0]).toEqual(embedded[0])
  }
})
