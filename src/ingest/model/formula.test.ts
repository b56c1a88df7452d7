/*
 * Checks names built from formula blocks, from single texts to whole batches. The cases cover
 * replaced characters, collisions within a folder, the number with which a sequence continues, and
 * the division of an example into its blocks. Most use the small `formula` helper, which writes a
 * block as "type" or "type=param".
 */
import { expect, test } from 'vitest'
import { buildFilenameFromFormula, exampleNames, newPaths, nextIndex, typedText } from './formula.ts'

/**
 * Months start at 0, so this is 1 May 2023, 09:08:07 UTC.
 */
const taken = Date.UTC(2023, 4, 1, 9, 8, 7)
const formula = (...types: string[]) =>
  types.map(type => {
    const [name, param] = type.split('=')
    return { key: type, type: name!, param }
  })

// The index is 41, so a sequence from 0001 gives 41 + 1 = 42, padded to four digits, and one from
// 7 gives 48.
test.each([
  [['YYYY', '-', 'MM', '-', 'DD', ' ', 'captureTime'], '2023-05-01 090807'],
  [['YYYY', '-', 'seqFrom=0001'], '2023-0042'],
  [['seqFrom=7'], '48'],
  [['projectName', '_', 'cameraSerial'], 'Church-Party_12-3'],
  [['originalFilename', 'arbitraryText=ab'], 'IMG_1ab'],
])('%j makes "%s"', (types, expected) => {
  const facts = { captureTimestamp: taken, imageIndex: 41, projectName: 'Church/Party', cameraSerial: '12/3' }
  expect(buildFilenameFromFormula(formula(...types), { ...facts, originalFilename: 'IMG_1' })).toBe(expected)
})

test('every photograph gets a name, and no two get the same', () => {
  const images = ['/a/1', '/a/2', '/b/3'].map((path, id) => ({
    id: `${id}`,
    path,
    captureTimestamp: taken,
  }))
  const paths = (types: string[], others: string[] = []) =>
    newPaths(images, formula(...types), 'Shoot', others).map(({ path }) => path)
  // Equal names collide only within a folder, so the one in /b needs no number.
  expect(paths(['captureTime'])).toEqual(['/a/090807', '/a/090807_1', '/b/090807'])
  // Letter case is ignored: SHOOT already occupies Shoot, and counting goes on from there.
  expect(paths(['projectName'], ['/a/SHOOT'])).toEqual(['/a/Shoot_1', '/a/Shoot_2', '/b/Shoot'])
  // Without a serial number the formula creates nothing, and the original names remain.
  expect(paths(['cameraSerial'])).toEqual(['/a/1', '/a/2', '/b/3'])
  // The number 1 is skipped because another file has it.
  expect(paths(['projectName'], ['/a/Shoot_1'])).toEqual(['/a/Shoot', '/a/Shoot_2', '/b/Shoot'])
})

test('names of clients can be typed, but no characters that file systems reject', () => {
  expect(typedText('Müller & Söhne: a/b(1)')).toBe('Müller & Söhne ab1')
})

test('text after a dot belongs to the name', () => {
  const images = ['/a/2024.01.15_001', '/a/2024.01.15_002'].map(path => ({ id: path, path }))
  const names = newPaths(images, formula('originalFilename', '_', 'seqFrom=0001'), 'Shoot', [])
  expect(names.map(({ path }) => path)).toEqual(['/a/2024.01.15_001_0001', '/a/2024.01.15_002_0002'])
})

// The result is an index, not a number: after 0075 in a sequence from 0001 it is 75, which gives
// 0076. "Wedding_0074_1" counts as 74, since a number added for a collision is ignored. With a
// start of 0500, a lower number such as 0075 has no effect. "20240501_0003" does not match,
// because a sequence has at most five digits here.
test.each([
  [['projectName', '_', 'seqFrom=0001'], ['Wedding_0001', 'Wedding_0075', 'Wedding_0074_1', 'IMG_8123'], 75],
  [['projectName', '_', 'seqFrom=0500'], ['Wedding_0075'], 0],
  [['YYYY', '-', 'seqFrom=0001', ' ', 'originalFilename'], ['2022-0012 IMG_1'], 12],
  [['seqFrom=0001'], ['20240501_0003', '0009'], 9],
  [['originalFilename', '_', 'seqFrom=0001'], ['IMG_8123'], 0],
  [['captureTime'], ['090807'], 0],
  [['arbitraryText=Müller & Söhne ', 'seqFrom=0001'], ['Müller & Söhne 0003'], 3],
])('%j continues after %j', (types, names, expected) => {
  const others = names.map(name => ({ id: name, path: `/a/${name}` }))
  expect(nextIndex(others, formula(...types), 'Wedding')).toBe(expected)
})

test('an example shows which block created each part', () => {
  const images = ['/a/1', '/a/2', '/a/3'].map(path => ({ id: path, path }))
  // The space at the end is trimmed from the names, so its block must create no part.
  const parts = exampleNames(images, formula('projectName', '_', 'seqFrom=0001', ' '), 'A b')
  expect(parts.map(name => name.map(({ type, text }) => [type, text]))).toEqual(
    ['0001', '0002', '0003'].map(number => [
      ['projectName', 'A-b'],
      ['_', '_'],
      ['seqFrom', number],
    ]),
  )
  // The added number belongs to no block and becomes a part of its own.
  const [, second] = exampleNames(images, formula('projectName'), 'A')
  expect(second!.map(({ text }) => text)).toEqual(['A', '_1'])
})
