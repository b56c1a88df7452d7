import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectIsZenModeOpen } from '../../../ui/modal/state.ts'
import { ViewerToast } from '../ViewerToast.tsx'

/** Hides the window's content in full screen. The content keeps its place, its size and its state. */
export function ZenModeGate({ children }: { children: ReactNode }) {
  return <div className={useSelector(selectIsZenModeOpen) ? 'invisible contents' : 'contents'}>{children}</div>
}

/** Shows the toasts of the viewer over full screen, too. */
export function ZenModeToastLayer() {
  if (!useSelector(selectIsZenModeOpen)) return null
  return (
    <div className="pointer-events-none fixed inset-x-0 top-0 bottom-[44px] z-[1001]">
      <ViewerToast />
    </div>
  )
}
