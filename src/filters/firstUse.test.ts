/*
 * Checks that forgetting one project's first uses leaves those of other projects in place, also in
 * `localStorage`.
 */
import { expect, test } from 'vitest'
import { filterFirstUseStore, forgetFirstUses } from './firstUse.ts'

test('only a rescanned project shows its filters by themselves again', () => {
  // This is not valid JSON, so the store must fall back to its empty default.
  localStorage.setItem('filter-tracking-color-rated-once', 'damaged')
  filterFirstUseStore('SHOW_BY_RATING')!.set({ p: true, q: true })
  forgetFirstUses('p')
  expect(filterFirstUseStore('SHOW_BY_RATING')!.get()).toEqual({ q: true })
  expect(filterFirstUseStore('SHOW_BY_COLOR')!.get()).toEqual({})
  expect(localStorage.getItem('filter-tracking-star-rated-once')).toBe('{"q":true}')
})
