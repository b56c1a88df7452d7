/*
 * Lays out the general preferences as a column of sections: rating behaviour, language, a slot
 * filled by the caller, image data consent, toasts and archiving. The controls defined here keep
 * no local state. They show what the selectors read from the Redux store and report changes
 * through the preference actions, and the changed store value then comes back through the
 * selectors.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import type { AppLocale } from '../../../preferences/model/preferences.ts'
import {
  selectAppLocalePreference,
  selectAutoArchiveProjects,
  selectClearOnReRate,
  selectRatingPromptToastsActive,
  selectRatingsAutoAdvance,
  selectTutorialPromptToastsActive,
  selectZoomPromptToastsActive,
} from '../../../preferences/select.ts'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { detectLocale, localeNames, selectableLocales } from '../../../ui/locales/locale.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Select } from '../../../ui/menus/Select.tsx'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { ImageDataConsent } from './ImageDataConsent.tsx'
import { PreferenceScreenColumn, PreferenceSection, PreferenceSubheading } from './sections.tsx'

/**
 * The file name settings arrive as a finished element and are placed between the language and the
 * consent sections, so this screen needs no knowledge of their state or actions.
 */
export function GeneralPreferences({ fileNames }: { fileNames: ReactNode }) {
  const { t } = useTranslation()
  // These actions take no value, so the handlers below drop the one the checkbox passes. They flip
  // the preference rather than set it, which means that calling one twice for a single click would
  // undo the change. The selectors inside the JSX are hooks as well and must stay outside
  // conditions.
  const { toggleRatingAutoAdvance, toggleClearOnReRate } = usePreferenceActions()
  return (
    <PreferenceScreenColumn>
      <PreferenceSection title={t('preferences.generalPreferences.ratings.title')}>
        <PreferenceSubheading>{t('preferences.generalPreferences.ratings.autoAdvance.title')}</PreferenceSubheading>
        <Checkbox
          testId="toggle-auto-advance"
          isSelected={useSelector(selectRatingsAutoAdvance)}
          onChange={() => toggleRatingAutoAdvance()}
        >
          {t('preferences.generalPreferences.ratings.autoAdvance.checkbox')}
        </Checkbox>
        <PreferenceSubheading>
          {t('preferences.generalPreferences.ratings.clearOnDuplicateRate.title')}
        </PreferenceSubheading>
        <Checkbox
          testId="clear-on-re-rate"
          isSelected={useSelector(selectClearOnReRate)}
          onChange={() => toggleClearOnReRate()}
        >
          {t('preferences.generalPreferences.ratings.clearOnDuplicateRate.checkbox')}
        </Checkbox>
      </PreferenceSection>
      <Language />
      {fileNames}
      <ImageDataConsent />
      <Toasts />
      <Archive />
    </PreferenceScreenColumn>
  )
}

/**
 * Offers the system setting first and then the selectable locales. The written value is the choice
 * itself, so picking the first entry stores 'system' and not the locale detected at that moment.
 */
function Language() {
  const { t } = useTranslation()
  const { setAppLocale } = usePreferenceActions()
  const stored = useSelector(selectAppLocalePreference)
  // The detected language is named in brackets after the translated word for the system setting,
  // so that the user can see what that choice leads to now. It is worked out again on each render.
  const system = `${t('preferences.generalPreferences.language.system')} (${localeNames[detectLocale()]})`
  // A stored 'en-GB' is shown as 'en-US'. The change handler still compares with the stored value,
  // not the shown one: if the menu reports 'en-US' while 'en-GB' is stored, the two differ and
  // 'en-US' is written. Reporting the locale that is already stored writes nothing.
  return (
    <PreferenceSection title={t('preferences.generalPreferences.language.title')}>
      <Select<AppLocale>
        bordered
        testId="language-preferences-select"
        label={t('preferences.generalPreferences.language.title')}
        rootClassName="w-[300px]"
        value={stored === 'en-GB' ? 'en-US' : stored}
        onChange={locale => locale !== stored && setAppLocale(locale)}
        options={[
          { type: 'item', value: 'system', label: system },
          ...selectableLocales.map(locale => ({ type: 'item' as const, value: locale, label: localeNames[locale] })),
        ]}
      />
    </PreferenceSection>
  )
}

/**
 * The three kinds of prompt have separate preferences, so switching one off leaves the others as
 * they are. As with the rating checkboxes, each handler flips its preference and ignores the value
 * passed to it.
 */
function Toasts() {
  const { t } = useTranslation()
  const { toggleToastsRatingPromptsActive, toggleToastsTutorialPromptsActive, toggleToastsZoomPromptsActive } =
    usePreferenceActions()
  return (
    <PreferenceSection title={t('preferences.generalPreferences.toasts.title')}>
      <Checkbox
        isSelected={useSelector(selectRatingPromptToastsActive)}
        onChange={() => toggleToastsRatingPromptsActive()}
      >
        {t('preferences.generalPreferences.toasts.whenRating')}
      </Checkbox>
      <Checkbox
        isSelected={useSelector(selectTutorialPromptToastsActive)}
        onChange={() => toggleToastsTutorialPromptsActive()}
      >
        {t('preferences.generalPreferences.toasts.shortcutReminders')}
      </Checkbox>
      <Checkbox isSelected={useSelector(selectZoomPromptToastsActive)} onChange={() => toggleToastsZoomPromptsActive()}>
        {t('preferences.generalPreferences.toasts.zoomMode')}
      </Checkbox>
    </PreferenceSection>
  )
}

/**
 * Kept as its own component, so a change to this preference does not by itself render the rest of
 * the screen again.
 */
function Archive() {
  const { t } = useTranslation()
  const { toggleAutoArchiveProjects } = usePreferenceActions()
  return (
    <PreferenceSection title={t('preferences.generalPreferences.archive.title')}>
      <Checkbox isSelected={useSelector(selectAutoArchiveProjects)} onChange={() => toggleAutoArchiveProjects()}>
        {t('preferences.generalPreferences.archive.checkbox')}
      </Checkbox>
    </PreferenceSection>
  )
}
