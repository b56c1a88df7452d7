/*
 * Holds the lines of the shortcut lists and decides which commands can get other keys and which
 * keys take effect. The set of changeable commands is derived from the lines once, when the module
 * loads, so moving or fixing a line also changes how keys are exchanged during rebinding. The
 * lists are filtered anew at each call, by what the caller provides. Whether keys take effect
 * depends on the table of commands alone, and not on the lines.
 */
import { RATINGS_ARTICLE } from '../../shell/addresses.ts'
import { type AcceleratorString, areSameKeys, type Platform } from '../../ui/keys/accelerators.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import { type CommandId, defaultKeyboardShortcuts, type ShortcutDefinition } from './table.ts'

/** One line in a list of shortcuts. */
interface ShortcutRow {
  /** The commands of this line. Only the keys of the first can be changed. */
  ids: readonly [CommandId, ...CommandId[]]
  /**
   * The object form is for the one message that takes a value, the number of stars. Other lines
   * name a plain message.
   */
  label: PlainMessageId | { id: 'shortcuts.shortcut.applyStarRating'; values: { rating: number } }
  /** Keys to hold during a click. They are shown instead of the keys of the commands. */
  click?: AcceleratorString
  /** Shows the line only if this command exists. It is for actions that a view handles itself. */
  existsWith?: CommandId
  /** Shows the line only in the overview, because its keys cannot be changed one by one. */
  isFixed?: true
}
interface ShortcutSection {
  title: PlainMessageId
  /** A link to more information, shown in the overview. */
  link?: { url: string; title: PlainMessageId }
  /**
   * Lines appear in this order. A section whose lines are all filtered out is not listed.
   */
  rows: readonly ShortcutRow[]
}

/**
 * Builds a changeable line for one rating: 3 gives the command "rate-3-star" and the value 3 for
 * the label.
 */
const rate = (rating: 1 | 2 | 3 | 4 | 5): ShortcutRow => ({
  ids: [`rate-${rating}-star`],
  label: { id: 'shortcuts.shortcut.applyStarRating', values: { rating } },
})

/**
 * A command may occur in several lines, so its id does not identify a line. "select-all-images" is
 * fixed under navigation, where it stands for a click, and changeable under edit.
 */
const shortcutSections: readonly ShortcutSection[] = [
  {
    title: 'shortcuts.viewer.sectionHeader.navigation',
    rows: [
      { ids: ['previous-image', 'next-image'], label: 'shortcuts.shortcut.prevOrNextImage', isFixed: true },
      { ids: ['previous-scene', 'next-scene'], label: 'shortcuts.shortcut.prevOrNextScene', isFixed: true },
      {
        ids: ['previous-image-loop-in-scene', 'next-image-loop-in-scene'],
        label: 'shortcuts.shortcut.cycleThroughImagesInAScene',
        isFixed: true,
      },
      {
        ids: ['select-all-images'],
        click: 'CmdOrCtrl+Shift+Click',
        label: 'shortcuts.shortcut.selectAllImagesInAScene',
        isFixed: true,
      },
      { ids: ['undo-project-action'], label: 'shortcuts.shortcut.undo', isFixed: true },
      { ids: ['redo-project-action'], label: 'shortcuts.shortcut.redo', isFixed: true },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.ratings',
    link: { url: RATINGS_ARTICLE, title: 'shortcuts.viewer.sectionHeaderLink.ratings' },
    rows: [
      rate(1),
      rate(2),
      rate(3),
      rate(4),
      rate(5),
      { ids: ['clear-star-rating'], label: 'shortcuts.shortcut.clearStarRating' },
      { ids: ['rate-red'], label: 'shortcuts.shortcut.applyColorRatingRed' },
      { ids: ['rate-yellow'], label: 'shortcuts.shortcut.applyColorRatingYellow' },
      { ids: ['rate-green'], label: 'shortcuts.shortcut.applyColorRatingGreen' },
      { ids: ['rate-blue'], label: 'shortcuts.shortcut.applyColorRatingBlue' },
      { ids: ['rate-purple'], label: 'shortcuts.shortcut.applyColorRatingPurple' },
      { ids: ['clear-color-rating'], label: 'shortcuts.shortcut.clearColorRating' },
      { ids: ['clear-star-and-color-ratings'], label: 'shortcuts.shortcut.clearAllRatings' },
      { ids: ['tag-image'], label: 'shortcuts.shortcut.tagImage' },
      { ids: ['untag-image'], label: 'shortcuts.shortcut.untagImage' },
      { ids: ['reject-image'], label: 'shortcuts.shortcut.rejectImage' },
      {
        ids: [
          'filter-1-star',
          'filter-2-star',
          'filter-3-star',
          'filter-4-star',
          'filter-5-star',
          'filter-red',
          'filter-yellow',
          'filter-green',
          'filter-blue',
          'filter-purple',
        ],
        label: 'shortcuts.shortcut.toggleRatingFilter',
        isFixed: true,
      },
      {
        ids: ['filter-1-star'],
        click: 'CmdOrCtrl+Click',
        label: 'shortcuts.shortcut.excludeRatingFilter',
        isFixed: true,
      },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.zoom',
    rows: [
      { ids: ['toggle-zoom-mode'], label: 'shortcuts.shortcut.toggleZoomModeIgnoringFaces' },
      { ids: ['toggle-zoom-to-face'], label: 'shortcuts.shortcut.toggleZoomMode' },
      { ids: ['zoom-in'], label: 'shortcuts.shortcut.zoomIn' },
      { ids: ['zoom-out'], label: 'shortcuts.shortcut.zoomOut' },
      { ids: ['previous-face', 'next-face'], label: 'shortcuts.shortcut.prevOrNextFaceWhenInZoomMode', isFixed: true },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.closeups',
    rows: [
      { ids: ['toggle-face-panel', 'toggle-face-panel-alt'], label: 'shortcuts.shortcut.showHideCloseUpsPanelFace' },
      { ids: ['toggle-pan-panel', 'toggle-pan-panel-alt'], label: 'shortcuts.shortcut.showHideCloseUpsPanelPanMode' },
      {
        ids: ['close-ups-increase-panel-size', 'close-ups-decrease-panel-size'],
        existsWith: 'toggle-face-panel',
        label: 'shortcuts.shortcut.increaseOrDecreaseCloseUpsPanelSize',
        isFixed: true,
      },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.edit',
    rows: [
      { ids: ['select-all-images'], label: 'shortcuts.shortcut.selectAllThumbs' },
      { ids: ['rotate-ccw'], label: 'shortcuts.shortcut.rotateImageLeft' },
      { ids: ['rotate-cw'], label: 'shortcuts.shortcut.rotateImageRight' },
      { ids: ['ship'], label: 'shortcuts.shortcut.shipImagesToEditingProgram' },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.workspace',
    rows: [
      { ids: ['grid-view'], label: 'shortcuts.shortcut.gridView' },
      { ids: ['scenes-view'], label: 'shortcuts.shortcut.scenesView' },
      { ids: ['survey-mode'], label: 'shortcuts.shortcut.surveyModeImageCompare' },
      { ids: ['survey-mode-with-faces'], label: 'shortcuts.shortcut.surveyModeFaceCompare' },
      { ids: ['loupe-view'], label: 'shortcuts.shortcut.loupe' },
      { ids: ['toggle-filmstrip-location'], label: 'shortcuts.shortcut.changeFilmstripOrientation' },
      { ids: ['filmstrip-visibility'], label: 'shortcuts.shortcut.hideFilmstrip' },
      { ids: ['toggle-shot-info-panel'], label: 'shortcuts.shortcut.showHideShotInformation' },
      { ids: ['toggle-crop-panel'], label: 'shortcuts.shortcut.showHideCropPanel' },
      { ids: ['reset-zoom'], label: 'shortcuts.shortcut.resetLoupeView' },
    ],
  },
]

/**
 * Takes only the first command of each line that is not fixed, so "toggle-face-panel" is in the
 * set and "toggle-face-panel-alt" is not. One changeable line is enough: "select-all-images" is
 * included despite its fixed line. This runs while the module loads and therefore has to stand
 * below the sections.
 */
const editable = new Set<string>(
  shortcutSections.flatMap(({ rows }) => rows.filter(row => !row.isFixed).map(({ ids }) => ids[0])),
)
/** Whether the photographer sees this command's keys in the list where keys are changed. */
export const isEditable = (id: string): boolean => editable.has(id)

/** Returns all shortcuts, or only those that can be changed. Commands that don't exist yet are left out. */
export function listShortcuts(
  isProvided: (action: string) => boolean,
  { isEditable = false } = {},
): readonly ShortcutSection[] {
  // Without "existsWith", the first command decides for the whole line; the others are not asked.
  // The line for the panel size is listed if "toggle-face-panel" is provided, whatever is true of
  // its own two commands. Here isEditable is the option of the call and hides the exported
  // function of the same name. Fixed lines are dropped only when that option is set.
  const isListed = ({ ids, existsWith = ids[0], isFixed }: ShortcutRow) =>
    isProvided(defaultKeyboardShortcuts[existsWith].action) && !(isEditable && isFixed)
  // Copies each section before replacing its lines, so that the shared constant stays complete for
  // the next call. Sections without lines go afterwards, which prevents a heading with nothing
  // below it.
  return shortcutSections
    .map(section => ({ ...section, rows: section.rows.filter(isListed) }))
    .filter(({ rows }) => rows.length > 0)
}

/** Whether the command's keys run it. If two commands have the same keys, only the first in the table gets them. */
export function isReachable(
  id: CommandId,
  combinations: Readonly<Record<string, AcceleratorString>>,
  platform: Platform,
): boolean {
  // Only commands with the same condition compete for keys. The conditions are compared as they
  // are written, so two that mean the same but are worded differently do not count as equal.
  const { when } = defaultKeyboardShortcuts[id]
  // The entries come in the order in which the table lists them, and this order decides who wins.
  // Moving a command in the table can therefore change which of two gets the keys.
  const rows = Object.entries<ShortcutDefinition>(defaultKeyboardShortcuts)
  // Looks for the first command with this condition and these keys and checks that it is the one
  // asked about. If two commands share both, the search ends at the earlier one each time: the
  // answer is true for it and false for the later one. If nothing matches, not even the command
  // itself, the answer is false.
  return (
    rows.find(row => row[1].when === when && areSameKeys(combinations[row[0]]!, combinations[id]!, platform))?.[0] ===
    id
  )
}
