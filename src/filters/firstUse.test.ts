import { expect, test } from 'vitest'
import { filterFirstUseStore, forgetFirstUses } from './firstUse.ts'

test('a project that is scanned anew shows its filters once more, the others do not', () => {
  localStorage.setItem('filter-tracking-color-rated-once', 'damaged')
  filterFirstUseStore('SHOW_BY_RATING')!.set({ p: true, q: true })
  forgetFirstUses('p')
  expect(filterFirstUseStore('SHOW_BY_RATING')!.get()).toEqual({ q: true })
  expect(filterFirstUseStore('SHOW_BY_COLOR')!.get()).toEqual({})
  expect(localStorage.getItem('filter-tracking-star-rated-once')).toBe('{"q":true}')
})
