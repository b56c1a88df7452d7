/*
 * Tries the name rules in the folder of this test, so what a name may hold is decided by its real
 * drive.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { namesForDrive, numberedPath } from './names.ts'

test('a name loses only the letters that its drive cannot hold, and the test files are removed', async () => {
  const before = await readdir(import.meta.dirname)
  expect(await namesForDrive(import.meta.dirname)('Party/Dance\0 ü_1')).toBe('Party/Dance- ü_1') // no drive allows this sign
  expect(await readdir(import.meta.dirname)).toEqual(before)
})

test('the longest name is shortened so that a number fits before the extension', () => {
  expect(numberedPath('a/IMG_1', 0, ['NEF', 'NEF.xmp'])).toBe(join('a', 'IMG_1'))
  // The ending takes 2 of the 255 and ".JPG" takes 4, which leaves 249.
  expect(numberedPath(`a/${'x'.repeat(251)}`, 1, ['JPG'])).toBe(join('a', `${'x'.repeat(249)}_1`))
})
