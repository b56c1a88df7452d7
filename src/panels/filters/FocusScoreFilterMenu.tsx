/*
 * Renders the toolbar menu that filters photographs by focus score. The stored filter is one flat
 * list of strings; it is parsed into scores, a mode and tokens, and the ticks, the button icon and
 * the button text are derived from these parts. An ordinary click on a score, a mode or a token
 * sends that one value to the images state. An all-but-one click in the exact mode instead works
 * out a whole new list here and writes it in one go.
 */
import type { MouseEvent } from 'react'
import { useDispatch, useSelector, useStore } from 'react-redux'
import type { AppStore } from '../../core/store.ts'
import { selectFocusScoreFilterValues } from '../../filters/activeFilters.ts'
import { setFilterValues } from '../../filters/clicks.ts'
import { selectFocusScoreCounts } from '../../filters/counts.ts'
import { filterValueAdded } from '../../images/images.ts'
import { allButOneValues, type FocusScoreMode, parseFocusScoreFilter } from '../../images/model/filter.ts'
import { selectIsFocusScoreFilterMenuOpen } from '../../projects/select.ts'
import { setFocusScoreFilterMenuOpen } from '../../projects/state.ts'
import { selectAssessmentProgress } from '../../projects/workflows/progress.ts'
import { SegmentedOptionButton } from '../../ui/forms/SegmentedOptionButton.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import type { DropdownItem } from '../../ui/menus/dropdownItems.tsx'
import { CountedLabel, FilterMenu, isAllButOne } from './FilterMenu.tsx'
import { FocusRingIcon, FocusScoreFilterIcon, FocusWheelIcon } from './icons.tsx'
import { isScoreShown } from './model/focusScores.ts'
import { processingValues } from './model/processing.ts'

/**
 * Strings, because filter values are stored as strings, and in the order of the menu rows. An
 * all-but-one click also takes the other scores from this list.
 */
const allScores = ['10', '9', '8', '7', '6', '5', '4', '3', '2', '1']

export function FocusScoreFilterMenu() {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const dispatch = useDispatch()
  const open = useSelector(selectIsFocusScoreFilterMenuOpen)
  const { counts } = useSelector(selectFocusScoreCounts)
  const progress = useSelector(selectAssessmentProgress)
  const values = useSelector(selectFocusScoreFilterValues)
  // A filter that names no mode counts as 'filter-above', so that mode is the selected one in a
  // menu nobody has touched.
  const { scores, mode = 'filter-above', tokens } = parseFocusScoreFilter(values)
  // Counts stay marked as loading until the assessment is complete: 99 percent is still loading.
  const isLoading = progress.percentComplete < 100
  const setOpen = (isOpen: boolean) => dispatch(setFocusScoreFilterMenuOpen({ isOpen }))
  // Takes a score, a mode or a token alike. How the value combines with the stored list is left to
  // the reducer.
  const add = (value: string) => dispatch(filterValueAdded({ filterType: 'SHOW_BY_FOCUS_SCORE', filterParam: value }))

  function clickScore(event: MouseEvent, score: string) {
    // In the above and below modes a score is a limit and not one of several picks, so there even
    // an all-but-one click is a plain add.
    if (!isAllButOne(event) || mode !== 'filter-exact') return add(score)
    const others = allButOneValues(allScores, score, scores)
    // The list is replaced as a whole, so what should survive has to be put back: 'no-score' if it
    // was chosen, and the mode below. Without the mode, the menu could not stay in the exact mode.
    const kept = tokens.filter(token => token === 'no-score')
    // If `others` is undefined, it is passed on as it is, and not turned into a list that holds a
    // mode but no scores.
    setFilterValues(store, 'SHOW_BY_FOCUS_SCORE', others && [...others, ...kept, mode])
  }

  // Builds the two rows that are not scores. With an empty filter both are ticked, as nothing is
  // excluded then.
  const token = (value: 'all' | 'no-score'): DropdownItem => ({
    type: 'checkbox',
    showHeader: value === 'all',
    isSelected: !values.length || values.includes(value),
    // A click on the sole chosen value does nothing: with ['all'], 'all' is ignored, but with
    // ['all', 'no-score'] it is dispatched.
    onClick: () => (values.length === 1 && values[0] === value ? undefined : add(value)),
    content: (
      <CountedLabel count={counts[value]} filterCountLoading={isLoading}>
        <FocusRingIcon kind={value === 'all' ? 'any' : 'none'} />
        {t(value === 'all' ? 'toolbar.filters.focusScore.menu.all' : 'toolbar.filters.focusScore.menu.noScore')}
      </CountedLabel>
    ),
  })

  const label = t('toolbar.filters.focusScore.ariaLabel')
  return (
    <FilterMenu
      open={open}
      setOpen={setOpen}
      label={label}
      icon={<ButtonIcon scores={scores.map(Number)} mode={mode} isLoading={isLoading} />}
      isActive={scores.length > 0}
      percentComplete={progress.percentComplete}
      tooltip={t({ id: 'toolbar.filters.focusScore.tooltip', values: processingValues(progress, t) })}
      items={() => [
        token('all'),
        { type: 'divider' },
        ...allScores.map((score): DropdownItem => {
          const shared = {
            isSelected: isScoreShown(Number(score), scores.map(Number), mode),
            ariaLabel: t({ id: 'toolbar.filters.focusScore.menu.score', values: { score } }) as string,
            onClick: (event: MouseEvent) => clickScore(event, score),
            content: (
              <CountedLabel count={counts[Number(score)]!} filterCountLoading={isLoading}>
                <FocusScoreFilterIcon score={Number(score)} />
                <Message id="toolbar.filters.focusScore.menu.score" values={{ score }} />
              </CountedLabel>
            ),
          }
          // Exact scores are independent checkboxes. In the other modes isSelected marks the
          // scores that the limit lets through, while isActiveItem marks just the score stored in
          // the filter.
          if (mode === 'filter-exact') return { type: 'checkbox', ...shared }
          return { type: 'tick', openOnSelect: true, isActiveItem: scores.includes(score), ...shared }
        }),
        { type: 'divider' },
        { type: 'custom', content: <Modes mode={mode} disabled={!scores.length} onClick={add} /> },
        { type: 'divider' },
        token('no-score'),
      ]}
    >
      <ButtonText scores={scores.map(Number)} mode={mode} />
    </FilterMenu>
  )
}

interface ModesProps {
  mode: FocusScoreMode
  /**
   * True while no score is chosen, when a mode would have nothing to compare with.
   */
  disabled: boolean
  onClick: (mode: FocusScoreMode) => void
}
/**
 * `option` hands `disabled` and `onClick` to the buttons, so a prop added to ModesProps ends up
 * there too.
 */
function Modes({ mode, ...option }: ModesProps) {
  const { t } = useTranslation()
  const labels = {
    'filter-above': t({ id: 'toolbar.filters.focusScore.mode.showAbove', values: { up: '↑' } }),
    'filter-below': t({ id: 'toolbar.filters.focusScore.mode.showBelow', values: { down: '↓' } }),
    'filter-exact': t('toolbar.filters.focusScore.mode.showExact'),
  }
  return (
    <div role="radiogroup" className="flex px-4 py-1 text-12">
      {(['filter-above', 'filter-below', 'filter-exact'] as const).map(value => (
        <SegmentedOptionButton key={value} value={value} selectedValue={mode} label={labels[value]} {...option} />
      ))}
    </div>
  )
}

interface Choice {
  scores: readonly number[]
  mode: FocusScoreMode
}
/**
 * Loading comes first and hides the choice even if scores are chosen.
 */
function ButtonIcon({ scores, mode, isLoading }: Choice & { isLoading: boolean }) {
  if (isLoading) return <FocusRingIcon kind="loading" />
  if (!scores.length) return <FocusWheelIcon />
  // Several scores are passed as undefined, which the icon draws as a square: [7] shows a 7, [7,
  // 8] the square.
  return <FocusScoreFilterIcon score={scores.length > 1 ? undefined : scores[0]} mode={mode} />
}

function ButtonText({ scores, mode }: Choice) {
  // Up to three scores are listed one by one. From four on the text is just their number, without
  // an arrow for the mode.
  if (scores.length > 3)
    return <Message id="toolbar.filters.focusScore.multiple" values={{ numScores: scores.length }} />
  // Compares as numbers, since the default sort would put 10 before 9: [10, 9] becomes '9, 10'.
  // toSorted leaves the readonly list as it is. Without scores the message receives the word
  // 'null'.
  const score = scores.toSorted((a, b) => a - b).join(', ')
  return (
    <>
      <Message id="toolbar.filters.focusScore" values={{ score: score || 'null' }} />
      {scores.length > 0 && { 'filter-above': ' ↑', 'filter-below': ' ↓', 'filter-exact': '' }[mode]}
    </>
  )
}
