import { useEffect } from 'react'
import { shallowEqual, useSelector, useStore } from 'react-redux'
import { platform } from '../../core/platform.ts'
import type { RootState } from '../../core/store.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { menuValuesOf } from '../menuValues.ts'
import { buildSystemMenuTemplate } from '../model/menu.ts'
import { isProvided } from '../runCommand.ts'
import { selectEffectiveShortcuts } from '../select.ts'
import { whenExpressionTokenValues } from '../whenTokens.ts'

/** Keeps the keys of the menu in step with what can be done at the moment. */
export function SystemMenuSync() {
  const { t } = useTranslation()
  const { getState } = useStore<RootState>()
  const shortcuts = useSelector(selectEffectiveShortcuts)
  const tokens = useSelector(
    (state: RootState) => whenExpressionTokenValues(state, document.activeElement),
    shallowEqual,
  )
  useEffect(() => {
    const values = { ...menuValuesOf(getState()), tokens }
    tessaryApi.messages.send(
      'update-system-menu-state',
      buildSystemMenuTemplate({ values, shortcuts, platform, t, isProvided }),
    )
  }, [t, getState, shortcuts, tokens])
  return null
}
