import { expect, test } from 'vitest'
import {
  changedDecisions,
  type DecisionColumns,
  latestDecisions,
  type Reading,
  type Since,
  withOverlooked,
} from './decisionsInFiles.ts'
import type { ImageRow } from './images.ts'

test('a photograph put back from a backup gets its old stars, unless it was rated here since', () => {
  const telling = (rating: number): Reading => ({ own: { rating } })
  const { news, since, reading } = changedDecisions(telling(5), telling(0), { own: 200, side: 0 }, {})
  expect(news).toEqual({ rating: 0 })
  const putBack = (since: Since) => changedDecisions(reading, telling(5), { own: 100, side: 0 }, since).news
  expect(putBack({ ...since, rating: 300 })).toEqual({})
  expect(putBack(since)).toEqual({ rating: 5 })
})

test.each([
  ['exported beside a RAW file only repeats the stars that the side file has had before', true, {}],
  ['alone has the stars that another program has given it last', false, { rating: 4 }],
])('a JPEG %s', (_, isPair, news) => {
  const before: Reading = { own: {}, side: { rating: 4 }, beside: '9:100' }
  const now: Reading = { ...before, own: { rating: 4 }, isPair }
  expect(changedDecisions(before, now, { own: 300, side: 100 }, { rating: 200 }).news).toEqual(news)
})

test.each([
  ['counts no longer', {}, { pick: undefined }],
  ['stays if the photographer has decided since', { pick: 200 }, {}],
])('what only a JPEG says about a flag %s when its RAW file arrives', (_, since, news) => {
  const now: Reading = { own: {}, isPair: true }
  expect(changedDecisions({ own: { pick: 'rejected' } }, now, { own: 300, side: 0 }, since).news).toEqual(news)
})

test('a RAW file keeps the stars that another program has given it when its JPEG comes back', () => {
  const half = (rating: number, since: Since, at: Since) =>
    ({ rating, since: JSON.stringify(since), told: JSON.stringify({ own: {}, at }) }) as ImageRow
  const [jpeg, raw] = [half(3, { rating: 100 }, {}), half(5, {}, { rating: 200 })]
  for (const halves of [
    [jpeg, raw],
    [raw, jpeg],
  ])
    expect(latestDecisions(halves).rating).toBe(5)
})

test.each<[string, Partial<DecisionColumns & Pick<ImageRow, 'since'>>, boolean, object]>([
  ['counts where nothing was decided here', {}, true, { pick: 'rejected' }],
  ['replaces no flag that was removed here', { tagged: 0 }, true, {}],
  ['replaces no flag from here, even if a star was added since, which counts', { hide: 1 }, false, { rating: 4 }],
  ['rejects no photograph that got its stars here', { since: '{"rating":100}' }, true, {}],
  ['rejects no photograph that was cropped here', { since: '{"crop":100}' }, true, {}],
  ['rejects no photograph that was turned here', { since: '{"turned":100}' }, true, {}],
])('a flag in a photograph that was overlooked until now %s', (_, decided, areUnwritten, news) => {
  const rating = areUnwritten ? 3 : 4
  const before: Reading = { own: { rating: 3 }, isOutdated: true }
  const now: Reading = { own: { rating, pick: 'rejected' } }
  const nothing = { color: null, tagged: null, hide: null, crop: null, turned: null, taken: null, since: null }
  const image = { rating: 3, ...nothing, ...decided }
  const known = withOverlooked(before, now, image, areUnwritten)
  expect(changedDecisions(known, now, { own: 300, side: 0 }, { pick: 200 }).news).toEqual(news)
})
