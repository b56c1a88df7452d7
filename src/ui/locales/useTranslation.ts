import { useMemo } from 'react'
import { type IntlShape, useIntl } from 'react-intl'
import type { MessageId, PlainMessageId, Translated, ValuesOf } from './messages.ts'
import { messageTags } from './messageTags.tsx'

export interface Translate {
  (nothing: null | undefined): null
  <Id extends PlainMessageId>(id: Id): Translated<Id>
  <Id extends MessageId>(message: { id: Id } & ValuesOf<Id>): Translated<Id>
  <Id extends PlainMessageId>(id: Id | null | undefined): Translated<Id> | null
}

/** Returns functions for texts, numbers and dates in the user's language. */
export function useTranslation() {
  const intl = useIntl()
  return useMemo(() => {
    const { formatNumber, formatDate, messages, locale, onError, timeZone } = intl
    return { t: translator(intl), formatNumber, formatDate, messages, locale, onError, timeZone }
  }, [intl])
}

export function translator(intl: Pick<IntlShape, 'formatMessage'>): Translate {
  return ((message?: string | { id: string; values?: object } | null) => {
    if (!message) return null
    const { id, values } = typeof message === 'string' ? { id: message, values: undefined } : message
    return intl.formatMessage({ id }, { ...messageTags, ...values } as never)
  }) as Translate
}
