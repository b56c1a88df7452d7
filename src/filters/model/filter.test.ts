/*
 * Checks what a click does to a filter's values, and which images the predicates let through. The
 * click tests compare lists of values exactly, order included. The predicate tests share three
 * normalized images: `passing` runs them through a set of filters with an optional context and
 * returns the ids in image order, so changing one image can affect several rows of the table.
 * Highlights and focus scores are tested with small inputs of their own.
 */
import { describe, expect, test } from 'vitest'
import { smallDocument } from '../../../test/smallProject.ts'
import { normalizeProjectAssets } from '../../images/model/assets.ts'
import {
  addFilterValue,
  buildAllButOneFilter,
  type Filters,
  type FilterValue,
  toggleFocusScoreFilterValue,
  togglePersonFilterValue,
} from '../../images/model/filter.ts'
import type { Asset } from '../../images/model/image.ts'
import { buildFilterPredicate, type FilterContext, matchesFocusScoreFilter } from './predicate.ts'

describe('a click on a value', () => {
  // An empty focus filter acts like one with both 'all' and 'no-score': a click on 'no-score'
  // leaves ['all'] either way. Removing the last score brings 'all' back, and switching 4 and 6 to
  // 'filter-below' keeps only 6, the score that sets the limit.
  test.each<[clicked: FilterValue, filter: FilterValue[], expected: FilterValue[]]>([
    ['all', [], ['all', 'no-score']],
    ['no-score', [], ['all']],
    ['4', [], ['no-score', '4', 'filter-above']],
    ['all', ['all', 'no-score'], ['all', 'no-score']],
    ['no-score', ['all', 'no-score'], ['all']],
    ['all', ['no-score', '4', 'filter-above'], ['no-score', 'all']],
    ['6', ['no-score', '4', 'filter-exact'], ['no-score', '4', '6', 'filter-exact']],
    ['filter-below', ['no-score', '4', '6', 'filter-exact'], ['no-score', '6', 'filter-below']],
    ['4', ['no-score', '4', 'filter-exact'], ['all', 'no-score', 'filter-exact']],
    ['7', ['all', '4', 'filter-above'], ['7', 'filter-above']],
  ])('%s turns the focus filter %j into %j', (clicked, filter, expected) => {
    expect(toggleFocusScoreFilterValue(clicked, filter)).toEqual(expected)
  })

  // The first person brings a mode along, and removing the last one takes it away again. The empty
  // list that remains makes the filter inactive.
  test.each<[clicked: FilterValue, filter: FilterValue[], expected: FilterValue[]]>([
    ['ann', [], ['ann', 'mode:any']],
    ['mode:all', ['ann', 'bob', 'mode:any'], ['ann', 'bob', 'mode:all']],
    ['ann', ['ann', 'mode:all'], []],
  ])('%s turns the people filter %j into %j', (clicked, filter, expected) => {
    expect(togglePersonFilterValue(clicked, filter)).toEqual(expected)
  })

  test('adds a star only once, and keeps the other tags when one is to be hidden', () => {
    // The filter already holds 3, so only null is new.
    const filter = addFilterValue(
      { filterType: 'SHOW_BY_RATING', filterParam: 3 },
      { type: 'SHOW_BY_RATING', param: [3, null] },
    )
    expect(filter.param).toEqual([3, null])
    expect(buildAllButOneFilter({ filterType: 'SHOW_BY_TAG', filterParam: 'rejected' })?.param).toEqual([
      'tagged',
      'untagged',
    ])
  })
})

/**
 * The capture times of `late` and `next` lie on either side of midnight UTC, and only `next` has a
 * verdict and a colour. `plain` shows how filters treat missing values.
 */
const images = normalizeProjectAssets(
  smallDocument({
    late: {
      rating: 4,
      capture_time: '2026-06-20T23:30:00.00+00:00',
      path: '/shoots/wedding/day1/late',
      serial: 's1',
      scene: 'A',
      focus_score: 7,
    },
    next: {
      rating: 2,
      color: 'Red',
      capture_time: '2026-06-21T02:00:00.00+00:00',
      path: '/shoots/wedding/next',
      serial: 's2',
      scene: 'B',
      distill_result: 'unlikely',
    },
    plain: {},
  }),
).buckets.flat()
const passing = (filters: Record<string, FilterValue[]>, context?: FilterContext) => {
  // The predicate picks its test by `type` and not by the key, so the type has to be written into
  // each filter.
  const all: Filters = Object.fromEntries(Object.entries(filters).map(([type, param]) => [type, { type, param }]))
  return images.filter(buildFilterPredicate(all, context)).map(({ id }) => id)
}

// Rows without a context use the defaults: an image must pass all filters, and advanced ones
// apply. In the folder row the project's parent '/shoots' is cut off, so '/shoots/wedding/day1'
// becomes '/wedding/day1', while `next`, directly in '/wedding', fails.
test.each<[string, Record<string, FilterValue[]>, expected: string[], FilterContext?]>([
  ['images without stars', { SHOW_BY_RATING: [null, 2] }, ['next', 'plain']],
  ['images that pass every filter', { SHOW_BY_RATING: [2, 4], SHOW_BY_COLOR: ['Red'] }, ['next']],
  ['images that pass any filter', { SHOW_BY_RATING: [4], SHOW_BY_COLOR: ['Red'] }, ['late', 'next'], { method: 'any' }],
  ['a filter without values lets everything pass', { SHOW_BY_RATING: [] }, ['late', 'next', 'plain']],
  ['a filter without values lets nothing pass if any filter is enough', { SHOW_BY_RATING: [] }, [], { method: 'any' }],
  ["days follow the camera's clock", { SHOW_BY_DATE: ['20/06/2026'] }, ['late']],
  ['two cameras of the same model', { SHOW_BY_CAMERA_MODEL: ['s2'] }, ['next']],
  [
    'folders relative to the project',
    { SHOW_BY_FOLDER: ['/wedding/day1'] },
    ['late'],
    { projectPath: '/shoots/wedding' },
  ],
  [
    'images without a verdict count as potential picks',
    { SHOW_BY_FIRST_PASS_RESULT: ['potential'] },
    ['late', 'plain'],
  ],
  ['images without a rank pass', { SHOW_BY_FIRST_PASS_PLUS: ['bestInScene'] }, ['late', 'next', 'plain']],
  ['unknown filters are ignored', { SHOW_BY_TAGGED: ['x'] }, ['late', 'next', 'plain']],
  ['advanced filters turned off', { SHOW_BY_DATE: ['20/06/2026'] }, ['late', 'next', 'plain'], { withAdvanced: false }],
  [
    'a filter by people hides nothing until the people are known',
    { SHOW_BY_PERSON: ['ann', 'mode:any'] },
    ['late', 'next', 'plain'],
  ],
  [
    'one of the people',
    { SHOW_BY_PERSON: ['ann', 'bob', 'mode:any'] },
    ['late', 'next'],
    {
      imagePersons: new Map([
        ['late', ['ann', 'bob']],
        ['next', ['bob']],
      ]),
    },
  ],
  [
    'all of the people',
    { SHOW_BY_PERSON: ['ann', 'bob', 'mode:all'] },
    ['late'],
    {
      imagePersons: new Map([
        ['late', ['ann', 'bob']],
        ['next', ['bob']],
      ]),
    },
  ],
])('%s', (_, filters, expected, context) => expect(passing(filters, context)).toEqual(expected))

test('promoted images count as highlights, and the best of each scene no longer count as best', () => {
  // The three images differ only in id and scene. Only `a` is promoted; `alike` is in scene B,
  // outside `highlightSceneIds`, and is still expected to drop to 'aboveAverage'.
  const ranked = (id: string) =>
    ({
      ...images[0]!,
      id,
      sceneId: id === 'alike' ? 'B' : 'A',
      firstPassPlusResult: { assessmentType: 'bestInScene' },
    }) as Asset
  const highlights = { promotedAssetIds: new Set(['a']), highlightSceneIds: new Set(['A']) }
  const passes = (type: string) =>
    ['a', 'b', 'alike'].filter(id =>
      buildFilterPredicate({ f: { type: 'SHOW_BY_FIRST_PASS_PLUS', param: [type] } }, { highlights })(ranked(id)),
    )
  expect([passes('shootHighlight'), passes('bestInScene'), passes('aboveAverage')]).toEqual([['a'], [], ['b', 'alike']])
})

// With 'filter-above' the lowest chosen score is the limit, with 'filter-below' the highest. A
// mode without any score restricts nothing, so even null passes.
test.each<[param: FilterValue[], passing: (number | null)[]]>([
  [
    ['no-score', '7', 'filter-above'],
    [null, 7, 9],
  ],
  [
    ['7', 'filter-below'],
    [2, 7],
  ],
  [
    ['2', '9', 'filter-exact'],
    [2, 9],
  ],
  [
    ['all', 'no-score'],
    [null, 2, 7, 9],
  ],
  [['all'], [2, 7, 9]],
  [['no-score'], [null]],
  [['filter-exact'], [null, 2, 7, 9]],
])('the focus filter %j lets %j through', (param, expected) => {
  expect([null, 2, 7, 9].filter(matchesFocusScoreFilter(param))).toEqual(expected)
})
