import path from 'node:path'
import { describe, expect, test } from 'vitest'
import { hostPath } from './path.ts'

const samples = {
  posix: [
    '/shoot/day 1/IMG_1.CR2',
    '/',
    '/a',
    'a/b/',
    'x.tar.gz',
    '.hidden',
    '/a/.hidden.xmp',
    'README',
    'back\\slash',
  ],
  win32: [
    'C:\\shoot\\IMG_1.CR2',
    'C:\\',
    'C:\\a',
    'd:/mixed\\b.jpg',
    '\\\\nas\\photos\\a\\b.nef',
    'a\\b\\',
    'x.tar.gz',
  ],
}

describe.each(['posix', 'win32'] as const)('%s paths', style => {
  const host = hostPath(style === 'win32')
  const node = path[style]

  test.each(samples[style])('%s is parsed like Node does', sample => {
    expect(host.parse(sample)).toEqual(node.parse(sample))
    expect(host.dirname(sample)).toBe(node.dirname(sample))
    expect(host.basename(sample, '.CR2')).toBe(node.basename(sample, '.CR2'))
    expect(host.extname(sample)).toBe(node.extname(sample))
  })

  test.each([
    [samples[style][0]!, '..', 'b.jpg'],
    ['a', '', './c', '../../..', 'd/'],
    [samples[style][1]!, '..', 'top'],
  ])('join %s %s %s', (...parts) => expect(host.join(...parts)).toBe(node.join(...parts)))

  test('relative leads from one folder to the other', () => {
    const [from, to] = style === 'win32' ? ['C:\\Shoot\\a', 'c:\\shoot\\b\\1.jpg'] : ['/shoot/a', '/shoot/b/1.jpg']
    expect(host.relative(from!, to!)).toBe(node.relative(from!, to!))
    expect(host.relative(from!, from!)).toBe('')
  })
})
