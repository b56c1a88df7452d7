/*
 * Checks that columns read no more records than needed, keep their reference while values stay
 * equal, and follow added or removed records. The tests share one set of 600 records and derive
 * changed versions from it.
 */
import { expect, test } from 'vitest'
import { groupColumn, membersOf, numberColumn } from './columns.ts'
import { addRecords, editRecords, keepRecords, recordsOf } from './records.ts'

interface Shot {
  id: string
  time: number
  scene?: string
}
const shots = recordsOf(
  Array.from({ length: 600 }, (_, n): Shot => ({ id: `i${n}`, time: n, scene: n % 2 ? 'odd' : undefined })),
)

const changed = (change: Partial<Shot>) => editRecords(shots, edit => edit(5, shot => ({ ...shot, ...change })))

test('a column reads only changed records, and stays the same while no value differs', () => {
  let reads = 0
  const times = numberColumn<Shot, null, Float64Array>(Float64Array, shot => {
    reads++
    return shot.time
  })
  const first = times(shots, null)
  expect(times(changed({ scene: 'x' }), null)).toBe(first)
  // The first call reads 600 records and the second only the changed one, whose time is still the
  // same.
  expect(reads).toBe(601)
  const moved = times(changed({ time: -1 }), null)
  // The former result still has 5 at this place, since a column is copied before a value changes.
  expect([moved[5], moved[6], first[5]]).toEqual([-1, 6, 5])
})

test('a column follows added and removed records, and a changed argument', () => {
  const times = numberColumn<Shot, number, Float64Array>(Float64Array, (shot, by) => shot.time * by)
  times(shots, 1)
  expect(times(addRecords(shots, [{ id: 'new', time: 7 }]), 1).subarray(598)).toEqual(Float64Array.of(598, 599, 7))
  // Drops the records with times 0 and 1, so place 0 now holds 2. With the argument 2 the same
  // records give 4 and 6.
  const fewer = keepRecords(shots, shot => shot.time > 1)
  expect(times(fewer, 1).subarray(0, 2)).toEqual(Float64Array.of(2, 3))
  expect(times(fewer, 2).subarray(0, 2)).toEqual(Float64Array.of(4, 6))
})

test('groups list their members in any order', () => {
  const groups = groupColumn((shot: Shot, _: null) => shot.scene)(shots, null)
  expect([groups.names, groups.of[0], groups.of[1]]).toEqual([['odd'], -1, 0])
  // Place 2 has no scene and is left out; 3 and 1 keep the given order.
  expect(membersOf(groups, Uint32Array.of(3, 2, 1)).places).toEqual(Uint32Array.of(3, 1))
})
