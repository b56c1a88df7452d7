import { expect, test, vi } from 'vitest'
import { filterFirstUseStore, forgetFirstUses } from './firstUse.ts'

test('a project that is scanned anew shows its filters once more, the others do not', () => {
  const texts = new Map([['filter-tracking-color-rated-once', 'damaged']])
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
  })
  filterFirstUseStore('SHOW_BY_RATING')!.set({ p: true, q: true })
  forgetFirstUses('p')
  expect(filterFirstUseStore('SHOW_BY_RATING')!.get()).toEqual({ q: true })
  expect(filterFirstUseStore('SHOW_BY_COLOR')!.get()).toEqual({})
  expect(texts.get('filter-tracking-star-rated-once')).toBe('{"q":true}')
})
