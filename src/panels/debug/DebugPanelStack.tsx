import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { isEditableElement } from '../../ui/keys/textFields.ts'
import { DuplicateDetectionDebugPanel } from './duplicates/DuplicateDetectionDebugPanel.tsx'
import { HotPointMarks } from './HotPointMarks.tsx'
import { ImageInfoDebugPanel } from './imageInfo/ImageInfoDebugPanel.tsx'
import { type DebugPanelId, debugPanels, showInDebugPanels, toggleSticky, useDebugPanels } from './panels.ts'
import { ResolutionTierBadge } from './ResolutionTierBadge.tsx'
import { FirstPassValuesDebugPanel } from './ranking/FirstPassValuesDebugPanel.tsx'
import { ZoomDebugPanel } from './zoom/ZoomDebugPanel.tsx'

/**
 * A column of buttons with panels over the photograph, for those who tune the models. The texts are only in English,
 * because they are internal.
 */
export default function DebugPanelStack() {
  const { stickyMenuId } = useDebugPanels()
  const isRanked = useSelector(
    (state: RootState) => selectIsFlagEnabled(state, 'firstPassPlus') || selectIsFlagEnabled(state, 'zudav2Oviv'),
  )
  const hasDuplicates = useSelector((state: RootState) => selectIsFlagEnabled(state, 'duplicateDetection'))
  const offered: DebugPanelId[] = [
    'imageInfo',
    ...(isRanked ? (['firstPassValues'] as const) : []),
    ...(hasDuplicates ? (['duplicateDetection'] as const) : []),
    'zoom',
  ]
  useKeys(offered)
  const isShowing = !!stickyMenuId && offered.includes(stickyMenuId)
  return (
    <>
      <HotPointMarks />
      <div className="pointer-events-none absolute top-[2px] left-[2px] z-1001 flex flex-col gap-1">
        <ImageInfoDebugPanel />
        {isRanked && <FirstPassValuesDebugPanel />}
        {hasDuplicates && <DuplicateDetectionDebugPanel />}
        <ZoomDebugPanel />
        {!isShowing && <ResolutionTierBadge className="absolute top-0 left-8" />}
      </div>
    </>
  )
}

/**
 * Handles the keys: Alt+S pins and unpins a panel, and Alt+Z makes it translucent. They are matched by their position
 * on the keyboard, because Alt types special characters on a Mac.
 */
function useKeys(offered: readonly DebugPanelId[]): void {
  const list = offered.join()
  useEffect(() => {
    const offered = list.split(',') as DebugPanelId[]
    const press = (event: KeyboardEvent) => {
      const { altKey, repeat, code, target } = event
      if (!altKey || repeat || isEditableElement(target)) return
      const { stickyMenuId, isDimmed } = debugPanels.getSnapshot()
      if (code === 'KeyS') toggleSticky(offered)
      else if (code === 'KeyZ' && stickyMenuId && offered.includes(stickyMenuId))
        showInDebugPanels({ isDimmed: !isDimmed })
      else return
      event.preventDefault()
    }
    addEventListener('keydown', press)
    return () => removeEventListener('keydown', press)
  }, [list])
  useEffect(() => () => showInDebugPanels({ isDimmed: false, pointedAt: null }), [])
}
