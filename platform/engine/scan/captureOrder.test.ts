import { copyFile, mkdtemp, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { listShots } from '../folders/photographs.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { findCaptureOrder, inOrderOfWriting } from './captureOrder.ts'

const hour = 3600
test.each([
  ['two cameras take turns', { A1: 0, A2: hour, A3: 4 * hour, B1: hour / 2, B2: 3 * hour }, 'A1 B1 A2 B2 A3'],
  ['a burst within one second stays in the order of its names', { A1: hour, A2: hour, A3: hour, B1: 0 }, 'B1 A1 A2 A3'],
  ['copies have the time of the copying', { A1: 2, A2: 2, A3: 0, B1: 1, B2: 1 }, 'A1 A2 A3 B1 B2'],
  ['one of the copies was edited a day later', { A1: 24 * hour, A2: 2, A3: 0, B1: 1, B2: 1 }, 'A1 A2 A3 B1 B2'],
])('order by the times of the files: %s', (_, times, expected) => {
  const shots = Object.entries(times).map(([path, at]) => ({ path, at }))
  const order = inOrderOfWriting(shots).map(({ path }) => path)
  expect(order.join(' ')).toBe(expected)
})

test('photographs of several cameras are mixed correctly even if their files have lost their times', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'order-'))
  try {
    const camera = { orientation: 1, camera: 'A', serial: '1', lens: 'B' }
    const taken = { 'A1.JPG': 1, 'A2.NEF': 30, 'A3.JPG': 50, 'B1.NEF': 2, 'B2.JPG': 40 }
    const picture = Buffer.from([0xff, 0xd8, 0xff, 0xd9])
    for (const [name, minute] of Object.entries(taken)) {
      const write = name.endsWith('NEF') ? rawFile : jpegFile
      await writeFile(join(folder, name), write(picture, { ...camera, capturedAt: Date.UTC(2026, 4, 16, 13, minute) }))
      await utimes(join(folder, name), 1e9, 1e9)
    }
    await writeFile(join(folder, 'A0.JPG'), picture) // has no capture time
    await copyFile('test/photographs/raw/head.crw', join(folder, 'B3.CRW')) // has its time, in 2003, far inside
    const { shots } = await listShots(folder)
    const order = async (known = new Map<string, number>(), ask = readCaptureTimes) =>
      [...(await findCaptureOrder(folder, shots, known, ask)).keys()].join(' ')
    expect(await order()).toBe('B3 A1 B1 A2 B2 A3 A0')
    const edited = Date.UTC(2026, 4, 16, 14)
    expect(await order(new Map([['A1', edited]]))).toBe('B3 B1 A2 B2 A3 A1 A0')

    const clock = vi.spyOn(performance, 'now')
    for (let call = 0; call < 20; call++) clock.mockReturnValueOnce(call * 1000)
    expect(await order(), 'a slow drive').toBe('A0 A1 A2 A3 B1 B2 B3')
  } finally {
    await rm(folder, { recursive: true })
  }
})
