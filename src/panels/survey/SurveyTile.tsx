/*
 * Draws one photograph of the comparison with its rating, tags and verdict below it. Depending on
 * the view type and on whether a shared view is given, the picture area holds close-ups of faces,
 * a photograph that can be moved, or the whole photograph. Pressing anywhere on the tile makes its
 * photograph active, except on the button that removes it. The sizes come from the grid, and the
 * spacing in the markup has to agree with them.
 */
import { Minus } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import type { Size } from '../../core/geometry.ts'
import type { Asset } from '../../images/model/image.ts'
import { previews, surveyedCloseUps, thumbnails } from '../../pictures/stage.ts'
import { usePictureState } from '../../pictures/views/usePictureState.ts'
import { useStyledImage } from '../../styles/useStyledImage.ts'
import { cn } from '../../ui/cn.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ThumbnailStateView } from '../../ui/pictures/ThumbnailStateView.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import { MovablePhotograph } from '../../viewer/views/moving/MovablePhotograph.tsx'
import type { MovableView } from '../../viewer/views/moving/movableView.ts'
import { CloseUpsView } from '../closeUps/CloseUpsView.tsx'
import { ThumbnailRating, ThumbnailTags } from '../lists/views/ThumbnailDecisions.tsx'
import { FirstPassIndicator } from '../verdicts/FirstPassIndicator.tsx'
import { PICTURE_ASPECT, type SurveyViewType } from './model/surveyLayout.ts'
import { activate, removeFromSurvey } from './survey.ts'

/**
 * Shared with the navigator in the toolbar and the automatic magnification, so that all of them
 * keep to the same limits. A zoom of 1 shows the picture at its own size.
 */
export const zoomBounds = { min: 0.25, max: 1 }

interface SurveyTileProps {
  image: Asset
  /**
   * The outer size of the tile, including its padding and border.
   */
  size: Size
  /** The space for the photograph or its faces. */
  room: Size
  viewType: SurveyViewType
  /**
   * Null shows the whole photograph. The faces view ignores this.
   */
  view: MovableView | null
  isActive: boolean
  /**
   * True for the last photograph left, which then has no button to remove it.
   */
  isAlone: boolean
}

export function SurveyTile({ image, size, room, viewType, view, isActive, isAlone }: SurveyTileProps) {
  const [isPointedAt, setPointedAt] = useState(false)
  const picture = useStyledImage(image)
  // `isPointedAt` is always true here, whatever the pointer does, so the rating and tags don't
  // depend on hovering. The state of the same name only controls the button for removing.
  const decisions = { image, isActive, isSelected: isActive, isPointedAt: true, side: 'above' } as const
  // The spacing must match the constants of the layout. Outer padding of 16, a border of 2 and
  // inner padding of 16 make up the 34 of `TILE_FRAME`; the margin of 4 and the height of 16 below
  // the picture make up the 20 of `TILE_FOOT`.
  return (
    <div
      data-testid="survey-tile"
      data-image-id={image.id}
      aria-current={isActive}
      style={size}
      className="p-2"
      onPointerEnter={() => setPointedAt(true)}
      onPointerLeave={() => setPointedAt(false)}
      onPointerDownCapture={({ target }) => {
        // this photograph is being removed, so it must not get the next rating
        const isLeaving = target instanceof Element && target.closest('[data-deselects]')
        // Runs in the capture phase, so the photograph is already active when a control inside the
        // tile, such as its rating, handles the press.
        if (!isActive && !isLeaving) activate(image.id, 'click', 'adhoc')
      }}
    >
      <div
        className={cn(
          'relative flex size-full flex-col rounded-sm border p-2',
          isActive
            ? 'border-stealthBomber bg-stealthBomber text-arcticFox'
            : 'border-robotFriend bg-ballBearing text-gumboot hover:bg-cinderBlock',
        )}
      >
        <div
          className="relative overflow-hidden bg-inherit"
          style={viewType === 'images' ? { aspectRatio: PICTURE_ASPECT } : { height: room.height }}
        >
          {viewType === 'faces' ? (
            <CloseUpsView image={image} drawings={surveyedCloseUps} room={room} nobody={<Nobody />} />
          ) : view ? (
            <MovablePhotograph image={picture} view={view} bounds={zoomBounds} />
          ) : (
            <WholePhotograph image={picture} />
          )}
        </div>
        <div className="mt-1 flex h-4 items-center justify-between">
          {/* The explanation would open below this view. */}
          <span className="flex w-8" onClickCapture={event => event.stopPropagation()}>
            <FirstPassIndicator image={image} orientation="above" alignment="left" />
          </span>
          <ThumbnailRating {...decisions} />
          <span className="flex w-8 justify-end gap-1">
            <ThumbnailTags {...decisions} />
          </span>
        </div>
        {isPointedAt && !isAlone && <DeselectButton id={image.id} />}
      </div>
    </div>
  )
}

/** Shows a photograph as large as the tile allows. Its thumbnail stands in until that picture is ready. */
function WholePhotograph({ image }: { image: Asset }) {
  // The cleanup that `prepareAlso` returns is run when the photograph changes or the tile goes
  // away.
  useEffect(() => previews.prepareAlso(image), [image])
  const small = usePictureState(thumbnails, image)
  const large = usePictureState(previews, image)
  // Only loading falls back to the thumbnail. Any other state of the preview is shown itself, even
  // if it isn't a picture.
  return <ThumbnailStateView state={large.kind === 'loading' ? small : large} />
}

const Nobody = (): ReactNode => (
  <span className="absolute inset-x-0 bottom-0 bg-stealthBomber/70 p-2 text-center text-12 text-arcticFox">
    <Message id="survey.noFacesDetected" />
  </span>
)

/**
 * The `data-deselects` attribute is what the tile looks for on pointer down: without it, the press
 * would activate the photograph just before the click removes it. The button is left out of the
 * tab order, as the shortcut does the same for the active photograph.
 */
function DeselectButton({ id }: { id: string }) {
  const { t } = useTranslation()
  const label = t('survey.deselectTooltip')
  return (
    <Tooltip text={label} shortcut="survey-mode-deselect" alignment="right" className="absolute top-1 right-1">
      <button
        type="button"
        data-deselects
        tabIndex={-1}
        aria-label={label}
        className="flex size-5 items-center justify-center rounded-sm bg-stealthBomber/80 text-arcticFox hover:bg-stealthBomber"
        onClick={() => removeFromSurvey(id, 'click')}
      >
        <Minus size={14} />
      </button>
    </Tooltip>
  )
}
