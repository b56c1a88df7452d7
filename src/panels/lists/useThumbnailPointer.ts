import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { thumbnailPointer } from '../../viewer/thumbnailPointer.ts'

/**
 * How long the mouse must rest on a thumbnail before its controls appear, so that thumbnails scrolled past get none. A
 * moving mouse shows them at once.
 */
const REST_MS = 150

/**
 * Handles the mouse on a thumbnail, and returns whether the pointer is there, so that its controls exist before they
 * can be clicked.
 */
export function useThumbnailPointer(id: string) {
  const [isPointedAt, setPointedAt] = useState(false)
  const resting = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(resting.current), [])
  return {
    isPointedAt,
    pointer: {
      ...thumbnailPointer(id),
      onPointerEnter() {
        resting.current = setTimeout(setPointedAt, REST_MS, true)
      },
      onPointerMove() {
        if (!isPointedAt) flushSync(() => setPointedAt(true))
      },
      onPointerLeave() {
        clearTimeout(resting.current)
        setPointedAt(false)
      },
    },
  }
}
