/*
 * Shows a panel that explains the verdict on one image and offers filters that fit it. The store
 * holds the id of the explained image, and setting it to null closes the panel. The outer
 * component turns the id into an image and fades the panel in and out, while the host inside
 * listens for keys and clicks that close it. The host then picks one of two sets of actions,
 * depending on whether the image has a class or only a plain first pass result. Both sets vanish
 * once their own kind of filter is in use.
 */
import { X } from 'lucide-react'
import { AnimatePresence } from 'motion/react'
import * as m from 'motion/react-m'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { useDispatch, useSelector, useStore } from 'react-redux'
import { trackInProject } from '../../analytics/events/track.ts'
import { classIcon } from '../../assessments/model/classes.ts'
import { topTierAssessmentType } from '../../assessments/model/highlights.ts'
import { selectIsHighlightsMode } from '../../assessments/select/highlights.ts'
import { placeOf, recordAt } from '../../core/records.ts'
import { routes } from '../../core/routes.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { selectEffectiveFilters } from '../../filters/activeFilters.ts'
import { openFilters } from '../../filters/clicks.ts'
import { filtersOpenSet } from '../../images/images.ts'
import type { Asset, FirstPassResult } from '../../images/model/image.ts'
import type { FirstPassPlusAssessmentType } from '../../images/model/verdict.ts'
import { selectFirstPassExplainerImageId, selectImagesById } from '../../images/select.ts'
import { setFirstPassExplainerImageId } from '../../images/viewer.ts'
import { selectFirstPassPlusEnabled } from '../../preferences/select.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { addActiveFilterType, setFirstPassPlusFilterMenuOpen } from '../../projects/state.ts'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { firstPassAssessmentColour } from '../../ui/ratings/firstPassAssessment.tsx'
import { resultColours } from './badges.tsx'
import { useVerdict } from './useVerdict.ts'
import { VerdictLine } from './VerdictTooltip.tsx'

/** Explains the verdict on an image. It follows the arrow keys, and offers matching filters. */
export function FirstPassExplainerOverlay() {
  // The result is undefined if no image is being explained or if the id is no longer among the
  // images. Either case removes the panel.
  const image = useSelector((state: RootState) => {
    const id = selectFirstPassExplainerImageId(state)
    const place = id === null ? undefined : placeOf(selectImagesById(state), id)
    return place === undefined ? undefined : recordAt(selectImagesById(state), place)
  })
  // AnimatePresence keeps the removed child mounted until its fade of 0.15 seconds ends. The layer
  // covers the whole area but ignores the pointer, so the photographs below stay usable, and only
  // the panel itself accepts clicks.
  return (
    <AnimatePresence>
      {image && (
        <m.div
          initial={{ opacity: 0 }}
          animate={{ opacity: 1, transition: { duration: 0.075 } }}
          exit={{ opacity: 0, transition: { duration: 0.15 } }}
          className="pointer-events-none absolute inset-0 z-20"
        >
          <FirstPassExplainerHost image={image} />
        </m.div>
      )}
    </AnimatePresence>
  )
}

/**
 * Outside the grid these keys leave the panel open, so it can move on to the next image. In the
 * grid they close it like other keys.
 */
const arrows = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight']

function FirstPassExplainerHost({ image }: { image: Asset }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const isInGrid = useSelector(selectRoute) === routes.projectOpenGridView
  const { type, isInHighlightScene, scene } = useVerdict(image)
  const close = () => dispatch(setFirstPassExplainerImageId(null))

  // An effect event sees the current isInGrid, although the listener is registered only once.
  // Space and Enter on a button are spared because the browser turns them into a click, and
  // closing first could take the button away before its action runs.
  const closeByKey = useEffectEvent(({ key, target }: KeyboardEvent) => {
    const isClick = [' ', 'Enter'].includes(key) && target instanceof Element && target.closest('button')
    if (!isClick && (isInGrid || !arrows.includes(key))) close()
  })
  // Clicks in the panel or the filmstrip keep it open, the latter so that another image can be
  // chosen there.
  const closeByClick = useEffectEvent(({ target }: MouseEvent) => {
    const isInside = target instanceof Element && target.closest('[data-first-pass-explainer], [data-filmstrip]')
    if (target instanceof HTMLElement && !isInside) close()
  })
  // The controller is passed directly as the listener options, which works because it has a signal
  // property. One abort then removes both listeners.
  useEffect(() => {
    const listening = new AbortController()
    document.addEventListener('keydown', closeByKey, listening)
    document.addEventListener('click', closeByClick, listening)
    return () => listening.abort()
  }, [])

  // A verdict needs a scene and either a class or a plain result. Past this line, a missing type
  // means that firstPassResult is set, which is what the non-null assertions below rely on.
  if (!scene || !(type ?? image.firstPassResult)) return null
  // The class takes precedence over the plain result here, just as it does in the choice of
  // actions.
  const colour = type
    ? firstPassAssessmentColour(classIcon(type), isInHighlightScene)
    : resultColours[image.firstPassResult!]
  return (
    <section
      data-first-pass-explainer
      data-testid="verdict-explainer"
      aria-live="polite"
      style={{ borderBottomColor: colour }}
      className={cn(
        'pointer-events-auto absolute right-6 w-[380px] max-w-full rounded-sm border-b-3 bg-white p-5 pr-10 text-14 text-gumboot shadow-help dark:bg-kahu dark:text-arcticFox',
        isInGrid ? 'bottom-16' : 'bottom-6',
      )}
    >
      <button type="button" aria-label={String(t('sidenav.close'))} onClick={close} className="absolute top-3 right-3">
        <X size={14} aria-hidden />
      </button>
      <VerdictLine image={image} place="explainer" />
      {type ? (
        <FirstPassPlusExplainerActions type={type} />
      ) : (
        <FirstPassExplainerActions result={image.firstPassResult!} />
      )}
    </section>
  )
}

/**
 * Offers one filter for the plain result. A "potential" image leads to a filter for potentials
 * alone. The remaining results lead to "potential" and "unlikely" together, which hides the
 * undesirable ones by naming everything else.
 */
function FirstPassExplainerActions({ result }: { result: FirstPassResult }) {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const isFiltered = useSelector(
    (state: RootState) => !!selectEffectiveFilters(state).SHOW_BY_FIRST_PASS_RESULT?.param.length,
  )
  const isRankAwaited = useSelector(selectFirstPassPlusEnabled)
  const show = (...results: FirstPassResult[]) => openFilters(store, 'SHOW_BY_FIRST_PASS_RESULT', results)
  // Nothing is offered if a filter on these results is set, if First Pass Plus is enabled, or if
  // the result is "unlikely", for which there is no matching button. An empty filter list counts
  // as not set.
  if (isFiltered || isRankAwaited || result === 'unlikely') return null
  return (
    <Actions>
      {result === 'potential' ? (
        <Action onClick={() => show('potential')}>{t('firstPass.explainer.button.showOnlyPotentials')}</Action>
      ) : (
        <Action onClick={() => show('potential', 'unlikely')}>
          {t('firstPass.explainer.button.hideUndesirables')}
        </Action>
      )}
    </Actions>
  )
}

function FirstPassPlusExplainerActions({ type }: { type: FirstPassPlusAssessmentType }) {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  // The best class depends on whether highlights mode is on. The comparison, the filter and the
  // button text all use this one value, so they agree with each other.
  const topTier = topTierAssessmentType(useSelector(selectIsHighlightsMode))
  const isFiltered = useSelector(
    (state: RootState) => !!selectEffectiveFilters(state).SHOW_BY_FIRST_PASS_PLUS?.param.length,
  )
  if (isFiltered) return null

  const show = (...classes: FirstPassPlusAssessmentType[]) => openFilters(store, 'SHOW_BY_FIRST_PASS_PLUS', classes)
  // Reads the project at the time of the click instead of subscribing to it. The filter panel and
  // its menu open even without an active project, and only the step that adds a filter type to the
  // project is skipped.
  function openMenu() {
    const projectId = selectActiveProjectId(store.getState())
    store.dispatch(filtersOpenSet(true))
    if (projectId) store.dispatch(addActiveFilterType({ projectId, filter: 'SHOW_BY_FIRST_PASS_RESULT' }))
    store.dispatch(setFirstPassPlusFilterMenuOpen({ isOpen: true }))
  }
  // A top image gets "show only", an undesirable one gets "hide", and the button for the filter
  // menu follows in the secondary style. Classes in between, such as "average", get the menu
  // button alone, which then takes the primary style.
  const isTop = type === topTier
  const isUndesirable = type === 'undesirable'
  return (
    <Actions>
      {isTop && (
        <Action
          onClick={() => {
            // The filter is applied for either top class, but the event is reported only for
            // highlights.
            show(topTier)
            if (topTier === 'shootHighlight') trackInProject('shoot_highlights_filter_applied', { source: 'explainer' })
          }}
        >
          {t(
            topTier === 'shootHighlight'
              ? 'firstPassPlus.explainer.button.showOnlyHighlights'
              : 'firstPassPlus.explainer.button.showOnlyBest',
          )}
        </Action>
      )}
      {isUndesirable && (
        <Action onClick={() => show(topTier, 'aboveAverage', 'average', 'belowAverage')}>
          {t('firstPassPlus.explainer.button.hideUndesirable')}
        </Action>
      )}
      <Action isSecondary={isTop || isUndesirable} onClick={openMenu}>
        {t('firstPassPlus.explainer.button.openFilters')}
      </Action>
    </Actions>
  )
}

/**
 * Two columns of equal width, so a single button fills half of the panel.
 */
const Actions = ({ children }: { children: ReactNode }) => <div className="mt-4 grid grid-cols-2 gap-2">{children}</div>

interface ActionProps {
  isSecondary?: boolean
  onClick: () => void
  children: ReactNode
}
/**
 * Takes isSecondary out of the props so that it does not reach the DOM element. The click handler
 * and the children arrive through the spread.
 */
const Action = ({ isSecondary, ...button }: ActionProps) => (
  <button
    type="button"
    className={cn(
      'rounded-sm border px-3 py-1.5 font-bold text-10 uppercase tracking-wide',
      isSecondary
        ? 'border-cinderBlock text-gumboot hover:border-gumboot dark:text-arcticFox'
        : 'border-stealthBomber bg-stealthBomber text-white hover:bg-gumboot dark:border-arcticFox dark:bg-arcticFox dark:text-stealthBomber',
    )}
    {...button}
  />
)
