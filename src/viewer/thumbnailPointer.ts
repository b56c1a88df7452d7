import type { DragEvent, MouseEvent, PointerEvent } from 'react'
import { platform } from '../core/platform.ts'
import { appStore } from '../core/store.ts'
import { selectSelectedIdSet } from '../images/select.ts'
import { selectByClick, selectSceneByClick } from './clickSelection.ts'
import { dragImagesOut } from './dragImagesOut.ts'
import type { ThumbnailPress } from './model/clickSelection.ts'

/** The thumbnail that was pressed last, or null if the press was on one of its controls. */
let pressed: string | null = null
export const isPressed = (id: string) => pressed === id
/**
 * The pressed thumbnail if several are selected. The selection changes only on release, since a drag of all may follow.
 */
let waitingForRelease: string | null = null

/** Returns the mouse handlers of a thumbnail, the same in every list. A press selects it, and it can be dragged out. */
export const thumbnailPointer = (id: string) => ({
  draggable: true,
  'data-image-id': id,
  'data-clicks-before-keys': true,
  onPointerDownCapture() {
    pressed = null
  },
  onPointerDown(event: PointerEvent) {
    waitingForRelease = null
    if (event.button === 1) return
    pressed = id
    const selected = selectSelectedIdSet(appStore.getState())
    const isDraggable = event.button === 0 && !pressOf(event).isContextMenu
    if (isDraggable && selected.size > 1 && selected.has(id)) waitingForRelease = id
    else selectByClick(id, pressOf(event))
  },
  onDragStart(event: DragEvent) {
    event.preventDefault() // the main process drags the files
    if (pressed === id) void dragImagesOut(id, event.currentTarget)
  },
  onClick(event: MouseEvent) {
    const isWithoutPress = event.detail === 0 // screen readers click without a press
    if (isWithoutPress || waitingForRelease === id) selectByClick(id, pressOf(event))
    waitingForRelease = null
  },
})

/** Returns the mouse handlers of a scene in the strip of scenes. */
export const scenePointer = (index: number) => ({
  onPointerDown(event: PointerEvent) {
    if (event.button !== 1) selectSceneByClick(index, pressOf(event))
  },
  onClick(event: MouseEvent) {
    if (event.detail === 0) selectSceneByClick(index, pressOf(event))
  },
})

/**
 * Returns what a press means together with the keys that are held. On a Mac, Ctrl and a click open the context menu.
 */
function pressOf({ shiftKey, ctrlKey, metaKey, button }: MouseEvent): ThumbnailPress {
  const isMenuKey = platform === 'macOS' && ctrlKey
  return { shift: shiftKey, ctrl: metaKey || (ctrlKey && !isMenuKey), isContextMenu: button === 2 || isMenuKey }
}
