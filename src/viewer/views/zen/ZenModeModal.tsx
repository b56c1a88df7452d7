import { X } from 'lucide-react'
import { useContext, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { trackInProject } from '../../../analytics/events/track.ts'
import { appStore } from '../../../core/store.ts'
import { selectActiveImageIndex } from '../../../filters/select.ts'
import { selectActiveImage, selectZoomActive } from '../../../images/select.ts'
import { resetZoom, setZoomActive } from '../../../images/viewer.ts'
import { stage } from '../../../pictures/stage.ts'
import { selectCanvasColour } from '../../../preferences/select.ts'
import { selectActiveProjectId } from '../../../projects/select.ts'
import { selectActiveTab } from '../../../projects/tabs.ts'
import { colours } from '../../../ui/colours.ts'
import { isClickBeside } from '../../../ui/keys/press.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DialogTitle } from '../../../ui/modal/DialogTitle.tsx'
import { ModalCloseReasonContext } from '../../../ui/modal/ModalHost.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { type ZenModeCloseReason, zenModeCloseTrigger } from '../../model/zenModeCloseTrigger.ts'
import { ActiveImageRatingBar } from '../ActiveImageRatingBar.tsx'
import { StagePlace } from '../StagePlace.tsx'
import { ZoomLayer } from '../zoom/ZoomLayer.tsx'

/** Shows the photograph alone, as large as the window. */
export function ZenModeModal() {
  const { t } = useTranslation()
  const close = useClosing()
  const isZoomed = useSelector(selectZoomActive)
  const image = useSelector(selectActiveImage)
  useLayoutEffect(() => {
    stage.setGround(colours.stealthBomber)
    return () => stage.setGround(selectCanvasColour(appStore.getState()))
  }, [])
  if (!image) return null
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes it too
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it too
    <div
      data-testid="zen-mode"
      className="relative flex size-full flex-col bg-stealthBomber text-arcticFox"
      onClick={event => isClickBeside(event) && close('backdrop_click')}
    >
      <DialogTitle className="sr-only">{t('systemMenu.view.zenMode')}</DialogTitle>
      <div className="relative min-h-0 grow">
        <StagePlace className="absolute inset-0" />
        <ZoomLayer />
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only keeps clicks from closing the view */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps clicks from closing the view */}
      <div
        className="flex h-[44px] w-[max(520px,50%+43px)] items-center gap-3 self-end rounded-l-full bg-black/40 px-6"
        onClick={event => event.stopPropagation()}
      >
        <ActiveImageRatingBar variant="dark" colorRatingExpansionDirection="right" />
      </div>
      {!isZoomed && <ZenModeCloseButton onClose={() => close('close_button')} />}
    </div>
  )
}

function ZenModeCloseButton({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation()
  return (
    <Tooltip
      text={t('zenMode.exitTooltip')}
      shortcut="toggle-zen-mode"
      alignment="right"
      className="absolute top-3 right-3"
    >
      <button
        type="button"
        data-testid="zen-mode-close-button"
        aria-label={t('zenMode.exitTooltip')}
        className="flex size-8 items-center justify-center rounded-sm bg-black/40 text-arcticFox/80 transition-colors hover:bg-black/60 hover:text-arcticFox"
        onClick={event => {
          event.stopPropagation()
          onClose()
        }}
      >
        <X size={18} strokeWidth={1.5} />
      </button>
    </Tooltip>
  )
}

/**
 * Reports when full screen opens and closes, and closes it when there is nothing left to show. Returns a function that
 * closes it.
 */
function useClosing(): (reason: ZenModeCloseReason) => void {
  const hideModal = useHideModal()
  const hostReason = useContext(ModalCloseReasonContext)
  const ownReason = useRef<ZenModeCloseReason>(null)
  function close(reason: ZenModeCloseReason) {
    ownReason.current = reason
    hideModal()
  }

  useEffect(() => {
    appStore.dispatch(setZoomActive(false))
    trackInProject('zen_mode_opened', {})
    return () => {
      trackInProject('zen_mode_closed', { trigger: zenModeCloseTrigger(ownReason.current, hostReason.current) })
      appStore.dispatch(resetZoom())
    }
  }, [hostReason])

  const leave = useEffectEvent(() => close('auto'))
  const place = `${useSelector(selectActiveProjectId)} ${useSelector(selectActiveTab)?.id}`
  const openedAt = useRef(place)
  const isEmpty = useSelector(selectActiveImageIndex) === null
  useEffect(() => {
    if (isEmpty || place !== openedAt.current) leave()
  }, [isEmpty, place])
  return close
}
