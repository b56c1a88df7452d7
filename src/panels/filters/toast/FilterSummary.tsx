/*
 * Turns the active filters into one sentence with icons, together with the number of photographs
 * shown and the total. Each filter type has a function in phrases that makes a text and perhaps
 * icons from the filter's values; FilterSummary runs those of the active types and joins the
 * results into a list in the user's language. Types without wording of their own share the
 * function otherFilters, and the component compares function identity to recognise them. If there
 * is nothing specific to say, one fixed message replaces the sentence.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { selectEffectiveFilters } from '../../../filters/activeFilters.ts'
import { sortColorLabels } from '../../../filters/model/colorLabels.ts'
import { isActiveFilter } from '../../../filters/model/predicate.ts'
import { selectStackedPlaces, selectVisibleOrder } from '../../../filters/select.ts'
import { colorFilterToastIds, tagFilterToastIds } from '../../../filters/toastTexts.ts'
import type { FilterType, FilterValue } from '../../../images/model/filter.ts'
import type { ColorLabel, ImageTag } from '../../../images/model/image.ts'
import { TagStateIcon } from '../../../ui/icons/tagStateIcons.tsx'
import { formatLocaleList } from '../../../ui/locales/lists.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { type Translate, useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ColorLabelDot } from '../../../ui/ratings/ColorLabelDot.tsx'
import { RatingFilterIcon } from '../../../ui/ratings/RatingFilterIcon.tsx'
import { focusScorePhrase } from './focusScorePhrase.ts'

/**
 * Joins words into a list of alternatives in the current language, such as "1, 2 or 3" in English.
 */
type Or = (words: readonly (string | number)[]) => string
interface Phrase {
  icons?: ReactNode
  text: string
}

/**
 * Describes the current filters in words. It reads them when it is drawn, so after three quick clicks it describes the
 * last state.
 */
export function FilterSummary() {
  const { t, locale } = useTranslation()
  const filters = useSelector(selectEffectiveFilters)
  const filteredCount = useSelector((state: RootState) => selectVisibleOrder(state).places.length)
  const totalCount = useSelector((state: RootState) => selectStackedPlaces(state).length)

  const or: Or = words => formatLocaleList(locale, words, 'disjunction')
  // Going through kinds instead of the filters object keeps the phrases in a fixed order, whatever
  // order the filters were set in.
  const active = kinds.filter(type => isActiveFilter(filters[type]))
  if (active.every(type => phrases[type] === otherFilters))
    return t(active.length ? 'toolbar.filters.toast.filteringByAdvanced' : 'toolbar.filters.toast.showingAllImages')

  // Keeps only the first type for each phrase function. With filters for person and date both
  // active, both map to otherFilters, so the sentence mentions advanced filters once and not
  // twice.
  const worded = active.filter((type, at) => active.findIndex(other => phrases[other] === phrases[type]) === at)
  const phrased = worded.map(type => phrases[type](filters[type]!.param, t, or))
  // Intl.ListFormat accepts only strings, but the phrases contain icons. So it formats their
  // indexes, and each element part is then swapped for the phrase at that index. Two phrases in
  // English give the parts "0", " and ", "1"; the literal in the middle is kept as it is.
  const list = new Intl.ListFormat(locale, { type: 'conjunction' }).formatToParts(phrased.map((_, index) => `${index}`))
  const shown = list.map(({ type, value }) =>
    type === 'literal' ? value : <PhraseView key={value} {...phrased[Number(value)]!} />,
  )
  return (
    <span className="block max-w-[28rem]">
      <Message
        id="toolbar.filters.toast.filteringToShowWith"
        values={{ filteredCount, totalCount, filters: <>{shown}</> }}
        autoFormatNumberValues={{}}
      />
    </span>
  )
}

const PhraseView = ({ icons, text }: Phrase) => (
  <>
    {icons && <span className="mr-1 ml-0.5 inline-flex items-center gap-0.5 align-text-bottom">{icons} </span>}
    {text}
  </>
)

type Worded = (values: readonly FilterValue[], t: Translate, or: Or) => Phrase
/** The phrase for all filters that would need too many words. */
const otherFilters: Worded = (_, t) => ({ text: t('toolbar.filters.toast.advancedFilters') })

/** The phrases in the order in which they appear. */
const phrases: Record<FilterType, Worded> = {
  SHOW_BY_RATING(values, t, or) {
    // Null means no rating and is sorted as 9, behind the stars: null, 3, 1 becomes 1, 3, null.
    // The copy made by toSorted matters, because the values belong to the store.
    const ratings = values.toSorted((a, b) => Number(a ?? 9) - Number(b ?? 9)) as (number | null)[]
    const no = t('toolbar.filters.toast.starRating.no')
    const icons = ratings.map(rating => <RatingFilterIcon key={rating} rating={rating ?? 0} isActive />)
    // No rating as the only value has a message of its own, since the general one is built around
    // a list of ratings.
    if (ratings.length === 1 && ratings[0] === null)
      return { icons, text: t('toolbar.filters.toast.starRating.noOnly') }
    const words = or(ratings.map(rating => rating ?? no))
    return { icons, text: t({ id: 'toolbar.filters.toast.starRating', values: { ratings: words } }) }
  },
  SHOW_BY_COLOR(values, t, or) {
    const colors = values as readonly (ColorLabel | null)[]
    // A null colour stands for photographs without a label and gets its own word.
    const words = colors.map(color => String(t(color ? colorFilterToastIds[color] : 'toolbar.filters.toast.color.no')))
    return {
      icons: sortColorLabels(colors).map(color => <ColorLabelDot key={color} color={color} active />),
      text: t({ id: 'toolbar.filters.toast.colorLabels', values: { colors: or(words) } }),
    }
  },
  SHOW_BY_TAG(values, t, or) {
    // Filtering a fixed list gives the tags a steady order: rejected, tagged comes out as tagged,
    // rejected. Values that aren't in the list are left out.
    const tags = (['tagged', 'untagged', 'rejected'] satisfies ImageTag[]).filter(tag => values.includes(tag))
    const words = tags.map(tag => String(t(tagFilterToastIds[tag])))
    return {
      icons: tags.map(tag => <TagStateIcon key={tag} tagState={tag} active />),
      text: t({ id: 'toolbar.filters.toast.taggedImages', values: { tags: or(words) } }),
    }
  },
  SHOW_BY_FIRST_PASS_RESULT(values, t, or) {
    // The same approach as for tags: the order comes from this list, not from the order of the
    // clicks.
    const results = (['potential', 'unlikely', 'undesirable'] as const).filter(result => values.includes(result))
    const words = or(results.map(result => t(`toolbar.filters.toast.firstPass.${result}`)))
    return { text: `${words} ${t('toolbar.filters.toast.firstPass.picks')}` }
  },
  SHOW_BY_FOCUS_SCORE: (values, t, or) => ({ text: focusScorePhrase(values, t, or) }),
  SHOW_BY_FIRST_PASS_PLUS: otherFilters,
  SHOW_BY_PERSON: otherFilters,
  SHOW_BY_CAMERA_MODEL: otherFilters,
  SHOW_BY_DATE: otherFilters,
  SHOW_BY_CAMERA_LENS: otherFilters,
  // The values are ignored, but because this isn't otherFilters, a folder filter on its own still
  // gets the full sentence with the counts.
  SHOW_BY_FOLDER: (_, t) => ({ text: t('toolbar.filters.toast.subfolderFilters') }),
}
/**
 * Object.keys returns these string keys in the order they were written, so moving an entry in
 * phrases moves its phrase in the sentence.
 */
const kinds = Object.keys(phrases) as FilterType[]
