/*
 * Builds the submenus that change how the window looks rather than the photographs: the
 * filmstrip's side, the thumbnails, the theme and the canvas colour. Each one reads its present
 * value from the store with a selector and writes through `usePreferenceActions`. Nothing is
 * copied into local state, so the marks and texts follow the store, even if a preference is
 * changed elsewhere.
 */
import { useSelector } from 'react-redux'
import { canvasColours } from '../../commands/model/canvasColours.ts'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import type { ThumbnailDisplay } from '../../preferences/model/preferences.ts'
import {
  selectCanvasBackgroundColor,
  selectFilmstripPosition,
  selectThemePreference,
  selectThumbnailDisplay,
} from '../../preferences/select.ts'
import { SystemThemeLabel } from '../../preferences/views/SystemThemeLabel.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ContextMenuItem, ContextMenuSeparator, ContextSubMenu } from '../../ui/menus/ContextMenu.tsx'
import { ColourSwatchDot } from '../../ui/pictures/ColourSwatchDot.tsx'
import { ChoiceItem } from './ChoiceItem.tsx'

/**
 * Tells the preference actions where a change came from. The filmstrip, thumbnail and theme
 * actions take it as their last argument; the one for the canvas colour is called with the colour
 * alone.
 */
const TRIGGER = 'context_menu'

export function FilmstripOrientationSubmenu() {
  const { t } = useTranslation()
  // The only action used here is a toggle, so the click handler compares first. Without `side !==
  // position`, a click on the side that is already marked would move the filmstrip to the other
  // one.
  const { toggleFilmstripPosition } = usePreferenceActions()
  // The stored values name a side, the texts a direction: `leftSide` reads as vertical and
  // `bottom` as horizontal.
  const position = useSelector(selectFilmstripPosition)
  return (
    <ContextSubMenu title={t('images.contextMenu.filmstripOrientation.title')}>
      {(['leftSide', 'bottom'] as const).map(side => (
        <ChoiceItem
          key={side}
          isSelected={side === position}
          onClick={() => side !== position && toggleFilmstripPosition(TRIGGER)}
        >
          {t(`images.contextMenu.filmstripOrientation.${side === 'leftSide' ? 'vertical' : 'horizontal'}`)}
        </ChoiceItem>
      ))}
    </ContextSubMenu>
  )
}

export function ThumbnailDisplaySubmenu() {
  const { t } = useTranslation()
  const { setThumbnailDisplay } = usePreferenceActions()
  const display = useSelector(selectThumbnailDisplay)
  // The first two rows are switches without a mark. Their text says what a click will do, not what
  // is shown now: while filenames are visible, the row reads `hideFilenames` and the click stores
  // `false`.
  const { showFilenamesOnThumbnails: showsNames, showRatingsOnThumbnails: showsRatings } = display
  // Each row passes only the field that it changes, for example `{ thumbnailSize: 'small' }`, so
  // this must remain a partial update. The texts are built from the values: `small` gives
  // `smallThumbnails`, and `hidden` is the exception that gives `noAssessments`. A new mode or
  // size therefore needs a text with a matching name.
  const change = (changed: Partial<ThumbnailDisplay>) => setThumbnailDisplay(changed, TRIGGER)
  return (
    <ContextSubMenu title={t('images.thumbnailDisplay.title')} contentClassName="min-w-[240px]">
      <ContextMenuItem onClick={() => change({ showFilenamesOnThumbnails: !showsNames })}>
        {t(showsNames ? 'images.thumbnailDisplay.hideFilenames' : 'images.thumbnailDisplay.showFilenames')}
      </ContextMenuItem>
      <ContextMenuItem onClick={() => change({ showRatingsOnThumbnails: !showsRatings })}>
        {t(showsRatings ? 'images.thumbnailDisplay.hideRatings' : 'images.thumbnailDisplay.showRatings')}
      </ContextMenuItem>
      <ContextMenuSeparator />
      {(['full', 'minimal', 'hidden'] as const).map(mode => (
        <ChoiceItem
          key={mode}
          isSelected={mode === display.assessmentDisplayMode}
          onClick={() => change({ assessmentDisplayMode: mode })}
        >
          {t(`images.thumbnailDisplay.${mode === 'hidden' ? 'no' : mode}Assessments`)}
        </ChoiceItem>
      ))}
      <ContextMenuSeparator />
      {(['small', 'medium', 'large'] as const).map(size => (
        <ChoiceItem
          key={size}
          isSelected={size === display.thumbnailSize}
          onClick={() => change({ thumbnailSize: size })}
        >
          {t(`images.thumbnailDisplay.${size}Thumbnails`)}
        </ChoiceItem>
      ))}
    </ContextSubMenu>
  )
}

export function AppearanceSubmenu() {
  const { t } = useTranslation()
  const { setTheme } = usePreferenceActions()
  const theme = useSelector(selectThemePreference)
  // The keys must match the choices listed below, since each row looks up its label by choice. The
  // system entry is an element and not a string, because `SystemThemeLabel` gets one text for dark
  // and one for light.
  const labels = {
    system: (
      <SystemThemeLabel
        dark={<Message id="images.contextMenu.appearance.systemDark" />}
        light={<Message id="images.contextMenu.appearance.systemLight" />}
      />
    ),
    dark: t('preferences.generalPreferences.appearance.dark'),
    light: t('preferences.generalPreferences.appearance.light'),
  }
  return (
    <ContextSubMenu title={t('preferences.generalPreferences.appearance.title')} contentClassName="min-w-[200px]">
      {(['system', 'dark', 'light'] as const).map(choice => (
        <ChoiceItem key={choice} isSelected={choice === theme} onClick={() => setTheme(choice, TRIGGER)}>
          {labels[choice]}
        </ChoiceItem>
      ))}
    </ContextSubMenu>
  )
}

/** Shown if there are no themes. */
export function CanvasColorSubmenu() {
  const { t } = useTranslation()
  const { setCanvasBackgroundColor } = usePreferenceActions()
  // Each entry of `canvasColours` pairs a colour with the id of its text. The colour is the React
  // key, the stored value and what is compared with `current`, so two entries must not share one.
  // A stored colour that is not in the list leaves all rows without a mark.
  const current = useSelector(selectCanvasBackgroundColor)
  return (
    <ContextSubMenu title={t('images.contextMenu.canvasColor.title')}>
      {canvasColours.map(([colour, name]) => (
        <ChoiceItem key={colour} isSelected={colour === current} onClick={() => setCanvasBackgroundColor(colour)}>
          <ColourSwatchDot colour={colour} />
          {t(name)}
        </ChoiceItem>
      ))}
    </ContextSubMenu>
  )
}
