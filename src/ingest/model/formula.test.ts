import { expect, test } from 'vitest'
import { buildFilename, newPaths } from './formula.ts'

const taken = Date.UTC(2023, 4, 1, 9, 8, 7)
const formula = (...types: string[]) =>
  types.map(type => {
    const [name, param] = type.split('=')
    return { key: type, type: name!, param }
  })

test.each([
  [['YYYY', '-', 'MM', '-', 'DD', ' ', 'captureTime'], '2023-05-01 090807'],
  [['YYYY', '-', 'seqFrom=0001'], '2023-0042'],
  [['seqFrom=7'], '48'],
  [['projectName', '_', 'cameraSerial'], 'Church-Party_12-3'],
  [['originalFilename', 'arbitraryText=ab'], 'IMG_1ab'],
])('%j makes "%s"', (types, expected) => {
  const facts = { captureTimestamp: taken, imageIndex: 41, projectName: 'Church/Party', cameraSerial: '12/3' }
  expect(buildFilename(formula(...types), { ...facts, originalFilename: 'IMG_1' })).toBe(expected)
})

test('no photograph takes the name of another, and none stays without a name', () => {
  const images = ['/a/1.NEF', '/a/2.NEF', '/b/3.NEF'].map((path, id) => ({
    id: `${id}`,
    path,
    captureTimestamp: taken,
  }))
  const paths = (types: string[], others: string[] = []) =>
    newPaths(images, formula(...types), 'Shoot', others).map(({ path }) => path)
  expect(paths(['captureTime'])).toEqual(['/a/090807', '/a/090807_1', '/b/090807'])
  expect(paths(['projectName'], ['/a/SHOOT.jpg'])).toEqual(['/a/Shoot_1', '/a/Shoot_2', '/b/Shoot'])
  expect(paths(['cameraSerial'])).toEqual(['/a/1', '/a/2', '/b/3'])
  expect(paths(['projectName'], ['/a/Shoot_1.jpg'])).toEqual(['/a/Shoot', '/a/Shoot_2', '/b/Shoot'])
})
