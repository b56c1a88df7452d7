/*
 * Fails when a colour exists or differs on only one side, in the stylesheet or in `colours`, whose
 * values must be in upper case.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { colours } from './colours.ts'

test('the code and the stylesheet have the same colours', () => {
  const theme = readFileSync(new URL('./theme.css', import.meta.url), 'utf8')
  const inTheme = Object.fromEntries(
    [...theme.matchAll(/--color-(\w+): (#\w+);/g)].map(([, name, value]) => [name, value!.toUpperCase()]),
  )
  expect(inTheme).toEqual({ ...colours, black: '#000' })
})
