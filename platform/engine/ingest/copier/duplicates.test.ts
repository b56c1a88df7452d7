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
      other: Buffer.concat([whole.subarray(0, whole.length / 2), randomBytes(whole.length)]),
    }
    for (const [at, [name, content]] of Object.entries(files).entries()) {
      await writeFile(join(folder, `${name}.jpg`), content)
      await utimes(join(folder, `${name}.jpg`), 1000 + 100 * at, 1000 + 100 * at)
    }
    const isIt = (name: string) => hasArrived(join(folder, 'original.jpg'), join(folder, `${name}.jpg`))
    expect([await isIt('tagged'), await isIt('other')]).toEqual([true, false])
  } finally {
    await rm(folder, { recursive: true })
  }
})
