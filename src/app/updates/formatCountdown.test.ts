/*
 * Checks formatCountdown with full hours, padded parts and a negative number.
 */
import { expect, test } from 'vitest'
import { formatCountdown } from './formatCountdown.ts'

test.each([
  [7200, '2:00:00'],
  [299, '0:04:59'],
  [-3, '0:00:00'],
])('%i seconds are shown as %s', (seconds, text) => expect(formatCountdown(seconds)).toBe(text))
