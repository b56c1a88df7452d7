import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { sensorFile } from '../../../test/camera.ts'
import { readWhiteBalances } from './balance.ts'

test('the white balance of a DNG file is read even if its camera is unknown', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'balance-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const file = join(folder, 'A.dng')
  await writeFile(file, sensorFile(Buffer.alloc(3 * 64 ** 2, 90), { width: 64, height: 64 }, Buffer.alloc(10)))
  const white = (await readWhiteBalances([{ path: file }])).get(file)!
  expect(Math.abs(white.kelvin - 6500)).toBeLessThan(100)
})
