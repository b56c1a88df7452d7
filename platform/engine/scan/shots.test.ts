import { mkdtemp, open, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { lookAt, readShots } from './shots.ts'

test('new facts of known photographs are not fetched from a cloud', async () => {
  const { platform } = process
  const folder = await mkdtemp(join(tmpdir(), 'shots-'))
  const files = [{ type: 'JPG', path: join(folder, 'away.JPG') }]
  await using file = await open(files[0]!.path, 'w')
  await file.truncate(8_000_000)
  const known = { id: '1', files, isOld: true, notes: (await lookAt(files, {})).notes }
  const reading = { version: 0, own: {} }
  try {
    expect(await readShots([{ ...known, reading }])).toHaveLength(1)
    Object.defineProperty(process, 'platform', { value: 'darwin' })
    expect(await readShots([{ ...known, reading }])).toHaveLength(0)
  } finally {
    Object.defineProperty(process, 'platform', { value: platform })
    await rm(folder, { recursive: true })
  }
})
