/*
 * Draws a fixed layer over the window that fades in when mounted. It holds no state and handles no
 * drop itself. It ignores pointer events, so dragging and dropping still reach the elements
 * beneath it.
 */
import { FolderDown } from 'lucide-react'
import * as m from 'motion/react-m'
import { Message } from '../../../ui/locales/Message.tsx'

/** Shows that files can be dropped on the window. */
export function DragDropOverlay() {
  return (
    <m.div
      initial={{ opacity: 0 }}
      animate={{ opacity: 1 }}
      transition={{ duration: 0.12 }}
      data-testid="drag-drop-overlay"
      className="pointer-events-none fixed inset-0 z-[1100] bg-satansHeart/90 p-10 text-arcticFox"
    >
      <div className="flex size-full flex-col items-center justify-center gap-8 rounded-3 border-2 border-arcticFox/60 border-dashed text-center">
        <FolderDown size={96} strokeWidth={0.75} aria-hidden />
        <h2 className="font-light text-38">
          <Message id="dragDrop.overlay.heading" />
        </h2>
      </div>
    </m.div>
  )
}
