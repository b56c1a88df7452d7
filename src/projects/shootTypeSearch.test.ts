/*
 * Checks the shoot type menu by flattening the search result into short strings, so that order,
 * headings and dividers are compared at once. The recent labels are state shared by the whole
 * module, so they are emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import de from '../ui/locales/de.json' with { type: 'json' }
import en from '../ui/locales/en-US.json' with { type: 'json' }
import type { Translate } from '../ui/locales/useTranslation.ts'
import { shootTypeLabels } from './model/shootTypeLabels.ts'
import { recentShootTypes, rememberShootType, searchShootTypes, shootTypeMessageId } from './shootTypeSearch.ts'

/**
 * Looks texts up directly in the locale file, so the expected labels depend on its wording.
 */
const english = ((id: keyof typeof en) => en[id]) as Translate
const german = ((id: keyof typeof de) => de[id]) as Translate
/** Lists the labels as the menu shows them: headings in brackets, and labels that can be added after a plus sign. */
const shown = (query: string, t = english) =>
  searchShootTypes(query, t).map(({ type, label, displayLabel }) => {
    if (type === 'divider') return '-'
    return type === 'section-heading' ? `[${label}]` : type === 'action' ? `+${label}` : displayLabel
  })
/**
 * Ends in a separator because each case appends its own entry for adding the query.
 */
const ofWedding = '[Your search], Wedding, -, [Related], Bridal shower, Elopement, Proposal, Rehearsal dinner, -, '

beforeEach(() => {
  // A new variable for each test, so nothing stored by one test reaches the next.
  let kept: string | null = null
  vi.stubGlobal('localStorage', { getItem: () => kept, setItem: (_: string, text: string) => (kept = text) })
  recentShootTypes.set([])
})

// Matching ignores case and outer spaces, but the label to add keeps them, as in `+ Wed `. Without
// a match, that label moves up under the first heading and popular ones follow.
test.each([
  ['we', `${ofWedding}+we`],
  [' Wed ', `${ofWedding}+ Wed `],
  ['b', '[Your search], Baby shower, Bachelor party, Bachelorette party, Badminton, Band promo, -, +b'],
  ['qqqq', '[Your search], +qqqq, -, [Popular], Engagement, Event, Maternity, Parents and children, Portrait'],
])('"%s" offers %s', (query, offered) => expect(shown(query).join(', ')).toBe(offered))

test('a misspelled word finds the right label in both languages', () => {
  expect(shown('weding')).toContain('Wedding')
  expect(shown('hochz', german)).toContain('Hochzeit')
  // The English word must also find its label in the German menu.
  expect(shown('wedding', german)).toContain('Hochzeit')
})

test('the last chosen label comes first, and only once', () => {
  // Portrait is chosen twice and moves to the front instead of appearing again. It is also left
  // out of the popular labels, which fill the menu up to six.
  for (const label of ['My own', 'Portrait', 'Wedding', 'Portrait']) rememberShootType(label)
  expect(shown('')).toEqual([
    '[Recent]',
    'Portrait',
    'Wedding',
    'My own',
    '-',
    '[Popular]',
    'Engagement',
    'Event',
    'Maternity',
  ])
  // Of 20 labels 16 are kept, and the newest six fill the menu, which leaves no room for popular
  // ones.
  for (let at = 0; at < 20; at++) rememberShootType(`Type ${at}`)
  expect(recentShootTypes.get()).toHaveLength(16)
  expect(shown('')).toEqual(['[Recent]', ...[19, 18, 17, 16, 15, 14].map(at => `Type ${at}`)])
})

test('every label has a text', () => {
  // A label with no English text gives undefined here and so lands in the list, which must be
  // empty.
  expect(shootTypeLabels.filter(label => en[shootTypeMessageId(label) as keyof typeof en] !== label)).toEqual([])
})
