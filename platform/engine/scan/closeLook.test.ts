import { expect, test } from 'vitest'
import type { NoPicture, QuickPicture } from '../pictures/types.ts'
import { CloseLook } from './closeLook.ts'

test('the photograph on the screen is developed first, each one once, and none that the photographer has left', async () => {
  const workshop = { onScreen: { image: 'a', since: performance.now() } }
  const steppedAt = workshop.onScreen.since
  const begun: string[] = []
  const ends: ((made: QuickPicture | NoPicture) => void)[] = []
  const closeLook = new CloseLook(workshop, image => {
    if (!begun.length) expect(performance.now() - steppedAt).toBeGreaterThan(250) // nobody steps on
    begun.push(image)
    return new Promise(end => ends.push(end))
  })
  const given: string[] = []
  const ask = (id: string, wanted = () => true) =>
    void closeLook.pictureOf(id, wanted).then(picture => given.push(`${id} ${picture?.problem ?? !!picture}`))
  const picture = {} as QuickPicture

  ask('b')
  ask('c')
  ask('left', () => false)
  ask('a')
  await expect.poll(() => begun).toEqual(['a'])
  ask('a')
  workshop.onScreen.image = 'd'
  ask('d')
  ends[0]!(picture)
  await expect.poll(() => begun).toEqual(['a', 'd'])
  expect(given).toEqual(['left false', 'a true', 'a true'])
  ask('a') // kept
  await expect.poll(() => given).toHaveLength(4)
  ends[1]!({ problem: 'missing', detail: '' })
  await expect.poll(() => begun).toEqual(['a', 'd', 'b'])
  ask('d') // the drive may be back
  ends[2]!(picture)
  await expect.poll(() => begun).toEqual(['a', 'd', 'b', 'd'])
})
