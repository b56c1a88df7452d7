import { FloatingFocusManager, useFloating } from '@floating-ui/react'
import { AnimatePresence, type MotionProps, useIsPresent } from 'motion/react'
import * as m from 'motion/react-m'
import { type CSSProperties, type ReactNode, useId, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { cn } from '../cn.ts'
import { useFocusReturn } from '../keys/focusReturn.ts'
import { isClickBeside, isPressLast } from '../keys/press.ts'
import { PortalHostProvider } from '../portalHost.ts'
import { ThemeRoot } from '../ThemeRoot.tsx'
import { DialogTitleId } from './DialogTitle.tsx'

interface ModalOverlayProps {
  show: boolean
  /** A new id gives the keyboard to the new dialog, which has replaced the former one. */
  frameId?: string
  /** The style of the frame. */
  style?: CSSProperties
  className?: string
  modalMotionProps?: MotionProps
  overlayMotionProps?: MotionProps
  children?: ReactNode
  /** Called for a click beside the frame. */
  onHide?: () => void
}

export const overlayFadeMotion: MotionProps = {
  initial: { opacity: 0 },
  animate: { opacity: 1, pointerEvents: 'auto' }, // the dialog may be opened again while it fades
  exit: { opacity: 0, pointerEvents: 'none' },
  transition: { type: 'tween', ease: 'easeInOut', duration: 0.2 },
}

/** Darkens the window around a dialog. The dialog keeps the keyboard while it is open. */
export function ModalOverlay({ show, ...props }: ModalOverlayProps) {
  const page = document.getElementById('portal-host')
  if (!page) return null
  return createPortal(
    <ThemeRoot>
      <AnimatePresence>{show && <Backdrop {...props} />}</AnimatePresence>
    </ThemeRoot>,
    page,
  )
}

function Backdrop({
  overlayMotionProps = overlayFadeMotion,
  onHide,
  frameId,
  ...frame
}: Omit<ModalOverlayProps, 'show'>) {
  const isOpen = useIsPresent()
  return (
    <m.div
      {...overlayMotionProps}
      className="fixed inset-0 z-[1000] flex items-center justify-center overflow-hidden bg-black/75"
      onClick={event => event.target === event.currentTarget && isClickBeside(event) && onHide?.()}
    >
      {/* Only the backdrop fades out. Its dialog is gone at once, so that no second key press reaches it. */}
      {isOpen && <Frame key={frameId} {...frame} />}
    </m.div>
  )
}

function Frame({
  style,
  className,
  modalMotionProps,
  children,
}: Omit<ModalOverlayProps, 'show' | 'onHide' | 'frameId'>) {
  const { refs, context } = useFloating({ open: true })
  const [portalHost, setPortalHost] = useState<HTMLElement | null>(null)
  const titleId = useId()
  const isClicked = useRef(!isPressLast()) // a dialog that a key has opened can be answered at once
  useFocusReturn(refs.floating)
  return (
    <FloatingFocusManager
      context={context}
      initialFocus={refs.floating}
      returnFocus={false}
      visuallyHiddenDismiss={false}
    >
      <m.div
        {...modalMotionProps}
        ref={refs.setFloating}
        onClickCapture={event => {
          isClicked.current ||= event.detail < 2
          if (isClicked.current) return
          event.preventDefault() // the second of two clicks must not answer the dialog that the first one opened
          event.stopPropagation()
        }}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        style={style}
        className={cn('flex flex-col rounded-sm outline-none', className)}
      >
        <DialogTitleId value={titleId}>
          <PortalHostProvider value={portalHost}>{children}</PortalHostProvider>
        </DialogTitleId>
        <div ref={setPortalHost} className="contents" />
      </m.div>
    </FloatingFocusManager>
  )
}
