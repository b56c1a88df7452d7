import { expect, test } from 'vitest'
import { noOffsets, offsetsBetween, shifted, typedDate, typedTime } from './captureTimes.ts'

const at = (text: string) => Date.parse(`${text}Z`)

test.each([
  ['one hour later', '2024-01-10T09:00:00', '2024-01-10T10:00:00', { hour: 1 }],
  ['a month, a day and some seconds later', '2024-01-10T09:00:00', '2024-02-11T09:00:05', { day: 32, second: 5 }],
  ['back', '2024-03-10T09:00:00', '2024-03-09T08:30:00', { day: -1, minute: -30 }],
])('%s: offsets lead from one time to the other, and are found between the two', (_, from, to, offsets) => {
  expect(offsetsBetween(at(from), at(to))).toEqual({ ...noOffsets, ...offsets })
  expect(shifted(at(from), { ...noOffsets, ...offsets })).toBe(at(to))
})

test.each([
  ['09:00:05', { second: 5 }],
  ['09:00:00', {}],
  ['08:59:50', { second: -10 }],
])('a typed time without fractions of a second is reached exactly: %s', (typed, offsets) => {
  const from = at('2024-01-10T09:00:00.520')
  expect(offsetsBetween(from, at(`2024-01-10T${typed}`))).toEqual({ ...noOffsets, ...offsets })
})

test('a typed date moves all photographs by the same amount of time', () => {
  const offsets = offsetsBetween(at('2024-01-31T23:59:59.520'), at('2025-03-01T23:59:59'))
  expect(shifted(at('2024-02-01T00:00:10'), offsets)).toBe(at('2025-03-02T00:00:10'))
})

test('one month after the 31st is the end of the next month', () => {
  expect(shifted(at('2024-01-31T12:00:00'), { ...noOffsets, month: 1 })).toBe(at('2024-02-29T12:00:00'))
})

test.each([
  ['25', '2', '25/'],
  ['25/3/', '25/3', '25/03/'],
  ['25-03-2024', '', '25/03/2024'],
  ['25/03', '25/03/', '25/03'],
  ['25a', '25', null],
])('typed as a date, "%s" becomes "%s"', (text, former, expected) => expect(typedDate(text, former)).toBe(expected))

test.each([
  [typedDate, '25/03/2024', '25/03/2024'],
  [typedDate, '9.3.2024', '09/03/2024'],
  [typedDate, '25032024', '25/03/2024'],
  [typedTime, '09:15:30 PM', '09:15:30 PM'],
  [typedTime, '9:15:30p', '09:15:30 PM'],
  [typedTime, '9:5:3 pm', '09:05:03 PM'],
  [typedTime, '211530', '21:15:30'],
])('%o understands "%s" typed character by character', (typed, text, expected) => {
  expect([...text].reduce((former, sign) => typed(former + sign, former) ?? former, '')).toBe(expected)
})

test.each([
  ['9:', '9', '09:'],
  ['09:15:30 p', '09:15:30 ', '09:15:30 PM'],
  ['21:15:30', '21:15:3', '21:15:30'],
  ['21:15:30 p', '21:15:30', null],
])('typed as a time, "%s" becomes "%s"', (text, former, expected) => expect(typedTime(text, former)).toBe(expected))
