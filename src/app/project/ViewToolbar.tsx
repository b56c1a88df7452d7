import { useSelector } from 'react-redux'
import { selectFinElementSelected } from '../../images/select.ts'
import { LoupeViewButton, ScenesViewButton } from '../../panels/toolbar/ViewModeButton.tsx'
import { ZoomButtons } from '../../panels/toolbar/ZoomButtons.tsx'

/** Across the top of an open shoot. What a room adds to it is a line here. */
export function ViewToolbar() {
  const isAtEnd = useSelector(selectFinElementSelected)
  return (
    <div
      role="toolbar"
      className="relative z-10 flex h-12 shrink-0 items-center justify-between gap-4 border-cinderBlock border-b bg-caspar px-3 dark:border-satansHeart dark:bg-plagueis"
    >
      <div className="flex min-w-0 items-center gap-2">
        <ScenesViewButton />
        <LoupeViewButton />
      </div>
      <div className="flex shrink-0 items-center gap-2">{!isAtEnd && <ZoomButtons />}</div>
    </div>
  )
}
