/*
 * Parses message texts and turns the values they need into TypeScript source. valuesOf walks the
 * syntax tree of one text through collect, which gathers names and kinds in a shared map.
 * describeValues does this for a whole table and writes one property for each text that needs
 * values, then a union of the texts that contain elements.
 */
import { type MessageFormatElement, parse, TYPE } from '@formatjs/icu-messageformat-parser'

type ValueKind = 'Text' | 'Choice' | 'number' | 'Tag'

/** Returns the values and tags that a text contains, with their kinds. */
export function valuesOf(text: string): Map<string, ValueKind> {
  const kinds = new Map<string, ValueKind>()
  collect(parse(text), kinds)
  return kinds
}

/** Tags and values that every text can use without being given them. */
const given = ['p', 'strong', 'em', 'bold', 'mask', 'br', 'up', 'down', 'left', 'right']

/** Writes the source of `values.ts`: the types of the values that each text needs. */
export function describeValues(texts: Record<string, string>): string {
  // Ids with an underscore are platform variants, which MessageId leaves out too. Sorting makes
  // the result independent of the order in the table, so the written file can be compared exactly.
  const entries = Object.entries(texts)
    .filter(([id]) => !id.includes('_'))
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([id, text]) => ({ id, values: [...valuesOf(text)] }))

  // A text that uses only given names, such as `strong`, gets no property and therefore counts as
  // one without values.
  const needy = entries.flatMap(({ id, values }) => {
    const needed = values.filter(([name]) => !given.includes(name))
    return needed.length ? writeProperty(id, needed) : []
  })
  // `br` is written as a value and not as a tag, but it stands for an element, so it is asked for
  // by name.
  const rich = entries.filter(({ values }) => values.some(([name, kind]) => kind === 'Tag' || name === 'br'))

  return `// Written by script/messages.ts from the en-US texts.
import type { ReactNode } from 'react'

export type Text = string | number
/** Decides between wordings. */
export type Choice = string | number | boolean | null | undefined
/** Draws the part of a text that a tag encloses. */
export type Tag = (content: ReactNode) => ReactNode

/** What a text needs to be shown. */
export interface MessageValues {
${needy.join('\n')}
}

/** Texts that are shown as elements. */
export type RichMessageId =
${rich.map(({ id }) => `  | '${id}'`).join('\n')}
`
}

function writeProperty(id: string, values: [string, ValueKind][]): string {
  const types = values.map(([name, kind]) => `${name}: ${kind}`)
  const line = `  '${id}': { ${types.join('; ')} }`
  return line.length <= 120 ? line : `  '${id}': {\n    ${types.join('\n    ')}\n  }`
}

/**
 * A name can occur several times in one text, and the more telling kind wins. In "{n, plural,
 * other {{n} photos}}" the plural makes n a number first, and the plain {n} inside its option does
 * not turn it back into Text.
 */
function collect(elements: MessageFormatElement[], kinds: Map<string, ValueKind>): void {
  for (const element of elements) {
    switch (element.type) {
      case TYPE.argument:
        if (!kinds.has(element.value)) kinds.set(element.value, 'Text')
        break
      case TYPE.number:
        kinds.set(element.value, 'number')
        break
      case TYPE.plural:
        kinds.set(element.value, 'number')
        for (const option of Object.values(element.options)) collect(option.value, kinds)
        break
      case TYPE.select:
        // A value that is also formatted as a number stays a number, which is the narrower type.
        if (kinds.get(element.value) !== 'number') kinds.set(element.value, 'Choice')
        for (const option of Object.values(element.options)) collect(option.value, kinds)
        break
      case TYPE.tag:
        kinds.set(element.value, 'Tag')
        collect(element.children, kinds)
    }
  }
}
