import type { ReactNode } from 'react'
import { FormattedNumberDisplay, type NumberDisplayOptions } from './FormattedNumberDisplay.tsx'
import type { MessageId, ValuesOf } from './messages.ts'
import { type Translate, useTranslation } from './useTranslation.ts'
import type { Text } from './values.ts'

/** In a view, a text can take an element in place of a plain value. */
type ShownValues<Values> = {
  [Name in keyof Values]: [Text, Values[Name]] extends [Values[Name], Text] ? ReactNode : Values[Name]
}
type MessageProps<Id extends MessageId> = { id: Id } & {
  [Key in keyof ValuesOf<Id>]: ShownValues<ValuesOf<Id>[Key]>
} & {
  /** Formats the numbers among the values. Don't use it for texts whose wording depends on a number. */
  autoFormatNumberValues?: NumberDisplayOptions
}

/** Shows one text of the catalogue. */
export function Message<Id extends MessageId>({ id, values, autoFormatNumberValues }: MessageProps<Id>): ReactNode {
  const { t } = useTranslation()
  const shown = autoFormatNumberValues ? formatNumbers(values ?? {}, autoFormatNumberValues) : values
  return (t as (message: object) => ReturnType<Translate>)({ id, values: shown })
}

function formatNumbers(values: object, options: NumberDisplayOptions): object {
  return Object.fromEntries(
    Object.entries(values).map(([name, value]) => [
      name,
      typeof value === 'number' ? <FormattedNumberDisplay key={name} value={value} {...options} /> : value,
    ]),
  )
}
