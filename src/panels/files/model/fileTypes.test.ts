import { expect, test } from 'vitest'
import { fileTypeCountsList, toDisplayFileType } from './fileTypes.ts'

test.each([
  [{ JPG: 2 }, { list: '2 JPEG', count: 2 }],
  [
    { jpg: 1, CR3: 2, tif: 3 },
    { list: '1 JPEG, 2 CR3, and 3 TIF', count: 6 },
  ],
  [{}, { list: '', count: 0 }],
])('%j', (counts, shown) => expect(fileTypeCountsList('en-US', counts, toDisplayFileType)).toEqual(shown))
