/*
 * Runs the real menu definitions with the English source messages and compares the outcome with
 * plain lists. The shared values describe a focused project with one selected image, and a test
 * overrides only what it is about. Items are reached by their visible labels, so a changed English
 * message can fail a test here.
 */
import { createIntl } from 'react-intl'
import { expect, test } from 'vitest'
import { sourceTable } from '../../ui/locales/catalogue.ts'
import { translator } from '../../ui/locales/useTranslation.ts'
import { defaultShortcutCombos } from '../select.ts'
import {
  buildSystemMenuTemplate,
  type MenuSurroundings,
  type MenuValues,
  menuKeys,
  type ShownMenuItem,
} from './menu.ts'

const t = translator(createIntl({ locale: 'en-US', messages: sourceTable }))
const values: MenuValues = {
  tokens: { isAnyProjectView: true, projectFocused: true, ratingEnabled: true },
  selectedImageCount: 1,
  filtersOpen: false,
  isFilmstripVisible: true,
  filmstripPosition: 'leftSide',
}
/**
 * Replaces top-level values whole: a test that passes tokens loses the three default tokens.
 */
const menuWith = (changed: Partial<MenuValues>, given: Partial<MenuSurroundings> = {}) =>
  buildSystemMenuTemplate({
    platform: 'windows',
    values: { ...values, ...changed },
    t,
    isProvided: () => true,
    ...given,
  })
/**
 * Walks down one submenu per label. An unknown label gives an empty list instead of an error.
 */
const find = (items: ShownMenuItem[], ...path: string[]): ShownMenuItem[] =>
  path.reduce((inside, label) => inside.find(item => item.label === label)?.submenu ?? [], items)
const ticked = (items: ShownMenuItem[]) => items.filter(item => item.checked).map(item => item.label)

test('undo applies to the photographs, or to the text that is being edited', () => {
  // Two definitions share the label "Undo". Collecting all matches would reveal both being visible
  // at once.
  const undo = (projectFocused: boolean) =>
    find(menuWith({ tokens: { projectFocused } }), 'Edit').flatMap(item => (item.label === 'Undo' ? item.action : []))
  expect([undo(true), undo(false)]).toEqual([['PROJECT_UNDO'], ['SYSTEM_UNDO']])
})

test('a rating is ticked when all selected photographs share it', () => {
  const stars = (rating?: 3 | null) =>
    ticked(find(menuWith({ soleRatingAmongstSelectedImages: rating }), 'Photo', 'Set Star Rating'))
  expect([stars(3), stars(null), stars()]).toEqual([['3 Star Rating'], [], []])
})

test('items for missing commands leave no trace', () => {
  // Preferences is missing here, so the two separators around it must merge into one.
  const menu = menuWith({}, { isProvided: action => action === 'RENAME_PROJECT' || action === 'TAG_IMAGE' })
  const labels = (...path: string[]) => find(menu, ...path).map(item => item.label ?? '–')
  expect([labels('File'), labels('Photo'), labels('App')]).toEqual([
    ['Rename Project'],
    ['Set Tag / Reject'],
    ['About Orvelle', '–', 'Check for Updates', 'Sign Out', '–', 'Quit'],
  ])
})

test('a Mac hides and shows its programs', () => {
  const labels = (platform: 'macOS' | 'windows') =>
    ['App', 'Window'].flatMap(menu => find(menuWith({}, { platform }), menu).map(item => item.label))
  const own = ['Hide Orvelle', 'Hide Others', 'Show All', 'Bring All To Front']
  expect(labels('macOS').filter(label => own.includes(label!))).toEqual(own)
  expect(labels('windows').filter(label => own.includes(label!))).toEqual([])
})

test('the menu handles only keys that neither the page nor a text field handles', () => {
  // Quit comes last in the result because the App menu is defined after Help.
  const shortcuts = { ...defaultShortcutCombos, 'quit-tessary': 'Ctrl+Shift+Q' }
  expect(menuKeys(shortcuts, 'windows').map(({ accelerator }) => accelerator)).toEqual([
    'CmdOrCtrl+R',
    'Option+CmdOrCtrl+I',
    'Ctrl+Shift+Q',
  ])
  // Both combinations count as typed, so quitting loses its menu key and two keys remain.
  for (const keys of ['Shift+T', 'Escape'])
    expect(menuKeys({ ...shortcuts, 'quit-tessary': keys }, 'windows')).toHaveLength(2)
})
