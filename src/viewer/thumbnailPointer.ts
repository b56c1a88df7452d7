import type { DragEvent, MouseEvent, PointerEvent } from 'react'
import { appStore } from '../core/store.ts'
import { selectSelectedIdSet } from '../images/select.ts'
import { selectByClick } from './clickSelection.ts'
import { expectDragOf, prepareImagesToDrag, reportDragOf } from './dragImagesOut.ts'

/** The thumbnail that the latest press was on; null when it was on one of its controls. */
let pressed: string | null = null
export const isPressed = (id: string) => pressed === id
/** The press of one of several selected photographs: until it ends, it may be the beginning of their drag. */
let waitingForRelease: string | null = null
const REST_MS = 100
let resting: ReturnType<typeof setTimeout> | undefined

/** How the thumbnail of an image answers the mouse, in every list: it is selected at the press, and can be dragged out. */
export const thumbnailPointer = (id: string) => ({
  draggable: true,
  'data-image-id': id,
  onPointerEnter() {
    clearTimeout(resting)
    resting = setTimeout(expectDragOf, REST_MS, id)
  },
  onPointerLeave() {
    clearTimeout(resting)
  },
  onPointerDownCapture() {
    pressed = null
  },
  onPointerDown(event: PointerEvent) {
    waitingForRelease = null
    if (event.button === 1) return
    pressed = id
    const selected = selectSelectedIdSet(appStore.getState())
    const isDraggable = event.button === 0
    if (isDraggable && selected.size > 1 && selected.has(id)) waitingForRelease = id
    else selectByClick(id, { ...keysOf(event), isContextMenu: event.button === 2 })
    if (isDraggable) void prepareImagesToDrag(id)
  },
  onDragStart(event: DragEvent) {
    if (pressed === id) reportDragOf(id)
    else event.preventDefault()
  },
  onClick(event: MouseEvent) {
    const isWithoutPress = event.detail === 0 // as screen readers do it
    if (isWithoutPress || waitingForRelease === id) selectByClick(id, keysOf(event))
    waitingForRelease = null
  },
})

const keysOf = ({ shiftKey, ctrlKey, metaKey }: MouseEvent) => ({ shift: shiftKey, ctrl: ctrlKey || metaKey })
