/*
 * Shows the verdict and the focus score of the active photograph, and outlines its scene while the
 * pointer is on either of them. Both indicators are wrapped in OfScene, which writes the scene to
 * a shared hover setting and clears it again. The focus score also works as a button that opens
 * the matching filter. Without an active photograph neither indicator is drawn.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectBestFocusInScene } from '../../filters/scenes.ts'
import { filtersOpenSet } from '../../images/images.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage, selectIsFirstPassExplainerOpen } from '../../images/select.ts'
import {
  selectActiveFilterTypes,
  selectActiveProjectId,
  selectIsActiveProjectComplete,
  selectIsFocusScoreFilterMenuOpen,
} from '../../projects/select.ts'
import { addActiveFilterType, setFocusScoreFilterMenuOpen } from '../../projects/state.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { setHoveredSceneId } from '../../viewer/hoveredScene.ts'
import { FocusRingIcon, FocusScoreFilterIcon } from '../filters/icons.tsx'
import { FirstPassIndicator } from '../verdicts/FirstPassIndicator.tsx'
import { decorateFirstPassResult } from '../verdicts/VerdictText.tsx'

/** The verdict on the active photograph. While the pointer is on it, the whole scene is outlined. */
export function VerdictNavIndicator() {
  const image = useSelector(selectActiveImage)
  const isExplained = useSelector(selectIsFirstPassExplainerOpen)
  return (
    image && (
      <OfScene image={image}>
        <FirstPassIndicator image={image} isLarge orientation="left" disabled={isExplained} />
      </OfScene>
    )
  )
}

/** The focus score of the active photograph. A click opens the filter for it. */
export function FocusScoreIndicator() {
  const image = useSelector(selectActiveImage)
  // The content is a component of its own so that its hooks can rely on an image being there.
  return image && <FocusScoreOf image={image} />
}

function FocusScoreOf({ image }: { image: Asset }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const projectId = useSelector(selectActiveProjectId)
  const types = useSelector(selectActiveFilterTypes)
  const isComplete = useSelector(selectIsActiveProjectComplete)
  const isMenuOpen = useSelector(selectIsFocusScoreFilterMenuOpen)
  // A photograph without a scene has nothing to be compared with, so it gets null and is never
  // marked as best.
  const best = useSelector((state: RootState) =>
    image.sceneId === undefined ? null : selectBestFocusInScene(state, image.sceneId),
  )
  const score = image.focusScore
  // A missing score means loading as long as the project is incomplete, and no score at all once
  // it is complete. A score of 0 is treated as missing too.
  const focusLoading = !score && !isComplete
  const hasBestFocus = !!best?.ids.includes(image.id)

  // Opening takes up to three steps: show the filters, add the focus score filter to the project,
  // then open its menu. The middle step is skipped when the filter is already active or there is
  // no project. Without a score a click does nothing, although the button is not disabled.
  function openFilter() {
    if (!score) return
    dispatch(filtersOpenSet(true))
    if (projectId && !types.includes('SHOW_BY_FOCUS_SCORE'))
      dispatch(addActiveFilterType({ projectId, filter: 'SHOW_BY_FOCUS_SCORE' }))
    dispatch(setFocusScoreFilterMenuOpen({ isOpen: true }))
  }
  // The flags are passed as the strings true and false. If the best ids of the scene are this
  // photograph and one other, both hasBestFocus and hasEqualBestFocus are true; if it is the sole
  // id, just the first is. The hint about the filter is left out while its menu is open.
  const text = focusLoading ? (
    <Message id="images.focusScore.description.loading" />
  ) : !score ? (
    <Message id="images.focusScore.description.none" />
  ) : (
    <Message
      id="images.focusScore.description"
      values={{
        score,
        hasBestFocus: String(hasBestFocus),
        hasEqualBestFocus: String(hasBestFocus && best!.ids.length > 1),
        total: best?.total ?? 0,
        decoratePotential: decorateFirstPassResult('potential'),
        showFilterHint: String(!isMenuOpen),
      }}
    />
  )
  return (
    <OfScene image={image}>
      <Tooltip text={text} orientation="left" contentContainerClassName="max-w-[300px]!" hideOnClick>
        <button
          type="button"
          aria-label={
            (score
              ? t({ id: 'toolbar.filters.focusScore.menu.score', values: { score } })
              : t('toolbar.filters.focusScore.ariaLabel')) as string
          }
          data-testid="focus-score"
          className="flex"
          onClick={openFilter}
        >
          {score ? (
            <FocusScoreFilterIcon score={score} isBest={hasBestFocus} />
          ) : (
            <FocusRingIcon kind={focusLoading ? 'loading' : 'none'} />
          )}
        </button>
      </Tooltip>
    </OfScene>
  )
}

/** Outlines the scene while the pointer is on the content, and follows when keys change the photograph. */
function OfScene({ image, children }: { image: Asset; children: ReactNode }) {
  const sceneId = image.sceneId ?? null
  const [isOver, setOver] = useState(false)
  // The cleanup clears the outline in three cases: the pointer leaves, the scene changes, or the
  // indicator is removed under the pointer, when no leave event can be relied on. If keys move
  // from scene A to scene B while the pointer stays, the setting goes from A to null to B. An
  // indicator that is not pointed at returns early and so never clears the outline set by the
  // other.
  useEffect(() => {
    if (!isOver) return
    setHoveredSceneId(sceneId)
    return () => setHoveredSceneId(null)
  }, [isOver, sceneId])
  return (
    <div
      className="flex size-[36px] items-center justify-center"
      onPointerEnter={() => setOver(true)}
      onPointerLeave={() => setOver(false)}
    >
      {children}
    </div>
  )
}
