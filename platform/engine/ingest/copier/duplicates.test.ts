import { randomBytes } from 'node:crypto'
import { mkdtemp, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { cameraFiles, tiffLike } from '../../../../test/cameraFiles.ts'
import { photograph } from '../../../../test/engine.ts'
import { hasArrived } from './duplicates.ts'

test('a copy with new keywords counts as arrived, but another photograph with the same border does not', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'arrived-'))
  try {
    const whole = await photograph({ width: 600, height: 400 })
    const parts = [whole.subarray(0, 2), whole.subarray(2)] as const
    const comment = Buffer.from('fffe0005627264', 'hex')
    const files = {
      original: whole,
      tagged: Buffer.concat([parts[0], comment, parts[1]]),
      withItsTime: Buffer.concat([parts[0], comment, parts[1]]),
      other: Buffer.concat([whole.subarray(0, whole.length / 2), randomBytes(whole.length)]),
    }
    for (const [name, content] of Object.entries(files)) {
      const time = ['original', 'withItsTime'].includes(name) ? 1000 : 1100
      await writeFile(join(folder, `${name}.jpg`), content)
      await utimes(join(folder, `${name}.jpg`), time, time)
    }
    const isIt = (name: string, original = 'original') =>
      hasArrived(join(folder, `${original}.jpg`), join(folder, `${name}.jpg`))
    expect(await Promise.all(['tagged', 'withItsTime', 'other'].map(name => isIt(name)))).toEqual([true, true, false])
    expect(await isIt('original', 'withItsTime'), 'what the original has got since would be missing').toBe(false)
  } finally {
    await rm(folder, { recursive: true })
  }
})

test('half a RAW or HEIC file does not count as arrived, even with the right size and beginning', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'arrived-'))
  const kinds: typeof cameraFiles = {
    ...cameraFiles,
    RAW: sensor => tiffLike('IIU\0', [[[0x118, sensor]]]), // this camera does not say how long its data is
  }
  try {
    for (const [type, make] of Object.entries(kinds)) {
      const sensor = randomBytes(1_500_000)
      const half = Buffer.from(sensor).fill(0, 1_200_000)
      const write = async (name: string, content: Buffer, time: number) => {
        await writeFile(join(folder, `${name}.${type}`), content)
        await utimes(join(folder, `${name}.${type}`), time, time)
        return join(folder, `${name}.${type}`)
      }
      const original = await write('original', make(sensor, Buffer.alloc(5000, 1)), 1000)
      const edited = await write('edited', make(sensor, Buffer.alloc(7000, 2)), 1100)
      const broken = await write('broken off', make(half, Buffer.alloc(5000, 1)), 1100)
      expect([await hasArrived(original, edited), await hasArrived(original, broken)], type).toEqual([true, false])
    }
  } finally {
    await rm(folder, { recursive: true })
  }
})
