/*
 * Connects two zoom commands on the keyboard to the zoom functions, and shows a hint when the view
 * stays zoomed. Key events go to the peek keys, which get the action for an event from zoomOf; it
 * returns nothing when the key is not meant for the picture. The hint follows the store instead,
 * so it does not depend on how the zoom began.
 */
import { isKeyOf } from '../../commands/keyboard.ts'
import { selectEffectiveShortcuts } from '../../commands/select.ts'
import { whenExpressionTokenValues } from '../../commands/whenTokens.ts'
import { finishNow } from '../../core/afterPaint.ts'
import { observe } from '../../core/observe.ts'
import { platform } from '../../core/platform.ts'
import type { AppStore } from '../../core/store.ts'
import { selectZoomActive } from '../../images/select.ts'
import { isMenuOpen } from '../../ui/keys/focusReturn.ts'
import { isPressingControl } from '../../ui/keys/pressing.ts'
import { isEditableElement } from '../../ui/keys/textFields.ts'
import { createPeekKeys } from '../model/peekKeys.ts'
import { viewerToastHandle } from '../viewerToast.ts'
import { leaveZoom, toggleManualZoom, toggleZoom } from '../zoom.ts'

/**
 * Longer than a tap, since a key that is held zooms only until it is released, and needs no hint how to leave the zoom.
 */
const HINT_MS = 280

const zooms = { 'toggle-zoom-mode': toggleManualZoom, 'toggle-zoom-to-face': toggleZoom } as const

export function zoomKeysWorkflow(store: AppStore): void {
  const keys = createPeekKeys({
    zoomOf: event => zoomOf(event, store),
    isZoomed() {
      // A zoom reaches the store only after the paint, so a quick second key would otherwise read
      // the old value.
      finishNow()
      return selectZoomActive(store.getState())
    },
    leave: () => leaveZoom('key_press'),
  })
  addEventListener('keydown', keys.handle)
  addEventListener('keyup', keys.handle)

  let hint: ReturnType<typeof setTimeout> | undefined
  observe(store, selectZoomActive, isZoomed => {
    // Each change drops the waiting hint, so a zoom that is left within 280 ms shows none.
    clearTimeout(hint)
    if (!isZoomed) return viewerToastHandle.clearZoomToast()
    hint = setTimeout(() => {
      if (!keys.isHeld()) viewerToastHandle.showZoomToast()
    }, HINT_MS)
  })
}

function zoomOf(event: KeyboardEvent, store: AppStore): (() => void) | undefined {
  const shortcuts = selectEffectiveShortcuts(store.getState())
  // The commands are tried in order, so if both share a key, toggle-zoom-mode wins.
  const zoom = Object.entries(zooms).find(([command]) => isKeyOf(event, shortcuts[command]!, platform))?.[1]
  // A key that was handled elsewhere, or that belongs to a text field or a pressed control, does
  // not zoom.
  if (!zoom || event.defaultPrevented || isEditableElement(event.target) || isPressingControl(event)) return
  if (isMenuOpen()) return
  finishNow() // the last key may have left the end of the shoot, where nothing can be zoomed
  if (whenExpressionTokenValues(store.getState(), document.activeElement).mainImageShowing)
    return () => zoom('key_press')
}
