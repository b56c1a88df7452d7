import { sortColorLabels } from '../../filters/model/colorLabels.ts'
import { colorFilterToastIds, tagFilterToastIds } from '../../filters/toastTexts.ts'
import type { Filters, FilterValue } from '../../images/model/filter.ts'
import type { ColorLabel, ImageTag } from '../../images/model/image.ts'
import type { ListType } from '../../ui/locales/lists.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'
import type { Translate } from '../../ui/locales/useTranslation.ts'
import type { ShipFormValues } from './formValues.ts'

interface Language {
  t: Translate
  list(words: readonly string[], type: ListType): string
}

/** Describes in words which photographs the form's filters choose. Returns an empty text when they choose nothing. */
export function describeShipFilters(
  filters: Filters,
  method: ShipFormValues['imageSelection']['shipFilterMethod'],
  isFirstPassPlus: boolean,
  { t, list }: Language,
): string {
  const clauses = kinds
    .filter(({ type }) => type !== (isFirstPassPlus ? 'SHOW_BY_FIRST_PASS_RESULT' : 'SHOW_BY_FIRST_PASS_PLUS'))
    .flatMap(({ type, size, clause, words, list: listType = 'disjunction' }) => {
      const { param = [] } = filters[type] ?? {}
      if (!param.length || param.length === size) return []
      return t({ id: clause, values: { words: list(words(param, t), listType) } })
    })
  if (method === 'all' || clauses.length < 2) return clauses.length ? list(clauses, 'conjunction') : ''
  return `${clauses.slice(0, -1).join(', ')} ${t('ship.shipFilters.summary.joiner')} ${clauses.at(-1)}`
}

interface Kind {
  type: string
  /** The number of all values. When all are chosen, the filter leaves nothing out. */
  size: number
  clause: `ship.shipFilters.clause.${'firstPassPlus' | 'firstPass' | 'rating' | 'color' | 'tagged'}`
  words: (param: readonly FilterValue[], t: Translate) => string[]
  list?: ListType
}

const no = 'ship.shipFilters.filterWords.no'
const classNames: Record<string, PlainMessageId> = {
  shootHighlight: 'ship.shipFilters.filterWords.firstPassPlus.shootHighlight',
  bestInScene: 'ship.shipFilters.filterWords.firstPassPlus.best',
  aboveAverage: 'ship.shipFilters.filterWords.firstPassPlus.aboveAverage',
  average: 'ship.shipFilters.filterWords.firstPassPlus.average',
  belowAverage: 'ship.shipFilters.filterWords.firstPassPlus.belowAverage',
  undesirable: 'ship.shipFilters.filterWords.firstPassPlus.undesirable',
  unableToAssess: 'ship.shipFilters.filterWords.firstPassPlus.unableToAssess',
}
const resultNames: Record<string, PlainMessageId> = {
  potential: 'ship.shipFilters.filterWords.firstPass.no',
  unlikely: 'ship.shipFilters.filterWords.firstPass.moderate',
  undesirable: 'ship.shipFilters.filterWords.firstPass.strong',
}
const named = (names: Record<string, PlainMessageId>) => (param: readonly FilterValue[], t: Translate) =>
  param.flatMap(value => (names[String(value)] ? String(t(names[String(value)]!)) : []))

const kinds: readonly Kind[] = [
  {
    type: 'SHOW_BY_FIRST_PASS_PLUS',
    size: 5,
    clause: 'ship.shipFilters.clause.firstPassPlus',
    words: named(classNames),
  },
  {
    type: 'SHOW_BY_FIRST_PASS_RESULT',
    size: 3,
    clause: 'ship.shipFilters.clause.firstPass',
    words: named(resultNames),
  },
  {
    type: 'SHOW_BY_RATING',
    size: 6,
    clause: 'ship.shipFilters.clause.rating',
    words: (param, t) =>
      param.toSorted((a, b) => Number(a ?? 9) - Number(b ?? 9)).map(value => (value === null ? t(no) : String(value))),
  },
  {
    type: 'SHOW_BY_COLOR',
    size: 6,
    clause: 'ship.shipFilters.clause.color',
    words: (param, t) =>
      sortColorLabels(param as readonly (ColorLabel | null)[]).map(color =>
        String(t(color ? colorFilterToastIds[color] : no)),
      ),
  },
  {
    type: 'SHOW_BY_TAG',
    size: 3,
    clause: 'ship.shipFilters.clause.tagged',
    words: (param, t) => (param as readonly ImageTag[]).toSorted().map(tag => String(t(tagFilterToastIds[tag]))),
    list: 'conjunction',
  },
]
