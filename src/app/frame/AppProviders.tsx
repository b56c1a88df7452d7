/*
 * Stacks the contexts that the application's views rely on, and the order matters. The Redux
 * Provider is outermost because LocaleRoot reads the locale with `useSelector`. HistoryRouter then
 * feeds the router from `appHistory`, an object outside React, so code that is no component can
 * navigate too.
 */
import { type ReactNode, useEffect, useSyncExternalStore } from 'react'
import { Provider, useSelector } from 'react-redux'
import { Router } from 'react-router'
import { useFlagVariantValue } from '../../clients/flags/useFlags.ts'
import { appHistory } from '../../core/appHistory.ts'
import { selectLocale } from '../../preferences/select.ts'
import { UiHostProvider } from '../../ui/host.tsx'
import { ShortcutOverlayProvider } from '../../ui/keys/shortcutOverlay.tsx'
import { LocalizationProvider } from '../../ui/locales/LocalizationProvider.tsx'
import { i18nOverridesSchema } from '../../ui/locales/overrides.ts'
import { SingleToastProvider } from '../../ui/toasts/singleToast.tsx'
import { appStore } from '../store.ts'
import { uiHost } from '../uiHost.ts'

export function AppProviders({ children }: { children: ReactNode }) {
  return (
    <Provider store={appStore}>
      <LocaleRoot>
        <HistoryRouter>
          <UiHostProvider host={uiHost}>
            <SingleToastProvider>
              <ShortcutOverlayProvider>{children}</ShortcutOverlayProvider>
            </SingleToastProvider>
          </UiHostProvider>
        </HistoryRouter>
      </LocaleRoot>
    </Provider>
  )
}

function LocaleRoot({ children }: { children: ReactNode }) {
  const locale = useSelector(selectLocale)
  const overrides = useFlagVariantValue('i18nOverrides', i18nOverridesSchema).value
  // Keeps the `lang` attribute of the page in step with the locale. It is an effect because
  // `<html>` lies outside the React tree.
  useEffect(() => {
    document.documentElement.lang = locale
  }, [locale])
  return (
    <LocalizationProvider locale={locale} platform={tessaryApi.environment.platform} overrides={overrides}>
      {children}
    </LocalizationProvider>
  )
}

function HistoryRouter({ children }: { children: ReactNode }) {
  // Both functions are passed bare, so they must work without `this`. `getSnapshot` has to return
  // the same object until the location changes, or React would render again and again.
  const location = useSyncExternalStore(appHistory.subscribe, appHistory.getSnapshot)
  return (
    <Router location={location} navigator={appHistory}>
      {children}
    </Router>
  )
}
