// Measures how long it takes to identify thousands of photographs by their pictures, from a warm disk. Put `taskset -c
// 0,1` before the command to limit it to two cores. Half of the files are JPEGs with long headers, the others RAW files
// of all makers. A number in the command sets how many there are. They are as large as real ones, with gaps where
// nothing is read.

import { randomBytes } from 'node:crypto'
import { mkdtemp, open, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { atOnce } from '../../platform/engine/folders/atOnce.ts'
import { findData } from '../../platform/engine/pictures/read/data.ts'
import { readPrint } from '../../platform/engine/prints/print.ts'
import { cameraFiles } from '../../test/cameraFiles.ts'

const count = Number(process.argv[2] ?? 5000)
const MB = 1 << 20
const HEAD = 64 * 1024
const jpeg = await readFile(join(import.meta.dirname, '../../test/photographs/bowl.jpg'))

interface Kind {
  head: Buffer
  /** The position of the bytes that identify the picture. */
  place: number
  size: number
}
const kinds: Kind[] = []
for (const make of Object.values(cameraFiles)) {
  const file = make(Buffer.alloc(25 * MB + kinds.length * 4 * MB), jpeg)
  const data = await findData((start, length) => file.subarray(start, start + length))
  const { start, length } = data[0]!
  kinds.push({ head: file.subarray(0, HEAD), place: start + Math.floor(length / 32), size: file.length })
}
const raws = kinds.length
for (let index = 0; index < raws; index++) {
  // Cameras add up to 100 kB of their own data.
  const notes = Array.from({ length: index % 3 }, () =>
    Buffer.concat([Buffer.from('ffe1c350', 'hex'), Buffer.alloc(0xc34e)]),
  )
  const head = Buffer.concat([jpeg.subarray(0, 2), ...notes, jpeg.subarray(2, jpeg.indexOf('ffda', 0, 'hex') + 14)])
  kinds.push({ head, place: head.length + 256 * 1024, size: (5 + (index % 6)) * MB })
}

const folder = await mkdtemp(join(tmpdir(), 'prints-'))
try {
  const files = Array.from({ length: count }, (_, index) => join(folder, String(index)))
  await atOnce(files.entries(), async ([index, file]) => {
    const { head, place, size } = kinds[index % kinds.length]!
    await using handle = await open(file, 'w')
    await handle.write(head)
    const noise = randomBytes(16 * 1024).map(byte => Math.min(byte, 254)) // 255 has a special meaning in a JPEG
    await handle.write(noise, 0, noise.length, place)
    await handle.truncate(size)
  })
  for (let round = 1; round <= 3; round++) {
    const prints = new Set<string | undefined>()
    const start = performance.now()
    await atOnce(files, async file => prints.add((await readPrint(file)).print))
    console.log(`${prints.size} prints of ${count} photographs: ${((performance.now() - start) / 1000).toFixed(2)} s`)
  }
} finally {
  await rm(folder, { recursive: true, force: true })
}
