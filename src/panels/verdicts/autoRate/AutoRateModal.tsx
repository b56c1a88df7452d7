/*
 * Lets the photographer map each verdict class to a star rating, a colour, a tag or no change, and
 * starts the rating of the whole shoot. Choices live in a local draft and reach the preferences
 * only when they are applied; closing in another way drops them. Applying stores the mappings,
 * closes the dialog and leaves the work to `applyAutoRate`, which continues after the dialog has
 * gone. The counts per class come from a snapshot of the store, taken on opening and again once
 * the assessment is complete. Analytics events accompany each of these steps.
 */
import { ArrowRight } from 'lucide-react'
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { useDispatch, useSelector, useStore } from 'react-redux'
import { trackInProject } from '../../../analytics/events/track.ts'
import { classIcon, firstPassPlusLabelIds } from '../../../assessments/model/classes.ts'
import { selectIsHighlightsMode, selectShootHighlightSets } from '../../../assessments/select/highlights.ts'
import type { AppStore, RootState } from '../../../core/store.ts'
import { selectHasColorLabels, selectHasRatings, selectHasTags } from '../../../filters/counts.ts'
import { countFirstPassPlusAssessments } from '../../../filters/model/counts.ts'
import { ratingsArticle } from '../../../guidance/guides.ts'
import { colorLabels, type Rating } from '../../../images/model/image.ts'
import { selectAllImages } from '../../../images/select.ts'
import type { AutoRateMapping, FirstPassPlusClass } from '../../../preferences/model/preferences.ts'
import { selectAutoRateMappings } from '../../../preferences/select.ts'
import { preferencesActions } from '../../../preferences/state.ts'
import { selectAssessmentProgress } from '../../../projects/workflows/progress.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { HelpArticleButton } from '../../../ui/buttons/HelpArticleButton.tsx'
import { TagStateIcon } from '../../../ui/icons/tagStateIcons.tsx'
import { isClickBeside } from '../../../ui/keys/press.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { IconLabel } from '../../../ui/menus/MenuParts.tsx'
import { Select } from '../../../ui/menus/Select.tsx'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { Notice } from '../../../ui/notices/Notice.tsx'
import { ColorLabelDot } from '../../../ui/ratings/ColorLabelDot.tsx'
import { FirstPassAssessmentIcon } from '../../../ui/ratings/firstPassAssessment.tsx'
import { RatingFilterIcon } from '../../../ui/ratings/RatingFilterIcon.tsx'
import { InfoTooltipIcon } from '../../../ui/tooltips/InfoTooltipIcon.tsx'
import { applyAutoRate } from './apply.ts'
import { keep, mappingValue } from './mappings.ts'

/** Turns the verdicts of a whole shoot into stars, colours or tags, as chosen by the photographer. */
export default function AutoRateModal() {
  const { t, formatNumber } = useTranslation()
  const dispatch = useDispatch()
  const hideModal = useHideModal()
  const stored = useSelector(selectAutoRateMappings)
  // The draft takes the stored mappings as its initial value only, so a later change to the
  // preferences does not alter it while the dialog is open.
  const [mappings, setMappings] = useState(stored)
  // The initialiser function runs on the first render only, so later renders keep the time of
  // opening.
  const [began] = useState(() => performance.now())
  // Starts as 'escape' because the other ways out pass through `close`, which overwrites it. It is
  // a ref so that the cleanup on unmount reads the latest value, and so that setting it causes no
  // render.
  const closedBy = useRef('escape')
  const { percentComplete, timeRemaining } = useSelector(selectAssessmentProgress)
  // Decides whether Apply can be enabled and which notice may appear, and makes `rows` count again
  // when it changes.
  const isComplete = percentComplete === 100
  const rows = useRatedClasses(isComplete)
  // Stars, colours and tags all count as existing ratings, since a mapping can overwrite any of
  // the three.
  const hasRatings = useSelector(
    (state: RootState) => selectHasRatings(state) || selectHasColorLabels(state) || selectHasTags(state),
  )
  // A class without an entry counts as `keep` and is inactive. Apply stays disabled while this
  // list is empty, as there would be nothing to change.
  const active = rows.filter(({ value }) => (mappings[value] ?? keep).type !== 'none')

  // Returns one entry per row, in the order of `rows`; `apply` relies on this when it joins
  // entries and counts by index. The mappings are a parameter because the opening event reports
  // the stored ones and the applying event the chosen ones.
  const mappingsData = (chosen: typeof mappings) =>
    rows.map(({ value }) => {
      const mapping = chosen[value] ?? keep
      return { assessment_type: value, mapping_type: mapping.type, mapping_value: mappingValue(mapping) }
    })
  // Leaves out images without a verdict and those that could not be assessed, because `rows` has
  // no entry for them.
  const total = rows.reduce((sum, { count }) => sum + count, 0)
  // `performance.now` is monotonic, so a change of the system clock cannot distort the duration.
  const timeInModal = () => Math.round(performance.now() - began)

  // As an effect event this sees the values of the current render without being a dependency of
  // the effect, which can then keep its empty list and report the opening once per mount.
  const tellOpened = useEffectEvent(() =>
    trackInProject('auto_rate_modal_opened', {
      trigger: 'menu_click',
      assessments_complete: isComplete,
      ml_percent_complete: percentComplete,
      has_existing_ratings: hasRatings,
      assessment_counts: rows.map(({ value, count }) => ({ type: value, count })),
      total_assessable_images: total,
      mappings_snapshot: mappingsData(stored),
    }),
  )
  const tellClosed = useEffectEvent(() => {
    // `apply` has already sent its own event with the time spent in the dialog, so a second one
    // would count the same visit twice.
    if (closedBy.current === 'apply') return
    trackInProject('auto_rate_modal_closed', {
      trigger: closedBy.current,
      time_in_modal_ms: timeInModal(),
      mappings_changed: mappings !== stored,
    })
  })
  // The cleanup sends the closing event on unmount, so it covers ways out that never call `close`.
  useEffect(() => {
    tellOpened()
    return () => tellClosed()
  }, [])

  function close(trigger: string) {
    // Must be set before the dialog is hidden, because the cleanup reads it during unmounting.
    closedBy.current = trigger
    hideModal()
  }
  // Records a choice in the draft and reports the former mapping beside the new one. Nothing is
  // saved or rated until `apply` runs.
  function choose(value: FirstPassPlusClass, count: number, mapping: AutoRateMapping) {
    const former = mappings[value] ?? keep
    trackInProject('auto_rate_mapping_changed', {
      assessment_type: value,
      previous_mapping_type: former.type,
      previous_mapping_value: mappingValue(former),
      new_mapping_type: mapping.type,
      new_mapping_value: mappingValue(mapping),
      assessment_image_count: count,
    })
    // Copies the object instead of changing it, since the draft is at first the very object held
    // in the store. The copy is also what makes `mappings !== stored` true in the closing event.
    setMappings({ ...mappings, [value]: mapping })
  }
  // Stores each mapping, reports the choice, closes the dialog and then starts the rating.
  function apply() {
    // must come first, so that undo restores the preferences as they were when the photographs were rated
    for (const [assessmentType, mapping] of Object.entries(mappings) as [FirstPassPlusClass, AutoRateMapping][])
      dispatch(preferencesActions.setAutoRateMapping({ assessmentType, mapping }))
    trackInProject('auto_rate_applied', {
      trigger: 'click',
      total_images: allImages.length,
      total_assessable_images: total,
      has_existing_ratings: hasRatings,
      mappings: mappingsData(mappings),
      active_mapping_count: active.length,
      assessment_counts: rows.map(({ value, count }, index) => ({
        type: value,
        count,
        ...mappingsData(mappings)[index],
      })),
      time_in_modal_ms: timeInModal(),
    })
    // The trigger 'apply' keeps the closing event from being sent.
    close('apply')
    // Not awaited, because the dialog is on its way out; `applyAutoRate` shows progress and
    // outcome in a toast and catches a failed save itself.
    void applyAutoRate(mappings)
  }
  // `apply` can refer to this constant although it is declared further up, because it runs only on
  // a click, after the render has reached this line.
  const allImages = useSelector(selectAllImages)

  return (
    // biome-ignore lint/a11y: the keyboard closes it with Escape
    <div
      className="flex size-full items-center justify-center"
      onClick={event => event.target === event.currentTarget && isClickBeside(event) && close('click_outside')}
    >
      <ModalShell
        testId="auto-rate"
        title={
          <span className="flex items-center gap-3">
            <Message id="autoRate.modal.title" />
            <HelpArticleButton url={ratingsArticle()} />
          </span>
        }
        width={640}
        onClose={() => close('cancel')}
        actions={
          <>
            <Button variant="secondary" data-closes-dialog onClick={() => close('cancel')}>
              {t('autoRate.modal.cancel')}
            </Button>
            <Button disabled={!isComplete || !active.length} onClick={apply}>
              {t('autoRate.modal.applyRatings')}
            </Button>
          </>
        }
      >
        {!isComplete && (
          <Notice
            className="mb-4"
            message={t({
              id: 'autoRate.modal.assessmentInProgress',
              values: { timeRemaining: timeRemaining ? String(t(timeRemaining)) : 'null' },
            })}
          />
        )}
        {isComplete && hasRatings && (
          <Notice className="mb-4" level="warning" message={t('autoRate.modal.existingRatingsWarning')} />
        )}
        <table className="w-full border-separate border-spacing-y-2">
          <thead className="text-left text-12 text-shadyLady dark:text-tyranus">
            <tr>
              <th colSpan={3}>{t('autoRate.modal.columnAssessment')}</th>
              <th>{t('autoRate.modal.columnRating')}</th>
            </tr>
          </thead>
          <tbody>
            {rows.map(({ value, count }) => (
              <tr key={value}>
                <td>
                  <span className="flex items-center gap-2">
                    <FirstPassAssessmentIcon value={classIcon(value)} />
                    <InfoTooltipIcon
                      text={t(`${firstPassPlusLabelIds[value]}.tooltip`)}
                      orientation="above"
                      contentContainerClassName="max-w-[300px]!"
                    />
                    {t(firstPassPlusLabelIds[value])}
                  </span>
                </td>
                <td className="text-right tabular-nums">{formatNumber(count)}</td>
                <td className="px-3">
                  <ArrowRight size={14} aria-hidden />
                </td>
                <td className="w-48">
                  <AutoRateMappingSelect
                    label={String(t(firstPassPlusLabelIds[value]))}
                    value={mappings[value] ?? keep}
                    onChange={mapping => choose(value, count, mapping)}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </ModalShell>
    </div>
  )
}

/** Counts the photographs in each class, including those in stacks. */
function useRatedClasses(isComplete: boolean): readonly { value: FirstPassPlusClass; count: number }[] {
  // Reads from the store directly instead of through a selector, so that changes to the images do
  // not trigger a new count and the numbers stay still while the dialog is open.
  const store = useStore() as AppStore
  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, and again when the engine has seen them all
  return useMemo(() => {
    const state = store.getState()
    const counts = countFirstPassPlusAssessments(
      selectAllImages(state),
      selectShootHighlightSets(state),
      selectIsHighlightsMode(state),
    )
    // Returning an empty array drops a class, and the check narrows the type of `value` in the
    // same step. The two dropped classes carry no verdict to base a rating on, so they get no row.
    return counts.flatMap(({ value, count }) =>
      value === 'none' || value === 'unableToAssess' ? [] : [{ value, count }],
    )
  }, [store, isComplete])
}

interface AutoRateMappingSelectProps {
  label: string
  value: AutoRateMapping
  onChange: (mapping: AutoRateMapping) => void
}

/**
 * Each option carries a complete mapping as its value, so `onChange` passes on what was picked
 * without any conversion. The last two options differ in effect: `keep` makes no decision for the
 * image, while 'clear' removes its stars and colour but leaves its tag alone.
 */
function AutoRateMappingSelect({ label, value, onChange }: AutoRateMappingSelectProps) {
  const { t } = useTranslation()
  // Without an icon the plain text serves as the label, as in the last two options.
  const item = (mapping: AutoRateMapping, text: React.ReactNode, icon?: React.ReactNode) => ({
    type: 'item' as const,
    value: mapping,
    label: icon ? <IconLabel icon={icon} text={text} /> : text,
  })
  return (
    <Select
      label={label}
      bordered
      popupMaxHeight={320}
      value={value}
      onChange={onChange}
      options={[
        ...([1, 2, 3, 4, 5] satisfies Rating[]).map(rating =>
          item(
            { type: 'rating', value: rating },
            t({ id: 'autoRate.select.star', values: { rating } }),
            <RatingFilterIcon rating={rating} isActive />,
          ),
        ),
        { type: 'divider' },
        ...colorLabels.map(color =>
          item(
            { type: 'color', value: color },
            t({ id: 'autoRate.select.color', values: { color } }),
            <ColorLabelDot color={color} active />,
          ),
        ),
        { type: 'divider' },
        item({ type: 'tag', value: 'tagged' }, t('autoRate.select.tagged'), <TagStateIcon tagState="tagged" active />),
        item(
          { type: 'tag', value: 'rejected' },
          t('autoRate.select.rejected'),
          <TagStateIcon tagState="rejected" active />,
        ),
        { type: 'divider' },
        item(keep, t('autoRate.select.keepExisting')),
        item({ type: 'clear' }, t('autoRate.select.clearExisting')),
      ]}
    />
  )
}
