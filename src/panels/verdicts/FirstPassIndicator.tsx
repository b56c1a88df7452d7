/*
 * Displays the verdict on an image as a badge, either bare or as a button with a tooltip that
 * opens the explanation. The indicator wraps the bare badge, so both look the same for a given
 * image. Until a first pass result exists, the badge can only be a loading sign or nothing, and
 * the indicator offers no button. The click handlers come from a hook that puts the image id into
 * the store, where the explainer overlay picks it up.
 */
import type { ComponentProps, PointerEvent } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import { firstPassPlusLabelIds } from '../../assessments/model/classes.ts'
import type { RootState } from '../../core/store.ts'
import type { Asset } from '../../images/model/image.ts'
import { setFirstPassExplainerImageId } from '../../images/viewer.ts'
import { selectIsAwaitingFirstPass } from '../../projects/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip, type TooltipProps } from '../../ui/tooltips/Tooltip.tsx'
import { FirstPassPlusBadge, FirstPassResultBadge } from './badges.tsx'
import { useVerdict } from './useVerdict.ts'
import { hasClickedFirstPassIndicator } from './VerdictText.tsx'
import { VerdictTooltip } from './VerdictTooltip.tsx'

/**
 * The tooltip settings are passed on unchanged to whichever tooltip is drawn.
 */
interface VerdictIndicatorProps extends Pick<TooltipProps, 'orientation' | 'alignment' | 'disabled'> {
  image: Asset
  isLarge?: boolean
}

/** The badge of a verdict. A click explains it. */
export function FirstPassIndicator({ image, isLarge, ...tooltip }: VerdictIndicatorProps) {
  const { t } = useTranslation()
  const { type } = useVerdict(image)
  const explain = useExplainerToggle(image.id)
  const badge = <VerdictBadge image={image} isLarge={isLarge} />
  // Without a result there is nothing to explain, so the badge gets a plain loading tooltip. The
  // hooks above have already run, which keeps their order stable when the result arrives.
  if (!image.firstPassResult)
    return (
      <Tooltip text={t('loadingState.imageAssessment')} arrowOffset={0} hideOnWheel {...tooltip}>
        {badge}
      </Tooltip>
    )
  // Only the large badge can be reached with the Tab key. Small ones get -1, so that Tab does not
  // have to pass through each of them. The label names the class if there is one, otherwise the
  // plain result.
  return (
    <VerdictTooltip image={image} {...tooltip}>
      <button
        type="button"
        tabIndex={isLarge ? 0 : -1}
        data-testid="verdict"
        aria-label={t(type ? firstPassPlusLabelIds[type] : `toolbar.filters.firstPass.${image.firstPassResult}`)}
        className="flex"
        {...explain}
      >
        {badge}
      </button>
    </VerdictTooltip>
  )
}

/** Only shows the badge, because a grid contains many of them. */
export function VerdictBadge({ image, isLarge }: Pick<VerdictIndicatorProps, 'image' | 'isLarge'>) {
  // The selector returns a function that is applied to the image inside useSelector, so the
  // component compares the answer and not the function.
  const isAwaited = useSelector((state: RootState) => selectIsAwaitingFirstPass(state)(image))
  const { type, isInHighlightScene } = useVerdict(image)
  const size = isLarge ? 20 : 16
  // Renders nothing if the image has no result and none is awaited.
  if (!image.firstPassResult) return isAwaited && <AssessmentLoadingIndicator isLarge={isLarge} />
  // The rank comes from a different field in each case: the class badge uses the one in
  // firstPassPlusResult, the plain badge the one on the image itself, with null turned into
  // undefined.
  return type ? (
    <FirstPassPlusBadge
      type={type}
      isInHighlightScene={isInHighlightScene}
      rank={image.firstPassPlusResult?.sceneRank}
      size={size}
    />
  ) : (
    <FirstPassResultBadge result={image.firstPassResult} rank={image.sceneRank ?? undefined} size={size} />
  )
}

/**
 * Returns handlers that open or close the explanation of an image. They keep the press from the thumbnail below, which
 * would select it.
 */
export function useExplainerToggle(imageId: string): Pick<ComponentProps<'button'>, 'onPointerDown' | 'onClick'> {
  const dispatch = useDispatch()
  return {
    // The press and the click are separate events, so each has to be stopped. Stopping the press
    // alone would still let the click through to the elements around the badge.
    onPointerDown: (event: PointerEvent) => event.stopPropagation(),
    onClick(event) {
      event.stopPropagation()
      hasClickedFirstPassIndicator.set(true)
      dispatch(setFirstPassExplainerImageId(imageId))
    },
  }
}

/**
 * A pulsing hexagon drawn in an 18 by 20 box. The small size of 14 by 16 scales the same path
 * down.
 */
const AssessmentLoadingIndicator = ({ isLarge }: Pick<VerdictIndicatorProps, 'isLarge'>) => (
  <svg
    width={isLarge ? 18 : 14}
    height={isLarge ? 20 : 16}
    viewBox="0 0 18 20"
    aria-hidden="true"
    className="animate-pulse fill-robotFriend"
  >
    <path d="M9 0l9 5v10l-9 5-9-5V5z" />
  </svg>
)
