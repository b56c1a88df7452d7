import { expect, test } from 'vitest'
import { evaluateWhenExpression } from './when.ts'

test.each([
  ['', true],
  ['a || b && c', false], // there is no precedence: it is read from left to right
  ['a && !unknown', true],
  ['!a || c', false],
])('"%s" is %s', (expression, expected) => {
  expect(evaluateWhenExpression({ a: true, b: true, c: false }, expression)).toBe(expected)
})
