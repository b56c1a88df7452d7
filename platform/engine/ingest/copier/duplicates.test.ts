import { randomBytes } from 'node:crypto'
import { mkdtemp, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { photograph } from '../../../../test/engine.ts'
import { hasArrived } from './duplicates.ts'

test('a photograph has arrived also where keywords were written into its copy, but not with another one in the same frame', async () => {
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
