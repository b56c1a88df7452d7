import { beforeAll, expect, test, vi } from 'vitest'

/** Makes large pictures never finish. */
const quickPicture = (_: unknown, size: number) => (size > 1000 ? new Promise(() => {}) : Promise.resolve('thumbnail'))
vi.mock('../pictures/pictures.ts', () => ({ quickPicture }))
beforeAll(() => void vi.stubEnv('QUORRIN_THREADS', '1'))

test('the photographs that were viewed last come next, the others in their own order', async () => {
  const { Workshop } = await import('./workshop.ts')
  const workshop = new Workshop()
  const order: string[] = []
  const look = () => {
    workshop.alsoPrefer('j')
    workshop.prefer(['f', 'e'])
    for (const shown of ['f', 'i', 'h']) workshop.alsoPrefer(shown)
  }
  await workshop.forEach([...'abcdefghij'], async image => {
    if (image === 'a') look()
    order.push(image)
  })
  expect(order.join('')).toBe('afeihjbcdg')
})

test('the open project comes first, whether it is new or was left, and there what was viewed in it', async () => {
  const { Workshop } = await import('./workshop.ts')
  const workshop = new Workshop()
  const order: string[] = []
  const read = (project: string) => workshop.forEach([...project], work, { project })
  const open = (project: string) => workshop.arrange(project, [...project])
  let other: Promise<void> | undefined
  const work = async (image: string) => {
    order.push(image)
    if (image === 'b') {
      workshop.alsoPrefer('f')
      open('uvwxyz')
      other = read('uvwxyz')
    }
    if (image === 'v') open('abcdefg')
  }
  open('abcdefg')
  await read('abcdefg')
  await other
  expect(order.join('')).toBe('abuvfcdegwxyz')
})

test('a thumbnail does not wait for large pictures', async () => {
  const { Workshop } = await import('./workshop.ts')
  const workshop = new Workshop()
  const wish = { source: { file: 'a.jpg' }, isActive: false, wanted: () => true }
  void workshop.quick({ ...wish, size: 1360 })
  expect(await workshop.quick({ ...wish, size: 160 })).toBe('thumbnail')
})

test('no further photograph is begun while an arrow key is held down', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'], now: 1000 })
  const { Workshop } = await import('./workshop.ts')
  const workshop = new Workshop()
  const begun: string[] = []
  const hold = () => {
    workshop.prefer([])
    workshop.prefer([])
  }
  const done = workshop.forEach([...'abcd'], async image => {
    begun.push(image)
    if (image === 'b') hold()
  })
  await vi.advanceTimersByTimeAsync(250)
  expect(begun).toEqual(['a', 'b'])
  await vi.advanceTimersByTimeAsync(100)
  await done
  vi.useRealTimers()
  expect(begun).toEqual([...'abcd'])
})
