import { type ReactNode, useMemo } from 'react'
import { useSelector } from 'react-redux'
import { classIcon, firstPassPlusLabelIds } from '../../../assessments/model/classes.ts'
import { selectIsHighlightsMode, selectShootHighlightSets } from '../../../assessments/select/highlights.ts'
import type { RootState } from '../../../core/store.ts'
import {
  selectColorCounts,
  selectFirstPassPlusCounts,
  selectFirstPassResultCounts,
  selectHasColorLabels,
  selectHasRatings,
  selectHasTags,
  selectRatingCounts,
  selectTagCounts,
} from '../../../filters/counts.ts'
import type { ValueCount } from '../../../filters/model/counts.ts'
import { filterOptionState } from '../../../filters/model/optionState.ts'
import { selectStackedPlaces } from '../../../filters/select.ts'
import { selectSelectedVisibleImages } from '../../../filters/selection.ts'
import { type FilterType, type FilterValue, toggleFilterValue } from '../../../images/model/filter.ts'
import type { ColorLabel, FirstPassResult } from '../../../images/model/image.ts'
import type { FirstPassPlusAssessmentType } from '../../../images/model/verdict.ts'
import { selectFirstPassPlusEnabled } from '../../../preferences/select.ts'
import { IconToggleButton } from '../../../ui/buttons/IconToggleButton.tsx'
import { cn } from '../../../ui/cn.ts'
import {
  FormFieldCaption,
  FormSection,
  SectionChevronDivider,
  SelectionSummaryBar,
} from '../../../ui/forms/formParts.tsx'
import { TagStateIcon } from '../../../ui/icons/tagStateIcons.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { Select } from '../../../ui/menus/Select.tsx'
import { ColorLabelDot } from '../../../ui/ratings/ColorLabelDot.tsx'
import { FirstPassAssessmentIcon, FirstPassAssessmentLabel } from '../../../ui/ratings/firstPassAssessment.tsx'
import { RatingFilterIcon } from '../../../ui/ratings/RatingFilterIcon.tsx'
import { countChosen, selectNotShippedInStacks, selectPassingVisibleImages } from '../../images.ts'
import { ShipFilterSummary } from './ShipFilterSummary.tsx'
import { useShipForm } from './useShipForm.ts'

/** Chooses which photographs are shipped. */
export function ImagesSection() {
  const { t } = useTranslation()
  const { values } = useShipForm()
  const staying = useSelector((state: RootState) => selectNotShippedInStacks(state, values.imageSelection))
  return (
    <FormSection label={t('ship.shipModal.imageSelection.label')}>
      <ImagesToShipSelect />
      {values.imageSelection.imageSelectionMode === 'filters' && <ShipImageFilters />}
      {staying > 0 && (
        <p data-testid="ship-one-of-stack" className="mt-3 text-12 leading-4">
          {t({ id: 'ship.shipModal.imageSelection.oneOfStack', values: { count: staying } })}
        </p>
      )}
    </FormSection>
  )
}

function ImagesToShipSelect() {
  const { t, formatNumber } = useTranslation()
  const { values, change } = useShipForm()
  const counts = {
    project: useSelector((state: RootState) => selectStackedPlaces(state).length),
    all: useSelector((state: RootState) => selectPassingVisibleImages(state).length),
    selected: useSelector((state: RootState) => selectSelectedVisibleImages(state).length),
  }
  const texts = {
    project: 'ship.shipModal.selectImageSelectionMode.options.project',
    all: 'ship.shipModal.selectImageSelectionMode.options.currentFiltered',
    selected: 'ship.shipModal.selectImageSelectionMode.options.currentSelection',
  } as const
  const option = (value: typeof values.imageSelection.imageSelectionMode, label: ReactNode) => ({
    type: 'item' as const,
    value,
    label: <FormFieldCaption>{label}</FormFieldCaption>,
  })
  return (
    <Select
      bordered
      testId="images-to-ship-select"
      label={t('ship.shipModal.imageSelection.label')}
      value={values.imageSelection.imageSelectionMode}
      onChange={imageSelectionMode => change('imageSelection', { imageSelectionMode })}
      options={[
        option('filters', t('ship.shipModal.selectImageSelectionMode.options.withRating')),
        ...(['project', 'all', 'selected'] as const).map(mode =>
          option(mode, t({ id: texts[mode], values: { imageCount: formatNumber(counts[mode]) } })),
        ),
      ]}
    />
  )
}

function ShipImageFilters() {
  const { t, formatNumber } = useTranslation()
  const { values, change, data } = useShipForm()
  const counts = useShipFilterCounts()
  const isFirstPassPlus = useSelector(selectFirstPassPlusEnabled)
  const isHighlightsMode = useSelector(selectIsHighlightsMode)
  const imageCount = useSelector((state: RootState) => selectStackedPlaces(state).length)
  const shown = {
    ratings: useSelector(selectHasRatings),
    colors: useSelector(selectHasColorLabels),
    tags: useSelector(selectHasTags),
  }
  return (
    <>
      <div className="-mx-6 mt-5 mb-6">
        <SectionChevronDivider />
      </div>
      <ShipFilterSummary />
      <div className="mt-4 mb-5 flex flex-col gap-2">
        {shown.ratings && (
          <FilterRow
            type="SHOW_BY_RATING"
            testId="rating-filter-button"
            counts={counts.ratings}
            icon={(value, active) => (
              <span className={cn(!active && 'text-shadyLady dark:text-tyranus')}>
                <RatingFilterIcon rating={value ?? 0} isActive={active} />
              </span>
            )}
            tooltip={value => t({ id: 'ship.shipModal.shipFilters.starRating.tooltip', values: { value } })}
          />
        )}
        {shown.colors && (
          <FilterRow
            type="SHOW_BY_COLOR"
            testId="color-filter-button"
            counts={counts.colors}
            icon={(color, active) => <ColorLabelDot color={color as ColorLabel | null} active={active} />}
            tooltip={color =>
              t({
                id: 'ship.shipModal.shipFilters.colorRating.tooltip',
                values: { value: color?.toLowerCase() ?? null },
              })
            }
          />
        )}
        {shown.tags && (
          <FilterRow
            type="SHOW_BY_TAG"
            testId="tag-filter-button"
            counts={counts.tags}
            icon={(tagState, active) => <TagStateIcon tagState={tagState} active={active} />}
            tooltip={value => t({ id: 'ship.shipModal.shipFilters.tag.tooltip', values: { value } })}
          />
        )}
        {isFirstPassPlus ? (
          <FilterRow
            type="SHOW_BY_FIRST_PASS_PLUS"
            testId="first-pass-plus-filter-button"
            counts={counts.classes}
            icon={value => <FirstPassAssessmentIcon value={classIcon(value)} isHighlightsMode={isHighlightsMode} />}
            tooltip={value => t(firstPassPlusLabelIds[value])}
          />
        ) : (
          <FilterRow
            type="SHOW_BY_FIRST_PASS_RESULT"
            counts={counts.results}
            icon={value => <FirstPassAssessmentIcon value={resultLooks[value].colour} />}
            name={value => t(`toolbar.filters.firstPass.${value}`)}
            tooltip={value =>
              t({
                id: 'ship.shipModal.shipFilters.firstPass.tooltip',
                values: {
                  firstPassResult: resultLooks[value].letter,
                  decorate: text => (
                    <FirstPassAssessmentLabel assessmentType={resultLooks[value].colour}>
                      {text}
                    </FirstPassAssessmentLabel>
                  ),
                },
              })
            }
          />
        )}
      </div>
      <SelectionSummaryBar
        icon={<PictureIcon />}
        label={t({
          id: 'ship.shipModal.shipFilters.clearFilters.label',
          values: { selectedImagesToShipCount: formatNumber(data.toShipCount), imageCount: formatNumber(imageCount) },
        })}
        clearLabel={t('ship.shipModal.shipFilters.clearFilters.button')}
        clearTooltip={t('ship.shipModal.shipFilters.clearFilters.tooltip')}
        clearButtonTestId="clear-filters-button"
        disabled={!Object.keys(values.imageSelection.filters).length}
        onClear={() => change('imageSelection', { filters: {} })}
      />
    </>
  )
}

const resultLooks = {
  potential: { colour: 'best', letter: 'Y' },
  unlikely: { colour: 'average', letter: 'M' },
  undesirable: { colour: 'undesirable', letter: 'N' },
} as const satisfies Record<FirstPassResult, object>

/**
 * Counts photographs for each filter value. With "all", another value narrows the choice, so the count shows how many
 * would be left.
 */
function useShipFilterCounts() {
  const { values, data } = useShipForm()
  const { images } = data
  const isHighlightsMode = useSelector(selectIsHighlightsMode)
  const highlights = useSelector(selectShootHighlightSets)
  const ofProject = {
    ratings: useSelector(selectRatingCounts),
    colors: useSelector(selectColorCounts),
    tags: useSelector(selectTagCounts),
    results: useSelector(selectFirstPassResultCounts),
    classes: useSelector((state: RootState) => selectFirstPassPlusCounts(state, isHighlightsMode)),
  }
  const isNarrowing = values.imageSelection.shipFilterMethod === 'all' && images.length > 0
  const ofChosen = useMemo(() => {
    return isNarrowing ? countChosen(images, highlights, isHighlightsMode) : undefined
  }, [isNarrowing, images, highlights, isHighlightsMode])
  const { results, classes, ...others } = ofChosen ?? ofProject
  return {
    ...others,
    results: results.filter((entry): entry is ValueCount<FirstPassResult> => entry.value !== 'none'),
    classes: classes.filter(
      (entry): entry is ValueCount<Exclude<FirstPassPlusAssessmentType, 'unableToAssess'>> =>
        entry.value !== 'none' && entry.value !== 'unableToAssess',
    ),
  }
}

interface FilterRowProps<Value extends FilterValue> {
  type: FilterType
  testId?: string
  counts: readonly ValueCount<Value>[]
  icon: (value: Value, active: boolean) => ReactNode
  tooltip: (value: Value) => ReactNode
  /** The accessible name, when the tooltip is more than text. */
  name?: (value: Value) => string
}

/** Shows a button for each value of a filter, with the number of photographs that have it. */
function FilterRow<Value extends FilterValue>({ type, testId, counts, icon, tooltip, name }: FilterRowProps<Value>) {
  const { formatNumber } = useTranslation()
  const { values, change } = useShipForm()
  const { filters } = values.imageSelection

  function toggle(value: Value) {
    const { [type]: filter, ...others } = filters
    const param = toggleFilterValue(value, filter?.param)
    change('imageSelection', { filters: param.length ? { ...filters, [type]: { type, param } } : others })
  }
  return (
    <div className="grid grid-cols-6 gap-2">
      {counts.map(({ value, count }) => (
        <IconToggleButton
          key={value}
          freeWidth
          data-testid={testId && `${testId}-${value}`}
          state={filterOptionState(filters, type, value, count)}
          icon={({ active }) => icon(value, active)}
          label={count ? formatNumber(count) : undefined}
          tooltip={tooltip(value)}
          aria-label={`${name?.(value) ?? tooltip(value)} (${formatNumber(count)})`}
          onClick={() => toggle(value)}
        />
      ))}
    </div>
  )
}

const PictureIcon = () => (
  <svg
    width="14"
    height="14"
    viewBox="0 0 14 14"
    fill="none"
    className="shrink-0 stroke-robotFriend"
    aria-hidden="true"
  >
    <path d="M.5.5h13v13H.5zM.5 11l4-4.5 3.5 4 2-2 3.5 3" />
    <circle cx="9.5" cy="4.5" r="1.25" />
  </svg>
)
