import { expect, test, vi } from 'vitest'

test('what was looked at last comes next, the rest in its own order', async () => {
  vi.stubEnv('QUORRIN_THREADS', '1')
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
