import type { DragEvent, MouseEvent, PointerEvent } from 'react'
import { platform } from '../core/platform.ts'
import { appStore } from '../core/store.ts'
import { selectSelectedIdSet } from '../images/select.ts'
import { selectByClick, selectSceneByClick } from './clickSelection.ts'
import { dragImagesOut } from './dragImagesOut.ts'
import type { ThumbnailPress } from './model/clickSelection.ts'

/** The thumbnail that the latest press was on; null when it was on one of its controls. */
let pressed: string | null = null
export const isPressed = (id: string) => pressed === id
/** The press of one of several selected photographs: until it ends, it may be the beginning of their drag. */
let waitingForRelease: string | null = null

/** How the thumbnail of an image answers the mouse, in every list: it is selected at the press, and can be dragged out. */
export const thumbnailPointer = (id: string) => ({
  draggable: true,
  'data-image-id': id,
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
    event.preventDefault() // the main process drags them
    if (pressed === id) void dragImagesOut(id, event.currentTarget)
  },
  onClick(event: MouseEvent) {
    const isWithoutPress = event.detail === 0 // as screen readers do it
    if (isWithoutPress || waitingForRelease === id) selectByClick(id, pressOf(event))
    waitingForRelease = null
  },
})

/** The same for a scene in their strip. */
export const scenePointer = (index: number) => ({
  onPointerDown(event: PointerEvent) {
    if (event.button !== 1) selectSceneByClick(index, pressOf(event))
  },
  onClick(event: MouseEvent) {
    if (event.detail === 0) selectSceneByClick(index, pressOf(event))
  },
})

/** What the mouse and the keys held with it mean. On a Mac, Ctrl and a click ask for the menu. */
export function pressOf({ shiftKey, ctrlKey, metaKey, button }: MouseEvent): ThumbnailPress {
  const isMenuKey = platform === 'macOS' && ctrlKey
  return { shift: shiftKey, ctrl: metaKey || (ctrlKey && !isMenuKey), isContextMenu: button === 2 || isMenuKey }
}
