import { expect, test } from 'vitest'
import { findCaptureTimes } from './captureTimes.ts'

const HOUR = 3_600_000

test('a card is divided by its capture times, although few of its files are read', async () => {
  const taken = new Map<string, number>()
  const shoot = (name: (at: number) => string, count: number, start: number) => {
    for (let at = 0; at < count; at++) taken.set(name(at), start + at * 1000)
  }
  const number = (at: number) => String(at).padStart(4, '0')
  shoot(at => `/card/DCIM/100EOS/IMG_${number(at)}.CR3`, 500, 10 * HOUR)
  shoot(at => `/card/DCIM/100EOS/IMG_${number(at + 500)}.CR3`, 5, 20 * HOUR) // a few, in the evening
  shoot(at => `/card/DCIM/100EOS/IMG_${number(at + 505)}.CR3`, 300, 30 * HOUR)
  shoot(at => `/card/DCIM/100EOS/DSC_${number(at)}.JPG`, 40, 5 * HOUR) // another camera's, before all others
  shoot(at => `/card/export ${at}.jpg`, 3, 40 * HOUR) // not in the order of their names, maybe

  const read: string[] = []
  const times = await findCaptureTimes([...taken.keys()], 2 * HOUR, async files => {
    read.push(...files)
    return new Map(files.map(file => [file, taken.get(file)!]))
  })
  expect(read.length).toBeLessThan(taken.size / 8)
  for (const [file, time] of taken) expect(Math.abs(times.get(file)! - time)).toBeLessThan(60_000)
})
