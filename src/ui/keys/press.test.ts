/*
 * Tests which clicks count and which only repeat the one before. The module adds its listeners
 * while it loads, so the globals are replaced first and the import comes after them.
 */
import { expect, test, vi } from 'vitest'

const target = new EventTarget()
vi.stubGlobal('addEventListener', target.addEventListener.bind(target))
vi.stubGlobal('document', { querySelector: () => null })
vi.stubGlobal('Element', class {})
const { isRepeatedClick } = await import('./press.ts')

type Step = number | 'key'

test.each<[string, Step[], number]>([
  ['a double click', [0, 140], 1],
  ['three quick clicks', [0, 110, 220], 1],
  ['a click, then a double click', [0, 420, 560], 2],
  ['two clicks with a key between them', [0, 'key', 140], 2],
  ['clicks on one photograph after another', [0, 330, 660], 3],
])('%s on stars or marks', (_, steps, counted) => {
  const start = performance.now()
  let detail = 0
  // The first click has detail 1 and so counts, whatever the previous case left behind.
  const counts = steps.filter(step => {
    target.dispatchEvent(new Event(step === 'key' ? 'keydown' : 'pointerdown'))
    return step !== 'key' && !isRepeatedClick({ detail: ++detail, timeStamp: start + step })
  })
  expect(counts.length).toBe(counted)
})
