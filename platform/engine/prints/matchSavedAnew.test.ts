import { expect, test } from 'vitest'
import type { FoundFiles, KnownPhotograph } from './known.ts'
import { Contents } from './match.ts'
import type { Notes } from './notes.ts'

/** The prints of files, keyed by extension. */
type Files = Record<string, string>
const notesOf = (files: Files): Notes =>
  Object.fromEntries(Object.entries(files).map(([type, print]) => [type, { size: 1, mtimeMs: 1, ctimeMs: 1, print }]))
const known = (path: string, moment: number | undefined, files: Files, gone = 0): KnownPhotograph => {
  const moments = moment === undefined ? [] : [moment]
  return { id: path, path, gone, notes: notesOf(files), prints: Object.values(files), moments }
}
const lies = (path: string, files: Files): FoundFiles => ({ path, types: Object.keys(files), notes: notesOf(files) })

/** The third column says when unknown files were taken, keyed by their prints. */
test.each<[string, KnownPhotograph[], Record<string, number>, FoundFiles[], string[]]>([
  [
    'a rejected original was deleted elsewhere, and what was made of it stays',
    [{ ...known('1', 7010, { JPG: 'a' }), isDecided: 1, isRejected: 1 }, known('1-Edit', 7010, { JPG: 'edit' })],
    { edit: 7010 },
    [lies('1-Edit', { JPG: 'edit' })],
    ['1-Edit is 1-Edit'],
  ],
  [
    'the same, if nobody has seen what was made of it before',
    [{ ...known('1', 7010, { JPG: 'a' }), isDecided: 1, isRejected: 1 }],
    { edit: 7010 },
    [lies('1-Edit', { jpg: 'edit' })],
    ['1-Edit is new'],
  ],
  [
    'rejects from a camera that tells whole seconds were converted into a folder, and the originals deleted',
    [1, 2].map(number => ({ ...known(`${number}`, 7000 * number, { NEF: `${number}` }), isDecided: 1, isRejected: 1 })),
    { one: 7000, two: 14000 },
    [lies('DNG/1', { dng: 'one' }), lies('DNG/2', { dng: 'two' })],
    ['DNG/1 is 1', 'DNG/2 is 2'],
  ],
  [
    'JPEGs from a camera that tells whole seconds were decided about and deleted, and their RAW files lie in another folder',
    [{ ...known('JPEG/1', 7000, { JPG: 'a' }), isDecided: 1 }, known('RAW/1', 7000, { NEF: 'b' })],
    {},
    [lies('RAW/1', { NEF: 'b' })],
    ['RAW/1 is JPEG/1'],
  ],
  [
    'a photograph was retouched and renamed at once, and its export lies in the shoot',
    [known('Web/1', 7010, { jpg: 'export' }), { ...known('1', 7010, { JPG: 'a' }), isDecided: 1 }],
    { new: 7010 },
    [lies('Smith', { JPG: 'new' }), lies('Web/1', { jpg: 'export' })],
    ['Smith is 1', 'Web/1 is Web/1'],
  ],
  [
    'a photograph was exported, then saved without its time',
    [known('1', 7010, { JPG: 'a' })],
    { export: 7010 },
    [lies('1', { JPG: 'bare' }), lies('Web/1', { jpg: 'export' })],
    ['1 is 1', 'Web/1 is new'],
  ],
  [
    'a pair was copied, then both JPEGs were retouched',
    [known('1', 7010, { JPG: 'a', NEF: 'b' })],
    { new: 7010, copied: 7010 },
    [lies('1', { JPG: 'new', NEF: 'b' }), lies('Backup/1', { JPG: 'copied', NEF: 'b' })],
    ['1 is 1', 'Backup/1 is new'],
  ],
  [
    'the JPEG of a pair was retouched and copied, then saved without its time',
    [known('1', 7010, { JPG: 'a', NEF: 'b' })],
    { copied: 7010 },
    [lies('1', { JPG: 'new', NEF: 'b' }), lies('Client/1', { JPG: 'copied' })],
    ['1 is 1', 'Client/1 is new'],
  ],
  [
    'a pair was copied, then the JPEG of the copy was retouched',
    [known('1', 7010, { JPG: 'a', NEF: 'b' })],
    { copied: 7010 },
    [lies('1', { JPG: 'a', NEF: 'b' }), lies('Backup/1', { JPG: 'copied', NEF: 'b' })],
    ['1 is 1', 'Backup/1 is new'],
  ],
  [
    'a photograph that has the name of a deleted one of its burst was retouched, and tells no fractions of the second',
    [known('1', 7010, { JPG: 'a' }, 1), known('1', 7020, { JPG: 'b' })],
    { new: 7000 },
    [lies('1', { JPG: 'new' })],
    ['1 is 1 of 7020'],
  ],
  [
    'two of a burst without fractions of the second changed their names, and one of them was retouched',
    [known('1', 7000, { JPG: 'a' }), known('2', 7000, { JPG: 'b' })],
    { new: 7000 },
    [lies('1', { JPG: 'new' }), lies('2', { JPG: 'a' })],
    ['1 is new', '2 is 1'],
  ],
  [
    'the same, of a pair and a JPEG that were both retouched',
    [known('1', 7000, { JPG: 'a', NEF: 'b' }), known('2', 7000, { JPG: 'c' })],
    { new: 7000, other: 7000 },
    [lies('1', { JPG: 'other' }), lies('2', { JPG: 'new', NEF: 'b' })],
    ['1 is new', '2 is 1'],
  ],
  [
    'one of a burst without fractions of the second was exported, and another one deleted',
    [known('1', 7000, { JPG: 'a' }), known('2', 7000, { JPG: 'b' })],
    { new: 7000 },
    [lies('1', { JPG: 'a' }), lies('1-Edit', { JPG: 'new' })],
    ['1 is 1', '1-Edit is new'],
  ],
  [
    'the RAW file of a pair lies elsewhere, and the JPEG was turned and got another name',
    [known('1', 7000, { JPG: 'a' }), known('RAW/1', 7000, { NEF: 'b' })].map(half => ({ ...half, prints: ['a', 'b'] })),
    { new: 7000 },
    [lies('Smith', { JPG: 'new' }), lies('RAW/1', { NEF: 'b' })],
    ['Smith is 1', 'RAW/1 is RAW/1'],
  ],
  [
    'the RAW file of a pair lies elsewhere, and the JPEG of another one of its burst comes beside it',
    [
      { ...known('1', 7000, { JPG: 'a' }), prints: ['a', 'b'] },
      { ...known('RAW/1', 7000, { NEF: 'b' }), prints: ['a', 'b'] },
      known('2', 7000, { JPG: 'c' }),
    ],
    {},
    [lies('1', { JPG: 'a' }), lies('RAW/1', { JPG: 'c', NEF: 'b' })],
    ['1 is 1', 'RAW/1 is 2', 'RAW/1 is RAW/1'],
  ],
  [
    'a retouched reject was deleted, then its original got the name',
    [
      { ...known('1', 7010, { JPG: 'new' }, 1), prints: ['a', 'new'], isDecided: 1, isRejected: 1 },
      known('Originals/1', 7010, { JPG: 'a' }),
    ],
    {},
    [lies('1', { JPG: 'a' })],
    ['1 is Originals/1'],
  ],
  [
    'the export of a RAW file was deleted, and nothing was decided about either',
    [known('1', 7010, { NEF: 'a' }), known('Web/1', 7010, { jpg: 'export' })],
    {},
    [lies('1', { NEF: 'a' })],
    ['1 is 1'],
  ],
  [
    'a turned photograph has the name of a deleted one that told no time',
    [known('1', undefined, { JPG: 'a' }), known('2', 14000, { JPG: 'b' })],
    { new: 14000 },
    [lies('1', { JPG: 'new' })],
    ['1 is 2'],
  ],
])('%s', (_, images, moments, shots, expected) => {
  const contents = new Contents(images, shots)
  for (const file of contents.savedAnew) file.origin = { moments: [moments[file.note.print!] ?? []].flat() }
  const isAlone = (path: string) => images.filter(other => other.path === path).length === 1
  const found = contents.match().map(({ path, photograph }) => {
    if (!photograph) return `${path} is new`
    return `${path} is ${photograph.path}${isAlone(photograph.path) ? '' : ` of ${photograph.moments}`}`
  })
  expect(found).toEqual(expected)
})
