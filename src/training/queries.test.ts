/*
 * Checks the folder query from request to answer. A stub in place of fetch keeps the request body
 * and returns two folders, and the query runs through the app's store, so names and dates are
 * converted in both directions.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { appStore } from '../app/store.ts'
import { trainingQueries } from './queries.ts'

let asked: unknown
beforeAll(() => {
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    asked = JSON.parse(body)
    const folder = { id: 1, absolute_path: '/2024', number_of_filtered_images: 7, exists: true }
    return Response.json({
      '/a.lrcat': [
        { ...folder, last_edit_cf_absolute_time: 0 },
        { ...folder, last_edit_cf_absolute_time: 1 },
      ],
    })
  })
})

test('requests for catalog folders include the filters, and the answer gives the time of the last edit', async () => {
  const { getLightroomCatalogsFolders } = trainingQueries.endpoints
  const question = { profileId: 's', catalogPaths: ['/a.lrcat'], filters: { starRatings: ['fiveStars' as const] } }
  const { data } = await appStore.dispatch(getLightroomCatalogsFolders.initiate(question))
  expect(asked).toMatchObject({
    lrcat_paths: ['/a.lrcat'],
    style_id: 's',
    filters: { star_ratings: ['FiveStars'] },
  })
  const edited = data!['/a.lrcat']!.map(({ lastEditedAt }) => lastEditedAt)
  // The times in the answer count seconds from the start of 2001 in UTC, so 1 becomes one second
  // after it, while 0 means no edit and becomes null.
  expect(edited).toEqual([null, Date.parse('2001-01-01T00:00:01Z')])
})
