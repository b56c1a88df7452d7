/*
 * Checks the events built for a catalog that could not be indexed and for a finished reading of
 * metadata. Both tests call the builders directly and compare just the fields they name, so
 * further fields in the data do not fail them.
 */
import { expect, test } from 'vitest'
import type { EngineEvents } from '../../../platform/engine/contract.ts'
import { smallDocument } from '../../../test/smallProject.ts'
import { catalogIndexedEvent } from './catalogs.ts'
import { metadataReadingCompletedEvent } from './scans.ts'

// A folder called Dropboxes must not pass for Dropbox, and a cloud folder is found with
// backslashes and in lower case too.
test.each([
  ['/Users/ann/Dropbox/._Weddings.lrcat', true, 'dropbox'],
  ['/Users/ann/Dropboxes/Weddings.lrcat', false, null],
  ['/Users/ann/Library/Mobile Documents/com~apple~CloudDocs/Weddings.lrcat', false, 'icloud'],
  ['D:\\ann\\onedrive\\Weddings.lrcat', false, 'onedrive'],
])('of the catalog %s that could not be read tells whether it is hidden and in which cloud', (path, hidden, cloud) => {
  const data = { id: 'i', attributes: { succeeded: false, lrcat_file: path } }
  expect(catalogIndexedEvent(data as EngineEvents['lrcat_index_completed']['data']).data).toMatchObject({
    is_hidden_catalog: hidden,
    is_cloud_storage: cloud !== null,
    cloud_provider: cloud,
  })
})

test('existing ratings are counted, and file names are checked for the order of capture', () => {
  const at = (capture_time: string, pseudo_capture_index: number) => ({ capture_time, pseudo_capture_index })
  // Images a and b share a moment, so b's index 9 is skipped and the guesses compared are 1 and
  // `last`: 2 keeps them rising, 0 does not.
  const told = (last: number) =>
    metadataReadingCompletedEvent(
      'p',
      5,
      smallDocument({
        a: { ...at('2026-01-01T10', 1), rating: 3, color: 'Red' },
        b: { ...at('2026-01-01T10', 9), hide: true, tagged: true },
        c: { ...at('2026-01-01T11', last), tagged: true, status: 0 },
      }).data,
    ).data
  // Image c has status 0 and is not counted as read, yet its tag is. Image b is both hidden and
  // tagged and counts as rejected.
  expect(told(2)).toMatchObject({
    images_read: 2,
    heuristic_matched_capture_times: true,
    pre_existing_rating_counts: { none: 2, 3: 1 },
    pre_existing_color_counts: { none: 2, Red: 1 },
    pre_existing_flag_counts: { untagged: 1, tagged: 1, rejected: 1 },
  })
  expect(told(0)).toMatchObject({ heuristic_matched_capture_times: false })
})
