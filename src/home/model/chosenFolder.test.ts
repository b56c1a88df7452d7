/*
 * Checks which folder a mix of files and folders stands for, and when there is no single one.
 */
import { posix } from 'node:path'
import { expect, test } from 'vitest'
import { chosenFolder } from './chosenFolder.ts'

/**
 * A path counts as a file if it has an extension, so "/a/1.jpg" is a file and "/a" a folder.
 */
const choose = (paths: string[]) => chosenFolder(paths, paths.filter(posix.extname), posix.dirname)

test.each([
  [['/a'], '/a', false],
  [['/a/1.jpg'], '/a', true],
  [['/a/1.jpg', '/a/2.jpg'], '/a', true],
  [['/a', '/a/1.jpg'], '/a', true],
])('%s stands for the folder %s', (paths, folder, individualFileSelected) => {
  expect(choose(paths)).toEqual({ folder, individualFileSelected })
})
test.each([[['/a', '/b']], [['/a/1.jpg', '/b/1.jpg']], [['/a', '/a/b']]])('%s stands for no single folder', paths => {
  expect(choose(paths)).toBeNull()
})
