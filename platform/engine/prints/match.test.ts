import { expect, test } from 'vitest'
import { DELETED } from '../records/images.ts'
import type { KnownPhotograph } from './known.ts'
import { Contents } from './match.ts'
import { keyOf, type Notes } from './notes.ts'

/**
 * Makes notes from texts: "a" is the print of a file, "a 9" has its size, too. "9:5" is the size and time of a file
 * without a print.
 */
const notesOf = (files: Record<string, string>): Notes =>
  Object.fromEntries(
    Object.entries(files).map(([type, file]) => {
      const [size, mtimeMs] = file.split(':').map(Number)
      if (mtimeMs !== undefined) return [type, { size: size!, mtimeMs, ctimeMs: 1, print: '' }]
      const [print, length = 1] = file.split(' ')
      return [type, { size: Number(length), mtimeMs: 1, ctimeMs: 1, print }]
    }),
  )
const known = (path: string, files: Record<string, string>, more: Partial<KnownPhotograph> = {}): KnownPhotograph => {
  const notes = notesOf(files)
  return { id: path, path, gone: 0, notes, prints: Object.values(notes).map(keyOf), moments: [], ...more }
}
const lies = (path: string, files: Record<string, string>, besides: string[] = []) => ({
  path,
  types: [...Object.keys(files), ...besides].sort(),
  notes: notesOf(files),
})
/** The notes of a file that was listed but not read; `file` tells which one it is, if the disk does. */
const listed = (file: string): Notes => ({ JPG: { size: 1, mtimeMs: 1, ctimeMs: 1, file } })
/** Its files were created before they were noted; all others tell no such time. */
const old = ({ notes, ...shot }: ReturnType<typeof lies>) => ({
  ...shot,
  notes: Object.fromEntries(Object.entries(notes).map(([type, note]) => [type, { ...note, birthtimeMs: 1 }])),
})

test.each<[string, KnownPhotograph[], ReturnType<typeof lies>[], string[]]>([
  [
    'numbers were closed up, and a new photograph has the last one',
    [known('1', { JPG: 'a' }), known('2', { JPG: 'b' }), known('3', { JPG: 'c' })],
    [lies('1', { JPG: 'b' }), lies('2', { JPG: 'c' }), lies('3', { JPG: 'new' })],
    ['1 is 2', '2 is 3', '3 is new'],
  ],
  [
    'RAW and JPEG were sorted into two folders',
    [known('1', { JPG: 'a', NEF: 'b' })],
    [lies('JPEG/1', { JPG: 'a' }), lies('RAW/1', { NEF: 'b' }, ['xmp'])],
    ['JPEG/1 is 1', 'RAW/1 is the other half of 1'],
  ],
  [
    'the same, as they came back from the trash',
    [known('1', { JPG: 'a', NEF: 'b' }, { gone: DELETED })],
    [lies('JPEG/1', { JPG: 'a' }), lies('RAW/1', { NEF: 'b' })],
    ['JPEG/1 is 1', 'RAW/1 is the other half of 1'],
  ],
  [
    'the same, after a copy of the RAW file was deleted',
    [known('copy', { NEF: 'b' }, { gone: DELETED }), known('1', { JPG: 'a', NEF: 'b' })],
    [lies('1', { JPG: 'a' }), lies('RAW/1', { NEF: 'b' })],
    ['1 is 1', 'RAW/1 is the other half of 1'],
  ],
  [
    'the same, of a photograph and its copy',
    [known('1', { JPG: 'a', NEF: 'b' }), known('copy/1', { JPG: 'a', NEF: 'b' })],
    [
      lies('CR/1', { NEF: 'b' }),
      lies('CR/copy/1', { NEF: 'b' }),
      lies('JPEG/1', { JPG: 'a' }),
      lies('copy/1', { JPG: 'a' }),
    ],
    ['CR/1 is the other half of 1', 'CR/copy/1 is the other half of copy/1', 'JPEG/1 is 1', 'copy/1 is copy/1'],
  ],
  [
    'and both halves got other names',
    [known('1', { NEF: 'b' }, { prints: ['a', 'b'] }), known('JPEG/1', { JPG: 'a' }, { prints: ['a', 'b'] })],
    [lies('2', { NEF: 'b' }), lies('JPEG/2', { JPG: 'a' })],
    ['2 is 1', 'JPEG/2 is JPEG/1'],
  ],
  [
    'and one half got the place of the other one',
    [known('1', { JPG: 'a' }, { prints: ['a', 'b'] }), known('RAW/1', { NEF: 'b' }, { prints: ['a', 'b'] })],
    [lies('1', { NEF: 'b' }), lies('Best/1', { JPG: 'a' })],
    ['1 is RAW/1', 'Best/1 is 1'],
  ],
  [
    'or the one that is shown was deleted',
    [known('1', { JPG: 'a' }, { prints: ['a', 'b'] }), known('RAW/1', { NEF: 'b' }, { prints: ['a', 'b'] })],
    [lies('1', { NEF: 'b' })],
    ['1 is RAW/1'],
  ],
  [
    'and come together again',
    [known('JPEG/1', { JPG: 'a' }, { prints: ['a', 'b'] }), known('RAW/1', { NEF: 'b' }, { prints: ['a', 'b'] })],
    [lies('1', { JPG: 'a', NEF: 'b' })],
    ['1 is JPEG/1 with RAW/1'],
  ],
  [
    'the JPEG of a pair was deleted, and another one that was made of it comes beside the RAW file',
    [known('1', { NEF: 'b' }, { prints: ['a', 'b'] }), known('Final/1', { JPG: 'c' })],
    [lies('1', { JPG: 'c', NEF: 'b' })],
    ['1 is 1 with Final/1'],
  ],
  [
    'RAW files and JPEGs that lie apart from their other halves meet under one name',
    [
      known('JPEG/1', { JPG: 'a' }, { prints: ['a', 'b'] }),
      known('RAW/1', { NEF: 'b' }, { prints: ['a', 'b'] }),
      known('JPEG/2', { JPG: 'c' }, { prints: ['c', 'd'] }),
      known('RAW/2', { NEF: 'd' }, { prints: ['c', 'd'] }),
    ],
    [lies('1', { JPG: 'a', NEF: 'd' }), lies('2', { JPG: 'c', NEF: 'b' })],
    ['1.JPG is JPEG/1', '1.NEF is RAW/2', '2.JPG is JPEG/2', '2.NEF is RAW/1'],
  ],
  [
    'the JPEG of one photograph has the name of another one',
    [known('1', { JPG: 'a', NEF: 'b' }), known('2', { JPG: 'c', NEF: 'd' })],
    [lies('1', { JPG: 'c', NEF: 'b' }, ['xmp']), lies('2', { NEF: 'd' })],
    ['1.JPG is the other half of 2', '1.NEF.xmp is 1', '2 is 2'],
  ],
  [
    'of copies, one that was not deleted comes first, then its name decides',
    [known('1', { JPG: 'a' }, { gone: DELETED }), known('2', { JPG: 'a' }), known('3', { JPG: 'a' })],
    [lies('best/3', { JPG: 'a' }), lies('x', { JPG: 'a' })],
    ['best/3 is 3', 'x is 2'],
  ],
  [
    'a backup was made in the shoot, then the originals got other names',
    [known('1', { JPG: 'a' })],
    [lies('Backup/1', { JPG: 'a' }), old(lies('2', { JPG: 'a' }))],
    ['2 is 1', 'Backup/1 is new'],
  ],
  [
    'an original and its copy, which has keywords, got other names',
    [known('1', { JPG: 'a 8' }), known('copy', { JPG: 'a 9' })],
    [lies('3', { JPG: 'a 9' }), lies('4', { JPG: 'a 8' })],
    ['3 is copy', '4 is 1'],
  ],
  [
    'a copy stays where its original has gone',
    [known('1', { JPG: 'a' }), known('2', { JPG: 'a' })],
    [lies('2', { JPG: 'a' })],
    ['2 is 2 with 1'],
  ],
  [
    'a pair was copied, then its JPEG was deleted',
    [known('1', { JPG: 'a', NEF: 'b' })],
    [lies('1', { NEF: 'b' }), lies('Backup/1', { JPG: 'a', NEF: 'b' })],
    ['1 is 1', 'Backup/1 is new'],
  ],
  [
    'another one has its name, as it lies elsewhere',
    [known('1', { JPG: 'a' })],
    [lies('1', { JPG: 'new' }), lies('2', { JPG: 'a' })],
    ['1 is new', '2 is 1'],
  ],
  [
    'one of two without prints is deleted',
    [known('1', { JPG: '9:5' }), known('2', { JPG: '9:5' })],
    [lies('2', { JPG: '9:5' })],
    ['2 is 2'],
  ],
  [
    'one that another program held until it was renamed',
    [known('1', { JPG: '1:1' })],
    [lies('2', { JPG: 'a' })],
    ['2 is 1'],
  ],
  ...['its number', ''].map((file): [string, KnownPhotograph[], ReturnType<typeof lies>[], string[]] => [
    `one that was only listed, whose copy has been read (${file || 'on a card'})`,
    [known('1', {}, { notes: listed(file) }), known('copy/1', { JPG: 'a' })],
    [
      { ...lies('1', { JPG: 'a' }), notes: { JPG: { ...listed(file).JPG!, print: 'a' } } },
      lies('copy/1', { JPG: 'a' }),
    ],
    ['1 is 1', 'copy/1 is copy/1'],
  ]),
  [
    'a burst that was only listed, whose folder was renamed on a card',
    ['1', '2'].map(name => known(`First/${name}`, {}, { notes: listed('') })),
    ['1', '2'].map(name => ({ ...lies(`Church/${name}`, {}), notes: { JPG: { ...listed('').JPG!, print: name } } })),
    ['Church/1 is First/1', 'Church/2 is First/2'],
  ],
  ['one that nobody has read yet', [known('1', {})], [lies('1', { JPG: 'a' })], ['1 is 1']],
])('%s', (_, images, shots, expected) => {
  const found = new Contents(images, shots).match()
  const isAlone = (path: string) => found.filter(other => other.path === path).length === 1
  const told = found.map(({ path, types, photograph, joined, half }) => {
    const name = isAlone(path) ? path : [path, ...types].join('.')
    if (photograph) return `${name} is ${[photograph, ...(joined ?? [])].map(({ path }) => path).join(' with ')}`
    return half ? `${name} is the other half of ${half.path}` : `${name} is new`
  })
  expect(told.sort()).toEqual(expected)
})
