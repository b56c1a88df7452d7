import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { thumbnailPointer } from '../../viewer/thumbnailPointer.ts'

/** Thumbnails that pass under the mouse, by wheel or key, get no controls. A mouse that moves has them at once. */
const REST_MS = 400

/** How a thumbnail answers the mouse, and whether the mouse is there: its controls exist before they can be pressed. */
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
