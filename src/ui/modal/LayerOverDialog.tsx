import { FloatingFocusManager, useFloating } from '@floating-ui/react'
import type { ReactNode } from 'react'
import { useFocusReturn } from '../keys/focusReturn.ts'
import { isClickBeside } from '../keys/press.ts'
import { useDocumentKey } from '../keys/useDocumentKey.ts'

/** A layer that opens from a dialog and leaves it open. Escape and a click beside the layer close only the layer. */
export function LayerOverDialog({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  const { refs, context } = useFloating({ open: true })
  useFocusReturn(refs.floating)
  useDocumentKey('Escape', event => {
    if (!isForContent(event.target)) onClose()
  })
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: Escape does the same
    <div
      data-over-dialog=""
      className="fixed inset-0 z-10 flex items-center justify-center bg-black/50 p-9"
      onClick={event => event.target === event.currentTarget && isClickBeside(event) && onClose()}
    >
      <FloatingFocusManager
        context={context}
        initialFocus={refs.floating}
        returnFocus={false}
        visuallyHiddenDismiss={false}
      >
        <div ref={refs.setFloating} tabIndex={-1} className="flex max-h-full max-w-full outline-none">
          {children}
        </div>
      </FloatingFocusManager>
    </div>
  )
}

export const isDialogCovered = () => !!document.querySelector('[data-over-dialog]')

/** Whether Escape belongs to the content: to an open menu, or to something that is being edited. */
export function isForContent(target: EventTarget | null): boolean {
  return target instanceof Element && !!target.closest('[role=menu], [data-hears-escape]')
}
