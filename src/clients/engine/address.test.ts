/*
 * Checks that a style is joined with '&' or '?' as the address requires, and that special
 * characters are encoded.
 */
import { expect, test } from 'vitest'
import { appendStyleQuery } from './address.ts'

test.each([
  ['/thumb?_rotate=false', 'a b', undefined, '/thumb?_rotate=false&style_id=a%20b'],
  ['/preview', 'a&b', '7', '/preview?style_id=a%26b&model_id=7'],
])('a style in the address of a picture: %s', (address, style, model, expected) => {
  expect(appendStyleQuery(address, style, model)).toBe(expected)
})
