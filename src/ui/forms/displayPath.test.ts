/*
 * Runs paths through normalizeDisplayPath and then shortenPath, in the order that ShortenedPath
 * uses.
 */
import { expect, test } from 'vitest'
import { normalizeDisplayPath, shortenPath } from './displayPath.ts'

// With a limit of 25, Users/Weddings/Smith/Raw has 24 characters and fits, but adding 2023 makes
// 29, so dots take its place. The leading slash and the dots are not counted, hence a result of 29
// characters.
test.each([
  ['/Volumes/Untitled', 42, '/Untitled'],
  ['/Users/ann/Pictures/', 42, '/Users/ann/Pictures'],
  ['/Users/ann/Pictures/2023/Weddings/Smith/Raw', 42, '/Users/.../Pictures/2023/Weddings/Smith/Raw'],
  ['/Users/ann/Pictures/2023/Weddings/Smith/Raw', 25, '/Users/.../Weddings/Smith/Raw'],
  ['/Volumes/EOS_DIGITAL/DCIM/100CANON/IMG_0001.CR3', 30, '/EOS_DIGITAL/.../IMG_0001.CR3'],
  ['/a-single-folder-with-a-long-name', 10, '/a-single-folder-with-a-long-name'],
  ['C:\\Photos', 42, 'C:\\Photos'],
  ['C:\\Users\\Ann\\Pictures\\2023\\Weddings\\Smith', 25, 'C:\\...\\2023\\Weddings\\Smith'],
  ['\\\\nas\\photos\\2023\\Weddings\\Smith', 25, '\\\\nas\\...\\2023\\Weddings\\Smith'],
])('%s in %i characters', (path, length, shown) => {
  expect(shortenPath(normalizeDisplayPath(path), length)).toBe(shown)
})
