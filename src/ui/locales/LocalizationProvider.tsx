/*
 * Picks a locale, loads its texts and hands them to react-intl. The chosen tag passes through
 * useTables, whose result lags behind while an import runs, so the provider is given the locale of
 * the loaded texts and not the chosen one. Test messages skip this and are shown at once under the
 * chosen tag.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { IntlProvider } from 'react-intl'
import { loadTables, sourceTable } from './catalogue.ts'
import { detectLocale, isSupportedLocale, type Locale } from './locale.ts'
import { type MessageTable, type MessageTables, type Platform, resolveMessages } from './resolveMessages.ts'

interface LocalizationProviderProps {
  children: ReactNode
  locale?: string
  platform?: Platform
  /** Texts that replace en-US ones, read with `i18nOverridesSchema`. */
  overrides?: MessageTable
  testLocale?: string
  testMessages?: MessageTable
  testTimeZone?: string
}

/** Gives the views inside it their language. A newly chosen language appears as soon as its texts are loaded. */
export function LocalizationProvider(props: LocalizationProviderProps) {
  const { children, platform = hostPlatform(), overrides, testMessages } = props
  const chosen = props.testLocale ?? props.locale ?? detectLocale()
  const loaded = useTables(isSupportedLocale(chosen) ? chosen : 'en-US')

  const messages = useMemo(() => {
    if (testMessages || !loaded) return testMessages
    // Spread last, so an override wins over the en-US text with the same id.
    const enUS = { ...loaded.tables.enUS, ...overrides }
    return resolveMessages(loaded.locale, platform, { ...loaded.tables, enUS })
  }, [testMessages, loaded, platform, overrides])

  // Happens only until the first texts arrive. After a later change of language the former texts
  // stay on screen.
  if (!messages) return null
  return (
    <IntlProvider
      locale={testMessages ? chosen : loaded!.locale}
      messages={messages as Record<string, string>}
      timeZone={props.testTimeZone}
      onError={reportError}
    >
      {children}
    </IntlProvider>
  )
}

interface LoadedTables {
  locale: Locale
  tables: MessageTables
}

/**
 * One shared object, so setting it again leaves the state as it is and the messages are not
 * resolved anew.
 */
const english: LoadedTables = { locale: 'en-US', tables: { enUS: sourceTable } }

/** Returns the texts of the language, or those of the former language until they are loaded. */
function useTables(locale: Locale): LoadedTables | undefined {
  const [loaded, setLoaded] = useState(locale === 'en-US' ? english : undefined)
  useEffect(() => {
    if (locale === 'en-US') return setLoaded(english)
    // If the locale changes from de to es while de is loading, the cleanup clears this flag and a
    // late de table cannot replace the es one.
    let isCurrent = true
    loadTables(locale).then(
      tables => isCurrent && setLoaded({ locale, tables }),
      error => {
        console.error(`The texts of "${locale}" could not be loaded.`, error)
        if (isCurrent) setLoaded(english)
      },
    )
    return () => {
      isCurrent = false
    }
  }, [locale])
  return loaded
}

function hostPlatform(): Platform {
  return navigator.userAgent.includes('Windows') ? 'windows' : 'macOS'
}

function reportError(error: Error): void {
  console.error(error)
}
