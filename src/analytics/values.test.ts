/*
 * Pins down the exact strings that usage events carry for filters, pages, selections and names.
 */
import { expect, test } from 'vitest'
import { routes } from '../core/routes.ts'
import { filterAnalyticsValues, pageNameOf, selectionStateAnalytics, snakeCase } from './values.ts'

const filter = (...param: (string | number | null)[]) => ({ SHOW_BY_RATING: { type: 'SHOW_BY_RATING', param } })

// Null and 0 are both falsy, so each becomes `no_star`. An empty `param` also gives `no_star`,
// while a missing filter gives `no_filter`.
test.each([
  ['stars and none', filter(3, null, 0), ['3_star', 'no_star', 'no_star']],
  ['a filter without values', filter(), ['no_star']],
  ['no filter', {}, ['no_filter']],
])('the star filter with %s', (_, filters, expected) =>
  expect(filterAnalyticsValues(filters, 'star')).toEqual(expected),
)

test.each([
  [routes.projectOpenLoupeView, 'loupe'],
  [routes.newProjectSource, 'project_creation'],
  [routes.newProjectShootType, 'project_creation'],
  [routes.importing, undefined],
])('the page at %s counts as %s', (route, expected) => expect(pageNameOf(route)).toBe(expected))

// Equality is tested before zero, so 0 of 0 counts as `all_true`.
test.each([
  [0, 0, 'all_true'],
  [0, 4, 'all_false'],
  [2, 4, 'mixed_selection'],
])('%i of %i chosen', (count, total, expected) => expect(selectionStateAnalytics(count, total)).toBe(expected))

// A run of capitals stays one word, digits form their own, and hyphens and spaces only separate.
test.each([
  ['selectDestination', 'select_destination'],
  ['lightroomCC', 'lightroom_cc'],
  ['captureOne26', 'capture_one_26'],
  ['post-crash restore', 'post_crash_restore'],
])('%s in snake case', (text, expected) => expect(snakeCase(text)).toBe(expected))
