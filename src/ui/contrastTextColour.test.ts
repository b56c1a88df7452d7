/*
 * Checks both text colours on hex and `rgb()` grounds, and null for a colour name or missing
 * parts.
 */
import { expect, test } from 'vitest'
import { contrastTextColour } from './contrastTextColour.ts'

test.each([
  ['#DADADA', 'stealthBomber'],
  ['000', 'arcticFox'],
  ['rgba(255, 255, 255, 0.5)', 'stealthBomber'],
  ['rgb(20, 20, 20)', 'arcticFox'],
  ['tomato', null],
  ['rgb(1, 2)', null],
])('on %s', (ground, expected) => expect(contrastTextColour(ground)).toBe(expected))
