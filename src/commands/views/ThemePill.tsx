/*
 * Offers the three theme choices in a small dropdown. The outer component connects it to the store
 * and the feature flag, while the inner one works from its props alone and keeps only whether it
 * is open. A choice travels up through onSelectTheme to the preference action and comes back as
 * new props.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { useFeatureFlag } from '../../clients/flags/useFlags.ts'
import type { ThemePreference } from '../../preferences/model/preferences.ts'
import { selectShownTheme, selectThemePreference } from '../../preferences/select.ts'
import { SystemThemeLabel } from '../../preferences/views/SystemThemeLabel.tsx'
import type { Theme } from '../../ui/host.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import { usePreferenceActions } from '../usePreferenceActions.ts'

/** Lets the user choose the theme on screens that have no preferences yet. */
export function ThemePillCorner() {
  const { setTheme } = usePreferenceActions()
  const themePreference = useSelector(selectThemePreference)
  const theme = useSelector(selectShownTheme)
  // Stands after the other hooks, so that the same hooks run in every render whether or not the
  // flag is on.
  if (!useFeatureFlag('darkMode').enabled) return null
  return (
    <ThemePill
      themePreference={themePreference}
      theme={theme}
      onSelectTheme={chosen => setTheme(chosen, 'theme_pill')}
    />
  )
}

/**
 * The preference is what the user chose and may be 'system'; the theme is the one actually shown.
 * With 'system' chosen and a dark theme shown, the dot on the button is dark and the tick stands
 * beside the system entry.
 */
interface ThemePillProps {
  themePreference: ThemePreference
  theme: Theme
  onSelectTheme: (theme: ThemePreference) => void
}

export function ThemePill({ themePreference, theme, onSelectTheme }: ThemePillProps) {
  const { t } = useTranslation()
  const [open, setOpen] = useState(false)
  // Needs an entry for each choice in the list of items below, which looks its content up here.
  const labels = {
    system: (
      <SystemThemeLabel dark={<Message id="themePill.systemDark" />} light={<Message id="themePill.systemLight" />} />
    ),
    dark: <Message id="themePill.dark" />,
    light: <Message id="themePill.light" />,
  }
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={t('preferences.generalPreferences.appearance.title')}
      testId="theme-pill"
      alignment="top-end"
      offset={4}
      buttonClassName="flex h-7 items-center gap-2 rounded-full border border-gumboot/30 px-2 text-gumboot hover:border-gumboot dark:border-white/30 dark:text-arcticFox dark:hover:border-white"
      icon={
        <>
          <span
            className={`size-3 rounded-full ${theme === 'dark' ? 'bg-stealthBomber ring-1 ring-white/50' : 'bg-white ring-1 ring-gumboot/50'}`}
          />
          <ChevronDown size={12} />
        </>
      }
      items={(['system', 'dark', 'light'] as const).map(choice => ({
        type: 'tick',
        content: labels[choice],
        isSelected: choice === themePreference,
        testId: `theme-pill-${choice}`,
        // Choosing the ticked entry again is harmless, because setTheme ignores a theme that is
        // already stored.
        onClick: () => onSelectTheme(choice),
      }))}
    />
  )
}
