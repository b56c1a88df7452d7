/*
 * Checks that changes to bucketed records copy no more than they must, and that lookups stay right
 * for old and new states alike. The record counts are chosen around the bucket size of 256, and
 * each id carries its first place: `i300` starts at place 300.
 */
import { expect, test } from 'vitest'
import { addRecords, editRecords, keepRecords, Order, placeOf, RecordList, recordOf, recordsOf } from './records.ts'

const many = (count: number) => recordsOf(Array.from({ length: count }, (_, n) => ({ id: `i${n}`, stars: 0, time: n })))

test('a change copies only the bucket that it touches, and changes of one record add up', () => {
  const before = many(600)
  // The 600 records fill buckets of 256, 256 and 88. Place 300 lies in the second (300 >> 8 = 1),
  // and place 900 would need a fourth, so that change is ignored.
  const after = editRecords(before, change => {
    change(300, record => ({ ...record, stars: 3 }))
    change(300, record => ({ ...record, time: 7 }))
    change(900, record => ({ ...record, time: 7 }))
  })
  expect(recordOf(after, 'i300')).toEqual({ id: 'i300', stars: 3, time: 7 })
  expect(recordOf(before, 'i300')!.stars).toBe(0)
  expect(after.buckets.map((bucket, at) => bucket === before.buckets[at])).toEqual([true, false, true])
  expect(after.ids).toBe(before.ids)
})

test('records can be added and removed', () => {
  // 300 records and one more, less `i0`, make 300 again.
  const records = keepRecords(addRecords(many(300), [{ id: 'new', stars: 1, time: 0 }]), record => record.id !== 'i0')
  expect([records.ids[0], records.ids.at(-1), records.ids.length]).toEqual(['i1', 'new', 300])
  expect(recordOf(records, 'new')!.stars).toBe(1)
  expect(recordOf(records, 'i0')).toBeUndefined()
})

test('appending images copies only the last bucket, and the former records stay unchanged', () => {
  const before = many(300)
  // This lookup builds the index of places, which the first `addRecords` then hands on to `after`.
  // `before` and `other` must build their own.
  expect(placeOf(before, 'i299')).toBe(299)
  const after = addRecords(before, [{ id: 'new', stars: 1, time: 0 }])
  const other = addRecords(before, [{ id: 'other', stars: 1, time: 0 }])
  expect(after.buckets[0]).toBe(before.buckets[0])
  expect([placeOf(after, 'new'), placeOf(after, 'i299'), placeOf(other, 'other')]).toEqual([300, 299, 300])
  expect([placeOf(before, 'new'), placeOf(before, 'i299'), placeOf(after, 'other')]).toEqual([
    undefined,
    299,
    undefined,
  ])
})

test('a list reads records in its order and knows their positions', () => {
  // Place 7 stands at position 2. Place 1 exists but is not in the order, and `gone` has no place
  // at all: both give -1.
  const list = new RecordList(many(300), new Order(Uint32Array.of(299, 0, 7)))
  expect([...list].map(record => record.id)).toEqual(['i299', 'i0', 'i7'])
  expect([list.indexOf('i7'), list.indexOf('i1'), list.indexOf('gone'), list.at(3)]).toEqual([2, -1, -1, undefined])
})
