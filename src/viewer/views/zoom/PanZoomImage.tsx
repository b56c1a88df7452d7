import { Minus, Plus } from 'lucide-react'
import { Slider } from 'radix-ui'
import type { PointerEvent, ReactNode } from 'react'
import type { Point, Rect } from '../../../core/geometry.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { AspectRatioBox } from '../../../ui/pictures/AspectRatioBox.tsx'
import { clickedPoint } from '../../model/clickedPoint.ts'
import { panPositionForPoint, sliderValueToZoom, zoomToSliderValue } from '../../model/zoom.ts'

interface PanZoomImageProps {
  picture: ReactNode
  /** Width divided by height. */
  aspect: number
  /** The visible part, in fractions of the picture. */
  visible: Rect
  scale: number
  smallest?: number
  largest?: number
  onPan: (position: Point) => void
  onZoom: (scale: number) => void
  /** Called when the pointer is pressed here and when it is released. */
  onActive?: (isPressed: boolean) => void
}

/** A small picture that marks the part that is shown enlarged. The mouse can move and zoom that part. */
export function PanZoomImage(props: PanZoomImageProps) {
  const { picture, aspect, visible, onPan, onActive } = props

  const pan = (event: PointerEvent) => onPan(panPositionForPoint(clickedPoint(event), visible, { width: 1, height: 1 }))
  return (
    <div
      data-testid="navigator"
      className="group absolute top-3 right-3 w-[159px] cursor-default overflow-hidden rounded-3 bg-stealthBomber text-arcticFox shadow-tooltip ring-1 ring-white/20"
      onPointerDown={event => {
        event.stopPropagation()
        onActive?.(true)
        addEventListener('pointerup', () => onActive?.(false), { once: true })
      }}
    >
      <AspectRatioBox
        aspectRatio={aspect}
        data-testid="navigator-image"
        className="touch-none"
        onPointerDown={event => {
          if (event.button !== 0) return
          event.currentTarget.setPointerCapture(event.pointerId)
          pan(event)
        }}
        onPointerMove={event => event.currentTarget.hasPointerCapture(event.pointerId) && pan(event)}
      >
        {picture}
        <div
          data-testid="navigator-frame"
          className="absolute border border-arcticFox shadow-[0_0_0_999px_rgb(0_0_0/60%)]"
          style={{
            left: percent(visible.x),
            top: percent(visible.y),
            width: percent(visible.width),
            height: percent(visible.height),
          }}
        />
      </AspectRatioBox>
      <ZoomSlider {...props} />
    </div>
  )
}

const percent = (share: number) => `${100 * share}%`

const arrowSteps: Record<string, number | undefined> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 }

function ZoomSlider({ scale, smallest = 0.25, largest = 4, onZoom }: PanZoomImageProps) {
  const { t } = useTranslation()
  const value = zoomToSliderValue(scale)
  const [min, max] = [zoomToSliderValue(smallest), zoomToSliderValue(largest)]
  const zoomTo = (step: number) => onZoom(sliderValueToZoom(Math.min(max, Math.max(min, step))))
  const button = 'flex size-6 shrink-0 items-center justify-center opacity-70 hover:opacity-100 disabled:opacity-30'
  return (
    <div className="flex h-7 items-center px-1">
      <button
        type="button"
        tabIndex={-1}
        aria-label={t('systemMenu.view.zoomOut')}
        disabled={value <= min}
        className={button}
        onClick={() => zoomTo(value - 1)}
      >
        <Minus size={14} />
      </button>
      <Slider.Root
        min={min}
        max={max}
        step={0.01}
        value={[value]}
        onValueChange={([step]) => zoomTo(step!)}
        onKeyDown={event => {
          const step = arrowSteps[event.key]
          if (!step) return
          event.preventDefault()
          event.stopPropagation() // otherwise it would go to another face
          zoomTo(value + step)
        }}
        className="relative flex h-full grow touch-none items-center"
      >
        <Slider.Track className="h-[2px] grow rounded-full bg-white/30">
          <Slider.Range />
        </Slider.Track>
        <Slider.Thumb
          aria-label={t('toolbar.zoomButtons.zoomPreset')}
          aria-valuetext={`${Math.round(100 * scale)}%`}
          className="block size-2 rounded-full bg-arcticFox transition-all group-hover:size-3"
        />
      </Slider.Root>
      <button
        type="button"
        tabIndex={-1}
        aria-label={t('systemMenu.view.zoomIn')}
        disabled={value >= max}
        className={button}
        onClick={() => zoomTo(value + 1)}
      >
        <Plus size={14} />
      </button>
      <span className="w-9 shrink-0 text-right text-11 tabular-nums">{Math.round(100 * scale)}%</span>
    </div>
  )
}
