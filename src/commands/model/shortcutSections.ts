import type { PlainMessageId } from '../../ui/locales/messages.ts'
import type { CommandId } from './table.ts'

interface ShortcutRow {
  id: CommandId
  label: PlainMessageId | { id: 'shortcuts.shortcut.applyStarRating'; values: { rating: number } }
}

const rate = (rating: 1 | 2 | 3 | 4 | 5): ShortcutRow => ({
  id: `rate-${rating}-star`,
  label: { id: 'shortcuts.shortcut.applyStarRating', values: { rating } },
})

interface ShortcutSection<Row> {
  title: PlainMessageId
  rows: readonly Row[]
}

/** The commands whose keys can be changed one by one. */
export const shortcutSections: readonly ShortcutSection<ShortcutRow>[] = [
  {
    title: 'shortcuts.viewer.sectionHeader.ratings',
    rows: [
      rate(1),
      rate(2),
      rate(3),
      rate(4),
      rate(5),
      { id: 'clear-star-rating', label: 'shortcuts.shortcut.clearStarRating' },
      { id: 'rate-red', label: 'shortcuts.shortcut.applyColorRatingRed' },
      { id: 'rate-yellow', label: 'shortcuts.shortcut.applyColorRatingYellow' },
      { id: 'rate-green', label: 'shortcuts.shortcut.applyColorRatingGreen' },
      { id: 'rate-blue', label: 'shortcuts.shortcut.applyColorRatingBlue' },
      { id: 'rate-purple', label: 'shortcuts.shortcut.applyColorRatingPurple' },
      { id: 'clear-color-rating', label: 'shortcuts.shortcut.clearColorRating' },
      { id: 'clear-star-and-color-ratings', label: 'shortcuts.shortcut.clearAllRatings' },
      { id: 'tag-image', label: 'shortcuts.shortcut.tagImage' },
      { id: 'untag-image', label: 'shortcuts.shortcut.untagImage' },
      { id: 'reject-image', label: 'shortcuts.shortcut.rejectImage' },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.zoom',
    rows: [
      { id: 'toggle-zoom-mode', label: 'shortcuts.shortcut.toggleZoomModeIgnoringFaces' },
      { id: 'toggle-zoom-to-face', label: 'shortcuts.shortcut.toggleZoomMode' },
      { id: 'zoom-in', label: 'shortcuts.shortcut.zoomIn' },
      { id: 'zoom-out', label: 'shortcuts.shortcut.zoomOut' },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.closeups',
    rows: [
      { id: 'toggle-face-panel', label: 'shortcuts.shortcut.showHideCloseUpsPanelFace' },
      { id: 'toggle-pan-panel', label: 'shortcuts.shortcut.showHideCloseUpsPanelPanMode' },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.edit',
    rows: [
      { id: 'select-all-images', label: 'shortcuts.shortcut.selectAllThumbs' },
      { id: 'rotate-ccw', label: 'shortcuts.shortcut.rotateImageLeft' },
      { id: 'rotate-cw', label: 'shortcuts.shortcut.rotateImageRight' },
      { id: 'ship', label: 'shortcuts.shortcut.shipImagesToEditingProgram' },
    ],
  },
  {
    title: 'shortcuts.viewer.sectionHeader.workspace',
    rows: [
      { id: 'grid-view', label: 'shortcuts.shortcut.gridView' },
      { id: 'scenes-view', label: 'shortcuts.shortcut.scenesView' },
      { id: 'survey-mode', label: 'shortcuts.shortcut.surveyModeImageCompare' },
      { id: 'survey-mode-with-faces', label: 'shortcuts.shortcut.surveyModeFaceCompare' },
      { id: 'loupe-view', label: 'shortcuts.shortcut.loupe' },
      { id: 'toggle-filmstrip-location', label: 'shortcuts.shortcut.changeFilmstripOrientation' },
      { id: 'filmstrip-visibility', label: 'shortcuts.shortcut.hideFilmstrip' },
      { id: 'toggle-shot-info-panel', label: 'shortcuts.shortcut.showHideShotInformation' },
      { id: 'toggle-crop-panel', label: 'shortcuts.shortcut.showHideCropPanel' },
      { id: 'reset-loupe-view', label: 'shortcuts.shortcut.resetLoupeView' },
    ],
  },
]

const ofOneCommand = ({ id, ...row }: ShortcutRow) => ({ ids: [id], ...row })

/** All that can be done with keys; those that belong together stand in one row. */
export const shortcutOverview: readonly ShortcutSection<Pick<ShortcutRow, 'label'> & { ids: CommandId[] }>[] = [
  {
    title: 'shortcuts.viewer.sectionHeader.navigation',
    rows: [
      { ids: ['previous-image', 'next-image'], label: 'shortcuts.shortcut.prevOrNextImage' },
      { ids: ['previous-scene', 'next-scene'], label: 'shortcuts.shortcut.prevOrNextScene' },
      {
        ids: ['previous-image-loop-in-scene', 'next-image-loop-in-scene'],
        label: 'shortcuts.shortcut.cycleThroughImagesInAScene',
      },
      { ids: ['undo-project-action'], label: 'shortcuts.shortcut.undo' },
      { ids: ['redo-project-action'], label: 'shortcuts.shortcut.redo' },
    ],
  },
  ...shortcutSections.map(({ title, rows }) => ({ title, rows: rows.map(ofOneCommand) })),
]
