/*
 * Provides two groups of settings, one for the place of the filmstrip and one for what its
 * thumbnails show. Both draw their controls from the store and write through the preference
 * actions, so a choice becomes visible when the store has changed. The filmstrip's actions can
 * only switch to the other value, whereas the thumbnail action takes the new value itself.
 */
import { useSelector } from 'react-redux'
import { FilmstripVisibility, type ThumbnailDisplay } from '../../../preferences/model/preferences.ts'
import {
  selectFilmstripPosition,
  selectFilmstripVisibility,
  selectThumbnailDisplay,
} from '../../../preferences/select.ts'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { RadioGroup, RadioOption } from '../../../ui/forms/RadioGroup.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { PreferenceSection, PreferenceSubheading } from './sections.tsx'

/**
 * Goes with the reports on thumbnails; the filmstrip's controls pass 'menu_click' instead.
 */
const TRIGGER = 'settings_screen'

export function FilmstripPreferences() {
  const { t } = useTranslation()
  // These functions switch over without being told a target, so each radio group below first
  // checks that the chosen value differs from the present one. Without that check, clicking
  // 'leftSide' while the filmstrip is on the left would move it to the bottom.
  const { toggleFilmstripPosition, toggleFilmstripVisibility } = usePreferenceActions()
  const position = useSelector(selectFilmstripPosition)
  const visibility = useSelector(selectFilmstripVisibility)
  // The two values serve as the options of the second group, which match the two between which the
  // toggle switches.
  const { alwaysOn, hidden } = FilmstripVisibility
  // Used twice, as the visible heading and as the accessible name of the radio group, which has no
  // other link to that heading. The same goes for the text on visibility.
  const orientation = t('preferences.interfacePreferences.filmstrip.orientation')
  const visible = t('preferences.interfacePreferences.filmstrip.visibility')
  return (
    <PreferenceSection title={t('preferences.interfacePreferences.filmstrip.title')}>
      <PreferenceSubheading>{orientation}</PreferenceSubheading>
      <RadioGroup
        aria-label={orientation}
        selectedValue={position}
        onClick={chosen => chosen !== position && toggleFilmstripPosition('menu_click')}
      >
        <RadioOption value="leftSide" label={t('preferences.interfacePreferences.filmstrip.vertical')} />
        <RadioOption value="bottom" label={t('preferences.interfacePreferences.filmstrip.bottom')} />
      </RadioGroup>
      <PreferenceSubheading>{visible}</PreferenceSubheading>
      <RadioGroup
        aria-label={visible}
        selectedValue={visibility}
        onClick={chosen => chosen !== visibility && toggleFilmstripVisibility('menu_click')}
      >
        <RadioOption value={alwaysOn} label={t('preferences.interfacePreferences.filmstrip.alwaysVisible')} />
        <RadioOption value={hidden} label={t('preferences.interfacePreferences.filmstrip.hidden')} />
      </RadioGroup>
    </PreferenceSection>
  )
}

/**
 * The modes and sizes listed in the radio groups are at once the stored values and the last part
 * of their message ids, so a new one needs a message of the same name.
 */
export function ThumbnailPreferences() {
  const { t } = useTranslation()
  const { setThumbnailDisplay } = usePreferenceActions()
  const display = useSelector(selectThumbnailDisplay)
  // Each control passes just the field it changes, which leads to exactly one report per choice.
  // Choosing the large size passes { thumbnailSize: 'large' } and reports 'thumbnail_size' with
  // the value 'large'.
  const change = (changed: Partial<ThumbnailDisplay>) => setThumbnailDisplay(changed, TRIGGER)
  const assessment = t('preferences.interfacePreferences.loupeViewThumbnails.imageAssessment.title')
  const size = t('preferences.interfacePreferences.loupeViewThumbnails.thumbnailSize.title')
  return (
    <PreferenceSection title={t('preferences.interfacePreferences.loupeViewThumbnails.title')}>
      <PreferenceSubheading>
        {t('preferences.interfacePreferences.loupeViewThumbnails.thumbnailInformation.title')}
      </PreferenceSubheading>
      <Checkbox
        isSelected={display.showFilenamesOnThumbnails}
        onChange={showFilenamesOnThumbnails => change({ showFilenamesOnThumbnails })}
      >
        {t('preferences.interfacePreferences.loupeViewThumbnails.thumbnailInformation.showFilenames')}
      </Checkbox>
      <Checkbox
        isSelected={display.showRatingsOnThumbnails}
        onChange={showRatingsOnThumbnails => change({ showRatingsOnThumbnails })}
      >
        {t('preferences.interfacePreferences.loupeViewThumbnails.thumbnailInformation.showRatings')}
      </Checkbox>

      <PreferenceSubheading>{assessment}</PreferenceSubheading>
      <RadioGroup
        aria-label={assessment}
        selectedValue={display.assessmentDisplayMode}
        onClick={assessmentDisplayMode => change({ assessmentDisplayMode })}
      >
        {(['full', 'minimal', 'hidden'] as const).map(mode => (
          <RadioOption
            key={mode}
            value={mode}
            label={t(`preferences.interfacePreferences.loupeViewThumbnails.imageAssessment.${mode}`)}
          />
        ))}
      </RadioGroup>

      <PreferenceSubheading>{size}</PreferenceSubheading>
      <RadioGroup
        aria-label={size}
        selectedValue={display.thumbnailSize}
        onClick={thumbnailSize => change({ thumbnailSize })}
      >
        {(['small', 'medium', 'large'] as const).map(chosen => (
          <RadioOption
            key={chosen}
            value={chosen}
            label={t(`preferences.interfacePreferences.loupeViewThumbnails.thumbnailSize.${chosen}`)}
          />
        ))}
      </RadioGroup>
    </PreferenceSection>
  )
}
