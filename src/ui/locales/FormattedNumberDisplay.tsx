import type { ReactNode } from 'react'
import type { FormatNumberOptions } from 'react-intl'
import { useTranslation } from './useTranslation.ts'

export interface NumberDisplayOptions extends FormatNumberOptions {
  /** "bytes" shows a file size. Other units are those of the formatter. */
  unit?: string
  /** Shows amounts under a hundred cents in cents. */
  autoDisplayAsSmallestCurrencyUnit?: boolean
}

/**
 * Shows a number in the user's language: a count, a size in bytes, or an amount in the smallest unit of its currency.
 */
export function FormattedNumberDisplay({ value, ...options }: { value: number } & NumberDisplayOptions): ReactNode {
  const { t, formatNumber } = useTranslation()
  const { autoDisplayAsSmallestCurrencyUnit, ...plain } = options
  if (plain.unit === 'bytes') {
    const size = scaleBytes(value)
    const shown = formatNumber(size.value, { maximumFractionDigits: 1, ...plain, unit: undefined })
    return t({ id: 'intl.formattedNumber.bytes', values: { value: shown, unit: size.unit } })
  }

  const { currency, style = currency ? 'currency' : undefined } = plain
  if (!currency || style !== 'currency') return formatNumber(value, { ...plain, style })

  if (autoDisplayAsSmallestCurrencyUnit && value < 100 && currenciesWithCents.includes(currency.toUpperCase()))
    return t({
      id: 'intl.formattedNumber.currencySmallestUnitDisplay',
      values: { value, currency: currency.toUpperCase() },
    })

  const amount = toMainUnit(value, currency)
  return formatNumber(amount, {
    currencyDisplay: 'narrowSymbol',
    maximumFractionDigits: 2,
    minimumFractionDigits: Number.isInteger(amount) ? 0 : 2,
    ...plain,
    style,
  })
}

/** Converts a size to the largest unit in which it is at least 1: 1500 bytes are 1.5 KB. */
export function scaleBytes(bytes: number) {
  const units = ['B', 'KB', 'MB', 'GB', 'TB'] as const
  let value = bytes
  let step = 0
  while (Math.abs(value) >= 1000 && step < units.length - 1) {
    value /= 1000
    step++
  }
  return { value, unit: units[step]! }
}

const currenciesWithCents = ['AUD', 'CAD', 'EUR', 'GBP', 'NZD', 'USD']

function toMainUnit(amount: number, currency: string): number {
  const digits = new Intl.NumberFormat('en-US', { style: 'currency', currency }).resolvedOptions().maximumFractionDigits
  return amount / 10 ** (digits ?? 2)
}
