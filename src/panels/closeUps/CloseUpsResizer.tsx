/*
 * Changes the width of the panel by a drag, a double click, or Alt with plus or minus. A press
 * only records where it began. The first move beyond the click distance starts the drag, which
 * sets isResizing in the store and reports each width through onDrag. Releasing saves the last
 * width and ends both. The values of the drag are in refs, because the next pointer event may come
 * before a render.
 */
import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useDispatch } from 'react-redux'
import { usePreferenceActions } from '../../commands/usePreferenceActions.ts'
import { cn } from '../../ui/cn.ts'
import { CLICK_PX } from '../../ui/keys/press.ts'
import { drawn } from '../../viewer/state.ts'
import { steppedWidth, widthLimits } from './model/panelWidth.ts'

interface CloseUpsResizerProps {
  /** The width of the panel, in percent of the window. */
  width: number
  /** Reports the width during a drag. It is saved only when the drag ends. */
  onDrag: (width: number | null) => void
}

const USUAL_WIDTH = 27
const steps: Record<string, 1 | -1 | undefined> = { Equal: 1, NumpadAdd: 1, Minus: -1, NumpadSubtract: -1 }

/** The left edge of the panel, which can be dragged. */
export function CloseUpsResizer({ width, onDrag }: CloseUpsResizerProps) {
  const dispatch = useDispatch()
  const { setCloseUpsPanelWidth } = usePreferenceActions()
  const pressed = useRef<{ x: number; width: number } | null>(null)
  const dragged = useRef<number | null>(null)
  const [isDragging, setDragging] = useState(false)

  function drag({ clientX }: PointerEvent): void {
    const from = pressed.current
    // The threshold applies only until the drag has begun. After that, small distances count too,
    // so the edge can be dragged back to where it was.
    if (!from || (dragged.current === null && Math.abs(from.x - clientX) <= CLICK_PX)) return
    if (dragged.current === null) {
      setDragging(true)
      dispatch(drawn({ isResizing: true }))
    }
    // The panel is to the right of its edge, so moving left makes it wider. In a window of 1000
    // px, going from x 700 to 650 adds 100 * 50 / 1000 = 5, and a width of 27 becomes 32 before
    // the limits apply.
    const wanted = from.width + (100 * (from.x - clientX)) / innerWidth
    dragged.current = Math.min(widthLimits.max, Math.max(widthLimits.min, wanted))
    onDrag(dragged.current)
  }
  function release(): void {
    pressed.current = null
    // A press that never became a drag must not save a width. This also makes a second call
    // harmless.
    if (dragged.current === null) return
    // This comes before onDrag(null), because the panel then goes back to the saved width.
    setCloseUpsPanelWidth(dragged.current)
    dragged.current = null
    onDrag(null)
    setDragging(false)
    dispatch(drawn({ isResizing: false }))
  }
  // As an effect event, this reads the current width although the listener is added only once.
  const step = useEffectEvent((event: KeyboardEvent) => {
    const direction = event.altKey && !event.ctrlKey && !event.metaKey && steps[event.code]
    if (!direction) return
    event.preventDefault()
    event.stopPropagation()
    setCloseUpsPanelWidth(steppedWidth(width, direction))
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => step(event)
    // In the capture phase the window gets the key first, so step can stop it before the handlers
    // of other elements see it.
    addEventListener('keydown', listener, true)
    return () => removeEventListener('keydown', listener, true)
  }, [])
  // If the panel disappears during a drag, no release follows. The flag is cleared here, or the
  // drawing of large pictures would stay on hold.
  useEffect(() => () => void dispatch(drawn({ isResizing: false })), [dispatch])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys change the width too
    <div
      data-testid="close-ups-resizer"
      className="group/resizer absolute inset-y-0 -left-1 z-10 w-2 cursor-col-resize touch-none"
      onPointerDown={event => {
        if (event.button !== 0) return
        event.preventDefault()
        event.currentTarget.setPointerCapture(event.pointerId)
        pressed.current = { x: event.clientX, width }
      }}
      onPointerMove={drag}
      onPointerUp={release}
      onPointerCancel={release}
      onDoubleClick={() => setCloseUpsPanelWidth(USUAL_WIDTH)}
    >
      <span
        className={cn(
          'absolute inset-y-0 left-[3px] w-[3px] bg-squirtle opacity-0 transition-opacity delay-100 group-hover/resizer:opacity-100',
          isDragging && 'opacity-100',
        )}
      />
    </div>
  )
}
