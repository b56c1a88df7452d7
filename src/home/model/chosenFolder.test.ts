import { posix } from 'node:path'
import { expect, test } from 'vitest'
import { chosenFolder } from './chosenFolder.ts'

const helper = {
  path: posix,
  isDirectory(path: string) {
    if (path.includes('gone')) throw new Error('ENOENT')
    return !posix.extname(path)
  },
}
test.each([
  [['/a'], '/a', false],
  [['/a/1.jpg'], '/a', true],
  [['/a/1.jpg', '/a/2.jpg'], '/a', true],
  [['/a', '/a/1.jpg'], '/a', true],
  [['/a/gone'], '/a/gone', false],
])('%s is the folder %s', (paths, folder, individualFileSelected) => {
  expect(chosenFolder(paths, helper)).toEqual({ folder, individualFileSelected })
})
test.each([[['/a', '/b']], [['/a/1.jpg', '/b/1.jpg']], [['/a', '/a/b']]])('%s is no folder', paths => {
  expect(chosenFolder(paths, helper)).toBeNull()
})
