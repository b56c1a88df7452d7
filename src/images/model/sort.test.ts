import { expect, test } from 'vitest'
import { compareFilenames } from './sort.ts'

test('file names compare as a photographer reads them, the quick way and the thorough one', () => {
  const thorough = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })
  const names = [
    'IMG_0010.CR3',
    'IMG_0009.CR3',
    'IMG_9.CR3',
    'img_0010.cr3',
    'IMG_001a.CR3',
    'IMG_01a0.CR3',
    'a12b4',
    'a13b3',
    'a1b23',
    'é1',
    'e2',
    '',
  ]
  for (const a of names)
    for (const b of names)
      expect(Math.sign(compareFilenames(a, b)), `${a} ${b}`).toBe(Math.sign(thorough.compare(a, b)))
})
