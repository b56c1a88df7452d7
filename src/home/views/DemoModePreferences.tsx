/*
 * Lays out the preferences for demo mode: a checkbox, a folder selector and a link that resets the
 * data. The switch and the path are read from the store and changed through the preference
 * actions. The error about the path lives in useDemoModeActions instead, next to the reset action,
 * and is shown below the selector.
 */
import { useSelector } from 'react-redux'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import {
  PreferenceScreenColumn,
  PreferenceSection,
  PreferenceSubheading,
} from '../../commands/views/preferences/sections.tsx'
import { selectDemoModeEnabled, selectDemoProjectPath } from '../../preferences/select.ts'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { Checkbox } from '../../ui/forms/Checkbox.tsx'
import { FieldError } from '../../ui/forms/FieldError.tsx'
import { PathSelector } from '../../ui/forms/PathSelector.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useDemoModeActions } from '../demoMode.tsx'

/** Settings for demonstrations: a folder that can be reset to its original state. */
export function DemoModePreferences() {
  const { t } = useTranslation()
  const { toggleDemoMode, setDemoProjectPath } = usePreferenceActions()
  // The error and its setter come from the same hook call as resetDemoData, so this component can
  // show the error and also clear it.
  const { resetDemoData, pathError, setPathError } = useDemoModeActions()
  const isOn = useSelector(selectDemoModeEnabled)
  // A new path also clears the error, since that message was about the folder chosen before.
  // Without this it would stay below the new path.
  const choose = (path: string) => {
    setDemoProjectPath(path)
    setPathError(null)
  }
  // The reset link is disabled while demo mode is off, but the folder can be chosen in either
  // state, so it can be set before demo mode is turned on.
  return (
    <PreferenceScreenColumn>
      <PreferenceSection title={t('preferences.demoMode.title')}>
        <Checkbox testId="enable-demo-mode" isSelected={isOn} onChange={() => toggleDemoMode()}>
          {t('preferences.demoMode.enable')}
        </Checkbox>
        <div className="mt-4 w-full max-w-[400px]">
          <PreferenceSubheading>{t('preferences.demoMode.projectPath.title')}</PreferenceSubheading>
          <PathSelector
            selectedPath={useSelector(selectDemoProjectPath)}
            onPathSelected={choose}
            labelMessage={t('preferences.demoMode.projectPath.label')}
            buttonMessage={t('preferences.demoMode.projectPath.button')}
            dialogButtonLabel={t('preferences.demoMode.projectPath.dialogButton')}
            dialogMessage={t('preferences.demoMode.projectPath.dialogMessage')}
          />
          <p className="mt-2 text-12">{t('preferences.demoMode.projectPath.warning')}</p>
          {pathError && <FieldError>{pathError}</FieldError>}
        </div>
        <LinkButton
          data-testid="reset-demo-data"
          className="mt-4 disabled:opacity-40"
          disabled={!isOn}
          onClick={resetDemoData}
        >
          {t('preferences.demoMode.resetData')}
        </LinkButton>
      </PreferenceSection>
    </PreferenceScreenColumn>
  )
}
