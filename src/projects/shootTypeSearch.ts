/*
 * Builds the combobox entries for choosing a type of shoot and remembers the labels that were
 * chosen. A query is first compared with the start of the labels, and only when none begins with
 * it does the fuzzy index answer. An empty query leads to recent and popular labels instead. Items
 * carry the untranslated label as their identity beside the translated text, so history, related
 * labels and the removal of duplicates do not depend on the language.
 */
import Fuse from 'fuse.js'
import { persistedList } from '../core/persistedValue.ts'
import {
  type ComboboxEntry,
  compareItemLabels,
  limitMenuItems,
  makeAddItemAction,
  sectionWithHeading,
} from '../ui/combobox/entries.tsx'
import type { PlainMessageId } from '../ui/locales/messages.ts'
import type { Translate } from '../ui/locales/useTranslation.ts'
import { onlyRelated, popularShootTypes, relatedShootTypes, shootTypeLabels } from './model/shootTypeLabels.ts'

export type ShootTypeItem = ComboboxEntry

/**
 * Labels in `onlyRelated` are left out here, so neither the prefix match nor the fuzzy index finds
 * them. `filter` returns a new array, so sorting does not reorder `shootTypeLabels`.
 */
const suggestions = shootTypeLabels.filter(label => !onlyRelated.includes(label)).sort((a, b) => a.localeCompare(b))
const labels: readonly string[] = shootTypeLabels
const popular: readonly string[] = popularShootTypes
const related: Readonly<Record<string, readonly string[] | undefined>> = relatedShootTypes
/**
 * Fuse scores run from 0 for a perfect match to 1 for a complete mismatch, so a lower limit is
 * stricter.
 */
const UNLIKE = 0.4
const KEPT = 16

/**
 * Labels for which the general rule gives another id: it would turn "Track & field" into
 * `trackField` and "Quinceañera" into `quinceaEra`.
 */
const messageIds: Record<string, string> = { Quinceañera: 'quinceanera', 'Track & field': 'trackAndField' }
/** Returns the id of a label's text: "Parents and children" has `common.shootType.parentsAndChildren`. */
export const shootTypeMessageId = (label: string) =>
  `common.shootType.${
    messageIds[label] ?? label.toLowerCase().replace(/[^a-z0-9]+(.)/g, (_, letter: string) => letter.toUpperCase())
  }` as PlainMessageId

/** Labels that were chosen before, newest last. */
export const recentShootTypes = persistedList<string>('recent-shoot-types')
export function rememberShootType(label: string): void {
  // Choosing a label again moves it to the end: a, b, c becomes b, c, a. The slice then drops the
  // oldest from the front.
  recentShootTypes.set(before => [...before.filter(other => other !== label), label].slice(-KEPT))
}

/** Returns the labels offered for what the photographer has typed. */
export function searchShootTypes(query: string, t: Translate): ShootTypeItem[] {
  const sought = query.trim().toLowerCase()
  if (!sought) return defaultShootTypeItems(t)
  const { items, popularItems, index } = inLanguage(t)
  const addNew = (size: 'small' | 'large') => makeAddItemAction(query, t('newProject.shootType.addNew'), size)
  const yourSearch = t('newProject.shootType.section.yourSearch')

  // Both texts are compared, so the English label is also found in another language.
  const matches = items.filter(({ label, displayLabel }) =>
    [label, displayLabel].some(text => text?.toLowerCase().startsWith(sought)),
  )
  if (matches.length) {
    // Several matches can share a related label or be related to each other. `once` keeps the
    // first entry, so a match stays in the upper section.
    const alike = matches.flatMap(({ label }) => related[label] ?? []).map(label => itemOf(label, t))
    const found = once([
      ...sectionWithHeading(yourSearch, matches),
      ...sectionWithHeading(t('newProject.shootType.section.related'), alike.sort(compareItemLabels)),
    ])
    // The divider and the add action follow after the limit, so it cannot cut them off.
    return [...limitMenuItems(found, 5), { type: 'divider', label: 'divider' }, addNew('small')]
  }

  const alike = index.search(sought).filter(({ score = 1 }) => score < UNLIKE)
  // Five similar labels give `related`, two give `relatedPopular` and none gives `popular`. The
  // popular items are appended in each case.
  const heading = alike.length >= 5 ? 'related' : alike.length ? 'relatedPopular' : 'popular'
  const found = once([
    ...sectionWithHeading(yourSearch, [addNew('large')]),
    ...sectionWithHeading(t(`newProject.shootType.section.${heading}`), [
      ...alike.map(({ item }) => item),
      ...popularItems,
    ]),
  ])
  return limitMenuItems(found)
}

/** Returns the labels offered before anything is typed: recent and popular ones. */
export function defaultShootTypeItems(t: Translate): ShootTypeItem[] {
  const recent = recentShootTypes.get().toReversed()
  // `popularItems` is shared through the cache, so it is copied before sorting.
  const popularItems = inLanguage(t).popularItems.toSorted(compareItemLabels)
  const items = [
    ...(recent.length
      ? sectionWithHeading(
          t('newProject.shootType.section.recent'),
          recent.map(label => itemOf(label, t)),
        )
      : []),
    ...sectionWithHeading(t('newProject.shootType.section.popular'), popularItems, false),
  ]
  // Recent labels come first, so one that is also popular appears only among the recent ones.
  return limitMenuItems(once(items))
}

/** Translates a label. A label that the photographer typed stays as it is. */
export const labelInLanguage = (label: string, t: Translate): string =>
  labels.includes(label) ? (t(shootTypeMessageId(label)) as string) : label
const itemOf = (label: string, t: Translate): ShootTypeItem => ({
  type: 'item',
  label,
  displayLabel: labelInLanguage(label, t),
})

function once(items: readonly ShootTypeItem[]): ShootTypeItem[] {
  const seen = new Set<string>()
  // `add` returns the set, which is truthy, so the first entry with a label passes and later ones
  // do not.
  return items.filter(({ label }) => !seen.has(label) && seen.add(label))
}

interface Localised {
  items: readonly ShootTypeItem[]
  popularItems: readonly ShootTypeItem[]
  index: Fuse<ShootTypeItem>
}
/** Search data of each language, keyed by its translation function. */
const localised = new WeakMap<Translate, Localised>()

function inLanguage(t: Translate): Localised {
  const known = localised.get(t)
  if (known) return known
  const items = suggestions.map(label => itemOf(label, t))
  const made = {
    items,
    popularItems: items.filter(({ label }) => popular.includes(label)),
    index: new Fuse(items, { keys: ['label', 'displayLabel'], includeScore: true }),
  }
  localised.set(t, made)
  return made
}
