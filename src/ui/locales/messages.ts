import type { ReactNode } from 'react'
import type { sourceTable } from './catalogue.ts'
import type { MessageValues, RichMessageId } from './values.ts'

type TableId = keyof typeof sourceTable
/** The ids of all texts. To add one, add a line to `en-US.json` and its translations. */
export type MessageId = Exclude<TableId, `${string}_${string}`>
/** Ids of texts that need no values. */
export type PlainMessageId = Exclude<MessageId, keyof MessageValues>

/** What a text needs besides its id: nothing, or its `values`. */
export type ValuesOf<Id extends MessageId> = Id extends keyof MessageValues
  ? { values: MessageValues[Id] }
  : { values?: Readonly<Record<string, unknown>> }

/** The type of a translated text: elements if it has tags, otherwise plain text. */
export type Translated<Id extends MessageId> = Id extends RichMessageId ? ReactNode : string
