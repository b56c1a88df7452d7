/*
 * Lays an invisible button over a face, using the face's position as shares of the photograph, so
 * the frame scales with the picture without being measured. The button handles zooming and pointer
 * events, while children hang from a point of no size at the middle of the lower edge and can
 * centre themselves on it. A background face gets a tooltip and a different border on hover.
 */
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectZoomActive } from '../../images/select.ts'
import { cn } from '../../ui/cn.ts'
import { hasClosedMenu } from '../../ui/keys/press.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'
import type { Face } from '../model/faces.ts'

interface FaceFrameProps {
  face: Pick<Face, 'x' | 'y' | 'width' | 'height' | 'isBackground'>
  /** The number of the face, for screen readers. */
  number: number
  /**
   * Not called for a click that has just closed a menu.
   */
  onZoom: () => void
  onPointerEnter?: () => void
  onPointerLeave?: () => void
  /** Shown below the face. */
  children?: ReactNode
}

/**
 * The area of a face on its photograph. A click zooms in on it. Shortcuts step from face to face, so the Tab key skips
 * it.
 */
export function FaceFrame({ face, number, onZoom, children, ...pointer }: FaceFrameProps) {
  const { x, y, width, height, isBackground } = face
  const { t } = useTranslation()
  // While zoomed, the button is invisible and so takes no clicks or hovers. The children are
  // outside it and stay visible.
  const isZoomed = useSelector(selectZoomActive)
  return (
    <div
      className="absolute"
      style={{ left: percent(x), top: percent(y), width: percent(width), height: percent(height) }}
    >
      <Tooltip
        text={isBackground && t('faces.backgroundFaceIgnored')}
        transitionDelayClass="delay-1000"
        alignment={x > 0.9 ? 'right' : x < 0.1 ? 'left' : 'center'}
        disableWhenPromptsShowing="background-faces"
        className="size-full"
      >
        <button
          type="button"
          tabIndex={-1}
          data-testid="face-frame"
          aria-label={t({ id: 'viewer.zoomToFace', values: { number } })}
          style={{ cursor }}
          className={cn(
            'size-full border border-transparent',
            isZoomed ? 'invisible' : isBackground ? 'hover:border-satansHeart' : 'hover:border-arcticFox/50',
          )}
          onClick={event => {
            // Keeps the click from also reaching handlers on the elements around the frame, even
            // when it does not zoom.
            event.stopPropagation()
            if (!hasClosedMenu(event)) onZoom()
          }}
          {...pointer}
        />
      </Tooltip>
      <div className="absolute top-full left-1/2 size-0">{children}</div>
    </div>
  )
}

/**
 * Turns a share into a CSS length: 0.25 becomes "25%".
 */
const percent = (share: number) => `${100 * share}%`

/** The cursor over a face: a magnifying glass. */
const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="33" height="33" fill="none" stroke-linecap="round">
<g stroke="#fff" stroke-width="5"><circle cx="15" cy="15" r="10"/><path d="m22.500 22.500 6 6"/></g>
<circle cx="15" cy="15" r="10" fill="#fff" fill-opacity=".6"/>
<g stroke="#1c1c1c" stroke-width="2"><circle cx="15" cy="15" r="10"/><path d="m22.500 22.500 6 6M11.500 12.500v1M18.500 12.500v1M11 17.500q4 3.500 8 0"/></g></svg>`
/**
 * The drawing is encoded because a raw "#" from its colours would end the data URL. The point 15
 * 15 is the centre of the lens, so clicks land where the glass points; `zoom-in` is used if the
 * image cannot be.
 */
const cursor = `url("data:image/svg+xml,${encodeURIComponent(drawing)}") 15 15, zoom-in`
