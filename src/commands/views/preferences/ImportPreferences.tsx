/*
 * Shows the settings that apply when projects are created and files are imported: naming, preview
 * generation, the order and view to start with, and the prompt for memory cards. Two further
 * groups, for duplicate stacks and for the default preset, appear only while their flags are on.
 * The values come from the Redux store and each control hands its new value to a setter from the
 * preference actions, so the screen itself holds nothing that could be lost when it closes.
 */
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { selectIsFlagEnabled } from '../../../core/surroundings.ts'
import {
  selectApplyTopPresetByDefault,
  selectDefaultSortOrder,
  selectDefaultView,
  selectDuplicateStackModePreference,
  selectGeneratePreviewsActive,
  selectShowPromptToStartIngestWhenCardMounted,
  selectUseFolderNameAsProjectName,
} from '../../../preferences/select.ts'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { RadioGroup, RadioOption } from '../../../ui/forms/RadioGroup.tsx'
import { BetaBadge } from '../../../ui/layout/sections.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { PreferenceScreenColumn, PreferenceSection, PreferenceSubheading } from './sections.tsx'

/** Settings for new projects. */
export function ImportPreferences() {
  const { t } = useTranslation()
  // Unlike the toggles on the general screen, these actions take the new value. Repeating a call
  // with the same value therefore asks for the same result, and the handlers must pass on what the
  // control reports.
  const {
    setUseFolderNameAsProjectName,
    setGeneratePreviewsActive,
    setDefaultSortOrder,
    setDefaultView,
    setDuplicateStackMode,
    setApplyTopPresetByDefault,
    setShowPromptToStartIngestWhenCardMounted,
  } = usePreferenceActions()
  // The flags are read through a selector that takes the flag name as a second argument, hence the
  // inline functions around it. They subscribe the screen to the store, so a group appears or goes
  // when its flag changes while the screen is open.
  const hasPresets = useSelector((state: RootState) => selectIsFlagEnabled(state, 'prototypePreEditPanel'))
  const hasStacks = useSelector((state: RootState) => selectIsFlagEnabled(state, 'duplicateDetection'))
  // This value and the next are read up here because the controls that use them are rendered
  // conditionally. A selector call inside those branches would change the number of hooks when a
  // flag flips, which React does not allow. The selectors written inside the JSX below are in
  // parts that always render.
  const stackMode = useSelector(selectDuplicateStackModePreference)
  const appliesTopPreset = useSelector(selectApplyTopPresetByDefault)
  // The three titles are held in constants because each serves twice: as the visible subheading
  // and as the accessible name of the radio group beneath it, which is not otherwise tied to that
  // heading.
  const stacks = t('preferences.importPreferences.duplicateStacks.title')
  const view = t('preferences.importPreferences.view.title')
  const sortOrder = t('preferences.importPreferences.sortOrder.title')
  // The option values also build the translation ids, so renaming one means renaming its text too.
  // For example, 'captureTime' looks up 'preferences.importPreferences.sortOrder.captureTime',
  // while 'grid' gets a suffix and looks up 'preferences.importPreferences.view.gridView'. The 'as
  // const' keeps the values as literal types, so they stay narrower than plain strings in the ids
  // and in the setters. Hiding a group by its flag only removes its controls; nothing here resets
  // the stored preference.
  return (
    <PreferenceScreenColumn>
      <PreferenceSection title={t('preferences.importPreferences.projectName.title')}>
        <Checkbox
          testId="persist-folder-name-setting"
          isSelected={useSelector(selectUseFolderNameAsProjectName)}
          onChange={isOn => setUseFolderNameAsProjectName(isOn)}
        >
          {t('preferences.importPreferences.useFolderNameAsProjectName.checkbox.label')}
        </Checkbox>
      </PreferenceSection>
      <PreferenceSection title={t('preferences.importPreferences.filesWithSmallEmbeddedPreviews.title')}>
        <Checkbox
          testId="generate-previews"
          isSelected={useSelector(selectGeneratePreviewsActive)}
          onChange={isOn => setGeneratePreviewsActive(isOn)}
        >
          {t('preferences.importPreferences.generatePreviews.checkbox.label')}
        </Checkbox>
      </PreferenceSection>
      <PreferenceSection title={t('preferences.importPreferences.defaultSettingsAfterImport.title')}>
        <PreferenceSubheading>{sortOrder}</PreferenceSubheading>
        <RadioGroup
          aria-label={sortOrder}
          selectedValue={useSelector(selectDefaultSortOrder)}
          onClick={order => setDefaultSortOrder(order)}
        >
          {(['captureTime', 'sceneRank', 'filename'] as const).map(order => (
            <RadioOption key={order} value={order} label={t(`preferences.importPreferences.sortOrder.${order}`)} />
          ))}
        </RadioGroup>
        <PreferenceSubheading>{view}</PreferenceSubheading>
        <RadioGroup
          aria-label={view}
          selectedValue={useSelector(selectDefaultView)}
          onClick={chosen => setDefaultView(chosen)}
        >
          {(['loupe', 'grid'] as const).map(chosen => (
            <RadioOption key={chosen} value={chosen} label={t(`preferences.importPreferences.view.${chosen}View`)} />
          ))}
        </RadioGroup>
        {hasStacks && (
          <>
            <PreferenceSubheading>
              {stacks} <BetaBadge />
            </PreferenceSubheading>
            <RadioGroup aria-label={stacks} selectedValue={stackMode} onClick={mode => setDuplicateStackMode(mode)}>
              <RadioOption value="stack" label={t('preferences.importPreferences.duplicateStacks.stack')} />
              <RadioOption value="dont-stack" label={t('preferences.importPreferences.duplicateStacks.dontStack')} />
            </RadioGroup>
          </>
        )}
      </PreferenceSection>
      {hasPresets && (
        <PreferenceSection title={t('preferences.importPreferences.defaultPreset.title')}>
          <Checkbox
            testId="apply-top-preset-by-default-setting"
            isSelected={appliesTopPreset}
            onChange={isOn => setApplyTopPresetByDefault(isOn)}
          >
            {t('preferences.importPreferences.defaultPreset.checkbox.label')}
          </Checkbox>
        </PreferenceSection>
      )}
      <PreferenceSection title={t('preferences.importPreferences.connectedMemoryCards.title')}>
        <Checkbox
          testId="prompt-for-memory-cards"
          isSelected={useSelector(selectShowPromptToStartIngestWhenCardMounted)}
          onChange={isOn => setShowPromptToStartIngestWhenCardMounted(isOn)}
        >
          {t('preferences.importPreferences.connectedMemoryCards.checkbox.label')}
        </Checkbox>
      </PreferenceSection>
    </PreferenceScreenColumn>
  )
}
