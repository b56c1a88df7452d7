/*
 * Tests the path of a text from the system's language to the screen: detecting the locale,
 * resolving platform wordings, reading overrides and translating with values and tags. Typed dates
 * and file sizes are covered as well. Small tables made up on the spot stand in for the catalogue
 * where only the rules matter.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { createIntl } from 'react-intl'
import { afterEach, expect, test, vi } from 'vitest'
import { sourceTable } from './catalogue.ts'
import { readDate, writeDate } from './dates.ts'
import { scaleBytes } from './FormattedNumberDisplay.tsx'
import { detectLocale } from './locale.ts'
import { i18nOverridesSchema } from './overrides.ts'
import { resolveMessages } from './resolveMessages.ts'
import { translator } from './useTranslation.ts'

// Without this the warnings of one test would still be counted in the next, which expects an exact
// number of calls.
afterEach(() => vi.restoreAllMocks())

// The full tag is tried first, which finds en-GB. For de-AT only its language is supported, and
// pt-BR has neither, so it ends at en-US.
test.each([
  ['en-GB', 'en-GB'],
  ['de-AT', 'de'],
  ['es-419', 'es'],
  ['pt-BR', 'en-US'],
  ['', 'en-US'],
])('a system in "%s" is spoken to in "%s"', (preferred, locale) => expect(detectLocale(preferred)).toBe(locale))

test('the platform has its own wording, whatever the order of the texts', () => {
  // The Windows wording stands before the plain one on purpose: copying the texts in order would
  // let "Finder" overwrite "Explorer".
  const tables = { enUS: { open_windows: 'Explorer', open: 'Finder', other: 'Other' }, de: { open: 'Im Finder' } }
  expect(resolveMessages('en-US', 'windows', tables)).toEqual({ open: 'Explorer', other: 'Other' })
  expect(resolveMessages('de', 'macOS', tables)).toEqual({ open: 'Im Finder', other: 'Other' })
  // There is no table for fr, so the en-US text is used.
  expect(resolveMessages('fr', 'macOS', tables).open).toBe('Finder')
})

test('a misspelled platform is left out and reported', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(resolveMessages('en-US', 'windows', { enUS: { a_Windows: 'x', b_c: 'y' } })).toEqual({})
  expect(warn.mock.calls.flat()).toEqual([
    'Translation ID "a_Windows" has an unexpected platform qualifier "_Windows". Please check the capitalisation.',
    'Translation ID "b_c" has an unexpected "_". This is reserved for platform qualifiers.',
  ])
})

test('overrides that would break a text are left out', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const read = i18nOverridesSchema.parse
  const texts = { 'common.yes': 'Yes, {name}', 'common.no': 'Broken {name', 'common.perhaps': 'Unknown' }
  expect(read(texts)).toEqual({ 'common.yes': 'Yes, {name}' })
  expect(read(JSON.stringify(texts))).toEqual({ 'common.yes': 'Yes, {name}' })
  // Two texts are refused, one malformed and one unknown, and they are read twice, as an object
  // and as JSON.
  expect(warn).toHaveBeenCalledTimes(4)
  // One value that is not a string makes the whole payload empty, unlike a malformed text, which
  // is dropped alone.
  for (const payload of [undefined, 'no object', ['a'], { 'common.yes': 1 }]) expect(read(payload)).toEqual({})
})

test('texts are translated with values, plurals and tags', () => {
  const t = translator(createIntl({ locale: 'en-US', messages: sourceTable }))
  expect(t(null)).toBeNull()
  expect(t('common.cancel')).toBe('Cancel')
  expect(t({ id: 'ingest.ingestButton.addToProject', values: { count: 1 } })).toBe('Copy 1 photo into project')
  expect(renderToStaticMarkup(t('presetTypeSelection.option.colourOnly'))).toBe('Color <b class="font-bold">only</b>')
})

test.each([
  ['25/03/2024', ['date'], '2024-03-25T00:00:00.000Z'],
  ['25/03/2024 09:15:30 PM', ['date', 'time'], '2024-03-25T21:15:30.000Z'],
  ['25/03/2024 21:15:30', ['date', 'time24h'], '2024-03-25T21:15:30.000Z'],
  ['25/3/2024', ['date'], null],
  ['31/02/2024', ['date'], null],
] as const)('the typed date "%s" is read strictly', (text, formats, expected) => {
  const time = readDate(text, ...formats)
  // A null has to be kept apart, since `new Date(null)` would be the start of 1970.
  expect(time === null ? null : new Date(time).toISOString()).toBe(expected)
  if (time !== null) expect(formats.map(format => writeDate(time, format)).join(' ')).toBe(text)
})

// 64e9 is divided by 1000 three times and becomes 64 GB. TB is the last unit, so 5e15 stops there
// at 5000.
test('sizes are shown in the largest unit that fits', () => {
  expect([999, 1500, 64e9, 5e15].map(scaleBytes)).toEqual([
    { value: 999, unit: 'B' },
    { value: 1.5, unit: 'KB' },
    { value: 64, unit: 'GB' },
    { value: 5000, unit: 'TB' },
  ])
})
