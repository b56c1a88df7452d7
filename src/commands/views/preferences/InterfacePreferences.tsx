/*
 * Builds the screen for the look of the application, with the settings for the filmstrip and
 * thumbnails always below. The dark mode flag decides what stands at the top: the choice of theme
 * when it is on, the choice of canvas colour when it is off. Both read their current value from
 * the Redux store and write through the preference actions.
 */
import { useSelector } from 'react-redux'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import type { ThemePreference } from '../../../preferences/model/preferences.ts'
import { selectCanvasBackgroundColor, selectThemePreference } from '../../../preferences/select.ts'
import { SystemThemeLabel } from '../../../preferences/views/SystemThemeLabel.tsx'
import { colours } from '../../../ui/colours.ts'
import { RadioGroup, RadioOption } from '../../../ui/forms/RadioGroup.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Select } from '../../../ui/menus/Select.tsx'
import { ColourSwatchDot } from '../../../ui/pictures/ColourSwatchDot.tsx'
import { canvasColours } from '../../model/canvasColours.ts'
import { usePreferenceActions } from '../../usePreferenceActions.ts'
import { FilmstripPreferences, ThumbnailPreferences } from './FilmstripPreferences.tsx'
import { PreferenceScreenColumn, PreferenceSection } from './sections.tsx'

export function InterfacePreferences() {
  // The two alternatives are separate components, so each can call its own hooks. When the flag
  // changes, React unmounts one and mounts the other, and the stored value of the hidden one is
  // not touched here.
  const hasThemes = useFeatureFlag('darkMode').enabled
  return (
    <PreferenceScreenColumn>
      {hasThemes ? <Appearance /> : <CanvasColour />}
      <FilmstripPreferences />
      <ThumbnailPreferences />
    </PreferenceScreenColumn>
  )
}

function Appearance() {
  const { t } = useTranslation()
  const { setTheme } = usePreferenceActions()
  // The label for the system option is given both texts, dark and light, and the choice between
  // them is left to the label component.
  const systemLabel = (
    <SystemThemeLabel
      dark={t('preferences.generalPreferences.appearance.systemDark')}
      light={t('preferences.generalPreferences.appearance.systemLight')}
    />
  )
  // The second argument to the theme action, 'settings_screen', names this screen as the place of
  // the change. The type argument on the group ties the reported value to the theme preference.
  return (
    <PreferenceSection title={t('preferences.generalPreferences.appearance.title')}>
      <RadioGroup<ThemePreference>
        aria-label={t('preferences.generalPreferences.appearance.title')}
        selectedValue={useSelector(selectThemePreference)}
        onClick={theme => setTheme(theme, 'settings_screen')}
      >
        <RadioOption value="system" testId="appearance-system" label={systemLabel} />
        <RadioOption
          value="dark"
          testId="appearance-dark"
          label={t('preferences.generalPreferences.appearance.dark')}
        />
        <RadioOption
          value="light"
          testId="appearance-light"
          label={t('preferences.generalPreferences.appearance.light')}
        />
      </RadioGroup>
    </PreferenceSection>
  )
}

/** Sets the colour around the large picture. With themes it is not shown, because the colour follows the theme. */
function CanvasColour() {
  const { t } = useTranslation()
  const { setCanvasBackgroundColor } = usePreferenceActions()
  const canvasColour = useSelector(selectCanvasBackgroundColor)
  // The two palest colours would hardly stand out from the white dialog, so their swatch gets a
  // one pixel inner outline. The comparison is on the exact text: '#FFFFFF' matches, but '#ffffff'
  // would not, so the stored colour has to keep the upper case spelling. Other colours get an
  // empty shadow, which draws no outline.
  const isPale = ['#F2F2F2', '#FFFFFF'].includes(canvasColour)
  const title = t('preferences.interfacePreferences.canvasColor.title')
  // The square shows the stored colour, so it changes only once a choice has gone through the
  // store. Each menu entry comes from a pair of colour and translation id; the colour is both the
  // value to store and the dot beside the name.
  return (
    <PreferenceSection title={title}>
      <div className="flex items-center gap-4">
        <span
          className="size-10 shrink-0"
          style={{ backgroundColor: canvasColour, boxShadow: isPale ? `inset 0 0 0 1px ${colours.robotFriend}` : '' }}
        />
        <Select
          bordered
          label={title}
          rootClassName="w-[244px]"
          value={canvasColour}
          onChange={setCanvasBackgroundColor}
          options={canvasColours.map(([colour, name]) => ({
            type: 'item',
            value: colour as string,
            label: (
              <span className="flex items-center gap-2">
                <ColourSwatchDot colour={colour} />
                {t(name)}
              </span>
            ),
          }))}
        />
      </div>
    </PreferenceSection>
  )
}
