import { useMemo } from 'react'
import { useStore } from 'react-redux'
import { selectEffectiveStrengthPresetId } from '../assessments/select/ranking.ts'
import { incrementFirstPassPlusStrengthPresetChangeCount } from '../assessments/state.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import type { AppStore, RootState } from '../core/store.ts'
import { withTransitionsDisabled } from '../ui/withTransitionsDisabled.ts'
import type { ThemePreference } from './model/preferences.ts'
import { selectFirstPassPlusStrengthPresetId, selectThemePreference } from './select.ts'
import { preferencesActions } from './state.ts'

/** How views and commands change preferences that more hangs on than their value. */
export function usePreferenceActions() {
  const store = useStore<RootState>()
  return useMemo(() => preferenceActionsOf(store), [store])
}

export function preferenceActionsOf({ getState, dispatch }: Pick<AppStore, 'getState' | 'dispatch'>) {
  return {
    setTheme(theme: ThemePreference, trigger: string): void {
      if (theme === selectThemePreference(getState())) return
      withTransitionsDisabled(() => dispatch(preferencesActions.setTheme(theme)))
      trackAnalyticsEvent({ topic: 'appearance_changed', data: { theme, trigger } })
    },

    setFirstPassPlusStrengthPreset(presetId: string): void {
      if (presetId === selectFirstPassPlusStrengthPresetId(getState())) return
      dispatch(preferencesActions.setFirstPassPlusStrengthPreset(presetId))
      dispatch(incrementFirstPassPlusStrengthPresetChangeCount())
      trackAnalyticsEvent(firstPassPlusStrengthChanged)
    },
  }
}

const firstPassPlusStrengthChanged = (state: RootState) => ({
  topic: 'first_pass_plus_strength_changed',
  data: {
    strength_preset_id: selectEffectiveStrengthPresetId(state),
    threshold_change_count_this_session: state.firstPassPlusSession.strengthPresetChangeCountThisSession,
  },
})
