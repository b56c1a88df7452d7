import { type MouseEvent, type ReactNode, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { track, trackInProject } from '../../analytics/events/track.ts'
import { classIcon, firstPassPlusLabelIds } from '../../assessments/model/classes.ts'
import {
  selectActiveShootHighlightsMode,
  selectCanSwitchHighlightsMode,
  selectIsHighlightsMode,
  selectShootHighlightsRefreshing,
} from '../../assessments/select/highlights.ts'
import type { RootState } from '../../core/store.ts'
import { selectEffectiveFilters } from '../../filters/activeFilters.ts'
import {
  selectFirstPassAssessedCount,
  selectFirstPassPlusAssessedCount,
  selectFirstPassPlusCounts,
  selectFirstPassResultCounts,
} from '../../filters/counts.ts'
import type { ValueCount } from '../../filters/model/counts.ts'
import { filterCleared } from '../../images/images.ts'
import type { FilterType } from '../../images/model/filter.ts'
import type { FirstPassPlusAssessmentType } from '../../images/model/verdict.ts'
import { selectFirstPassPlusEnabled } from '../../preferences/select.ts'
import { selectActiveProjectId, selectIsFirstPassPlusFilterMenuOpen } from '../../projects/select.ts'
import { setFirstPassPlusFilterMenuOpen, setShootHighlightsMode } from '../../projects/state.ts'
import { selectAssessmentProgress } from '../../projects/workflows/progress.ts'
import { RadioGroup, RadioOption } from '../../ui/forms/RadioGroup.tsx'
import { MenuDotsIcon } from '../../ui/icons/MenuDotsIcon.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import { DropdownCheckboxItem, type DropdownItem } from '../../ui/menus/dropdownItems.tsx'
import { menuPopupZIndex } from '../../ui/menus/MenuPopup.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { FirstPassAssessmentIcon } from '../../ui/ratings/firstPassAssessment.tsx'
import { InfoTooltipIcon } from '../../ui/tooltips/InfoTooltipIcon.tsx'
import { CountedLabel, FilterMenu, isAllButOne, useValueClick } from './FilterMenu.tsx'
import { FirstPassFilterIcon, ResultsIcon } from './icons.tsx'
import { processingValues } from './model/processing.ts'

/** The filter for verdicts. It serves both kinds of verdicts, of which one is shown. */
export const FirstPassFilterSlot = () =>
  useSelector(selectFirstPassPlusEnabled) ? <FirstPassPlusFilterMenuContainer /> : <FirstPassFilterMenu />

function FirstPassFilterMenu() {
  const { t } = useTranslation()
  const [open, setOpen] = useState(false)
  const rows = useSelector(selectFirstPassResultCounts).filter(({ value }) => value !== 'none')
  const labelOf = (value: string) => t(`toolbar.filters.firstPass.${value as 'potential'}`)
  return (
    <VerdictMenu
      type="SHOW_BY_FIRST_PASS_RESULT"
      open={open}
      setOpen={setOpen}
      rows={rows}
      assessed={useSelector(selectFirstPassAssessedCount)}
      labelOf={labelOf}
      buttonOrder={['potential', 'unlikely', 'undesirable']}
      icon={(selection, isLoading) => <FirstPassFilterIcon selection={selection} isLoading={isLoading} />}
      row={value => (
        <>
          <ResultsIcon selection={[value]} />
          {labelOf(value)}
        </>
      )}
    />
  )
}

function FirstPassPlusFilterMenuContainer() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const showModal = useShowModal()
  const open = useSelector(selectIsFirstPassPlusFilterMenuOpen)
  const isHighlightsMode = useSelector(selectIsHighlightsMode)
  const canSwitchHighlightsMode = useSelector(selectCanSwitchHighlightsMode)
  const isRefreshing = useSelector(selectShootHighlightsRefreshing)
  const rows = useSelector((state: RootState) => selectFirstPassPlusCounts(state, isHighlightsMode)).filter(
    ({ value }) => value !== 'none' && value !== 'unableToAssess',
  )
  const setOpen = (isOpen: boolean) => dispatch(setFirstPassPlusFilterMenuOpen({ isOpen }))
  const labelOf = (value: string) => t(firstPassPlusLabelIds[value as FirstPassPlusAssessmentType])

  function openSettings() {
    track('first_pass_settings_link_clicked', { source: 'filter_menu' })
    setOpen(false)
    showModal({ type: 'preferences', initialMenuItemId: 'assessments' })
  }
  return (
    <VerdictMenu
      type="SHOW_BY_FIRST_PASS_PLUS"
      open={open}
      setOpen={setOpen}
      rows={rows}
      assessed={useSelector(selectFirstPassPlusAssessedCount)}
      isCounting={isHighlightsMode && isRefreshing}
      labelOf={labelOf}
      icon={(selection, isLoading) => (
        <FirstPassFilterIcon
          selection={selection}
          isLoading={isLoading}
          isFirstPassPlus
          isHighlightsMode={isHighlightsMode}
        />
      )}
      onChosen={value => {
        if (value === 'shootHighlight') trackInProject('shoot_highlights_filter_applied', { source: 'filter_menu' })
      }}
      row={(value, index) => (
        <>
          <FirstPassAssessmentIcon
            value={classIcon(value as FirstPassPlusAssessmentType)}
            isHighlightsMode={isHighlightsMode}
          />
          {index === 0 && canSwitchHighlightsMode ? <span className="w-3.5" /> : <ClassInfo value={value} />}
          {value === 'shootHighlight' ? t('toolbar.filters.firstPassPlus.highlightsRow') : labelOf(value)}
        </>
      )}
      topRowControl={canSwitchHighlightsMode && <HighlightsModeMenu />}
      footer={
        <button type="button" role="menuitem" onClick={openSettings} className="px-4 py-1 text-left text-10 underline">
          {t('toolbar.filters.firstPass.settingsLink')}
        </button>
      }
    />
  )
}

function ClassInfo({ value }: { value: string }) {
  const { t } = useTranslation()
  const id = firstPassPlusLabelIds[value as Exclude<FirstPassPlusAssessmentType, 'unableToAssess'>]
  return <InfoTooltipIcon text={t(`${id}.tooltip`)} orientation="above" contentContainerClassName="max-w-[300px]!" />
}

const modes = ['highlights', 'bestInScene'] as const

/** The menu that chooses the top class: the best photographs of the whole shoot, or of each scene. */
function HighlightsModeMenu() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const [open, setOpen] = useState(false)
  const projectId = useSelector(selectActiveProjectId)
  const isOn = useSelector(selectActiveShootHighlightsMode)

  function choose(mode: (typeof modes)[number]) {
    const enabled = mode === 'highlights'
    if (!projectId || enabled === isOn) return
    dispatch(setShootHighlightsMode({ projectId, enabled }))
    trackInProject('shoot_highlights_mode_changed', { enabled })
  }
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={t('toolbar.button.more')}
      alignment="right-start"
      offset={8}
      zIndex={menuPopupZIndex + 1}
      icon={<MenuDotsIcon isOpen={open} />}
      buttonClassName="flex w-3.5 justify-center"
      items={[
        {
          type: 'custom',
          content: (
            <RadioGroup selectedValue={modes[isOn ? 0 : 1]} onClick={choose} className="px-4 py-2">
              {modes.map(mode => (
                <RadioOption
                  key={mode}
                  value={mode}
                  label={
                    <span className="flex items-center gap-2 whitespace-nowrap">
                      {t(`toolbar.filters.firstPassPlus.modeMenu.${mode}`)}
                      <InfoTooltipIcon
                        text={t(`toolbar.filters.firstPassPlus.modeMenu.${mode}.tooltip`)}
                        contentContainerClassName="w-[228px]!"
                      />
                    </span>
                  }
                />
              ))}
            </RadioGroup>
          ),
        },
      ]}
    />
  )
}

interface VerdictMenuProps {
  type: Extract<FilterType, 'SHOW_BY_FIRST_PASS_RESULT' | 'SHOW_BY_FIRST_PASS_PLUS'>
  open: boolean
  setOpen: (open: boolean) => void
  rows: readonly ValueCount<string>[]
  assessed: number
  isCounting?: boolean
  labelOf: (value: string) => string
  /** The order of the values on the button. By default, they are in the order in which they were chosen. */
  buttonOrder?: readonly string[]
  icon: (selection: readonly string[], isLoading: boolean) => ReactNode
  row: (value: string, index: number) => ReactNode
  onChosen?: (value: string) => void
  /** A control placed over the first row, next to its icon, because a button must not contain another button. */
  topRowControl?: ReactNode
  footer?: ReactNode
}

function VerdictMenu({
  type,
  open,
  setOpen,
  rows,
  assessed,
  isCounting,
  labelOf,
  buttonOrder,
  ...look
}: VerdictMenuProps) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const values = useSelector((state: RootState) => selectEffectiveFilters(state)[type]?.param ?? none).map(String)
  const progress = useSelector(selectAssessmentProgress)
  const isLoading = progress.percentComplete < 100
  const click = useValueClick(
    type,
    rows.map(({ value }) => value),
  )
  const label = t('toolbar.filters.firstPass')
  const named = buttonOrder?.filter(value => values.includes(value)) ?? values

  function clickRow(event: MouseEvent, value: string) {
    if (!isAllButOne(event) && !values.includes(value)) look.onChosen?.(value)
    click(event, value)
  }
  return (
    <FilterMenu
      open={open}
      setOpen={setOpen}
      label={label}
      icon={look.icon(values, isLoading)}
      isActive={values.length > 0}
      percentComplete={progress.percentComplete}
      tooltip={t({ id: 'toolbar.filters.firstPass.tooltip', values: processingValues(progress, t) })}
      items={() => [
        {
          type: 'checkbox',
          showHeader: true,
          isSelected: !values.length,
          onClick: () => void (values.length && dispatch(filterCleared({ filterType: type }))),
          content: (
            <CountedLabel count={assessed} filterCountLoading={isLoading}>
              <FirstPassAssessmentIcon value="all" />
              {t('toolbar.filters.firstPass.all')}
            </CountedLabel>
          ),
        },
        { type: 'divider' },
        ...rows.map(({ value, count }, index): DropdownItem => {
          const item = {
            type: 'checkbox' as const,
            isSelected: values.includes(value),
            onClick: (event: MouseEvent) => clickRow(event, value),
            content: (
              <CountedLabel count={count} filterCountLoading={isLoading || isCounting}>
                {look.row(value, index)}
              </CountedLabel>
            ),
          }
          if (index > 0 || !look.topRowControl) return item
          const content = (
            <div key={value} className="relative">
              <DropdownCheckboxItem {...item} />
              <div className="absolute inset-y-0 left-16 flex items-center">{look.topRowControl}</div>
            </div>
          )
          return { type: 'custom', content }
        }),
        !!look.footer && { type: 'divider' },
        !!look.footer && { type: 'custom', content: look.footer },
      ]}
    >
      {values.length > 2
        ? t({ id: 'toolbar.filters.firstPass.multipleSelected', values: { n: values.length } })
        : named.map(labelOf).join(', ') || label}
    </FilterMenu>
  )
}
const none: readonly never[] = []
