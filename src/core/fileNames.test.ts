/*
 * Checks the naming helpers with fixed paths of macOS and Windows. Tables cover functions with one
 * answer per path, and a single test gathers the rest. Each expected value is written out, so a
 * change in format fails here.
 */
import { expect, test } from 'vitest'
import {
  displayFilename,
  isExternalVolumePath,
  lastPathSegment,
  shippingFilePath,
  shortenFolderPath,
  truncateMiddle,
  volumeRootOfPath,
} from './fileNames.ts'

// A lone type ships whatever it is, even XMP. Among several, only pictures count, so XMP with WAV
// gives undefined. The type keeps its case: heic stays heic.
test.each([
  [['JPG', 'CR3'], '/s/IMG.CR3'],
  [['XMP'], '/s/IMG.XMP'],
  [['XMP', 'WAV'], undefined],
  [['heic', 'XMP'], '/s/IMG.heic'],
])('of the files %j ships %s', (fileTypes, path) => {
  expect(shippingFilePath({ path: '/s/IMG', fileTypes })).toBe(path)
})

test.each([
  ['/Volumes/CARD/DCIM', true],
  ['E:\\DCIM', true],
  ['C:\\Users', false],
  ['/Users/ann/Volumes', false],
])('%s lies on another disk: %s', (path, external) => expect(isExternalVolumePath(path)).toBe(external))

test('names as people read them', () => {
  expect(displayFilename('/shoot/IMG_1', ['XMP', 'JPG', 'CR3'])).toBe('IMG_1.CR3+JPG')
  expect(lastPathSegment('/shoot/day 2/')).toBe('day 2')
  expect(shortenFolderPath('/Volumes/Backup')).toBe('Backup')
  expect(shortenFolderPath('D:\\Photos\\2024')).toBe('D:\\…\\2024')
  expect(shortenFolderPath('F:\\Sicherung')).toBe('F:\\Sicherung')
  // Of 30 signs, 20 - 9 - 3 = 8 remain before the dots and 9 after.
  expect(truncateMiddle('abcdefghijklmnopqrstuvwxyz0123')).toBe('abcdefgh...vwxyz0123')
  expect(truncateMiddle('abcdefghijkl', 8, 0)).toBe('abcde...')
  // A kept end of 6 leaves 8 - 6 - 3 = -1 for the start, which counts as 0. The result has 9
  // signs, one more than the limit.
  expect(truncateMiddle('abcdefghijkl', 8, 6)).toBe('...ghijkl')
  expect(truncateMiddle('ab👨‍👩‍👧💍cdefghijkl', 9, 2)).toBe('ab👨‍👩‍👧💍...kl')
})

// A bare /Volumes/CARD has no slash after the name, so the pattern doesn't match and the path
// itself comes back.
test.each([
  ['/Volumes/CARD/DCIM/100', '/Volumes/CARD'],
  ['/Volumes/CARD', '/Volumes/CARD'],
  ['/Users/me/Pictures', '/Users/me/Pictures'],
  ['D:\\DCIM\\100', 'D:\\'],
])('%s lies on %s', (path, volume) => expect(volumeRootOfPath(path)).toBe(volume))
