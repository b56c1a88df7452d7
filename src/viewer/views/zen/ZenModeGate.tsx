import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { selectIsZenModeOpen } from '../../../ui/modal/state.ts'
import { ViewerToast } from '../ViewerToast.tsx'

/** Hides the window's content while one photograph fills the screen. It keeps its place, its size and all that it shows. */
export function ZenModeGate({ children }: { children: ReactNode }) {
  return <div className={useSelector(selectIsZenModeOpen) ? 'invisible contents' : 'contents'}>{children}</div>
}

/** What a key has done is told over the full screen too. */
export function ZenModeToastLayer() {
  if (!useSelector(selectIsZenModeOpen)) return null
  return (
    <div className="pointer-events-none fixed inset-x-0 top-0 bottom-[44px] z-[1001]">
      <ViewerToast />
    </div>
  )
}
