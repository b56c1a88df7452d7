import { useEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { isAppRoute, isHomeRoute } from '../../../core/routes.ts'
import { appStore, type RootState } from '../../../core/store.ts'
import { selectRoute } from '../../../core/surroundings.ts'
import { selectAllImages } from '../../../images/select.ts'
import { selectActiveModal } from '../../../ui/modal/state.ts'
import { openDraftProject } from '../../tabs/open.ts'
import { DragDropOverlay } from './DragDropOverlay.tsx'

/** Creates a project from a folder that is dropped anywhere on the window. */
export function ProjectDropZone() {
  const [isOver, setOver] = useState(false)
  const isHome = isHomeRoute(useSelector(selectRoute))

  useEffect(() => {
    const listeners = new AbortController()
    const listen = (name: 'dragover' | 'dragleave' | 'drop', handle: (event: DragEvent) => void) =>
      window.addEventListener(name, handle, { signal: listeners.signal })
    listen('dragover', event => {
      if (!event.dataTransfer?.types.includes('Files') || !canBegin(appStore.getState())) return
      event.preventDefault() // allows the drop
      event.dataTransfer.dropEffect = 'copy'
      setOver(true)
    })
    listen('dragleave', event => {
      if (!event.relatedTarget) setOver(false)
    })
    listen('drop', event => {
      setOver(false)
      const filePaths = Array.from(event.dataTransfer?.files ?? [], tessaryApi.fileHelper.getFilePath).filter(Boolean)
      const state = appStore.getState()
      if (filePaths.length && canBegin(state) && !areOpenPhotographs(state, filePaths))
        openDraftProject({ trigger: 'drag_drop', filePaths })
    })
    return () => listeners.abort()
  }, [])

  useEffect(() => {
    if (!isOver) return
    const end = () => setOver(false) // the pointer moves only after a drag has ended, so this one was cancelled
    window.addEventListener('pointermove', end)
    return () => window.removeEventListener('pointermove', end)
  }, [isOver])

  return isOver && isHome && <DragDropOverlay />
}

/** While a dialog is open, it must be answered first. */
const canBegin = (state: RootState) => isAppRoute(selectRoute(state)) && !selectActiveModal(state)

/**
 * Whether the dropped files are photographs of the open shoot, which the photographer dragged out of the window and
 * released too early.
 */
function areOpenPhotographs(state: RootState, filePaths: readonly string[]): boolean {
  const dropped = new Set(filePaths)
  for (const { path, fileTypes } of selectAllImages(state))
    if (fileTypes.some(type => dropped.has(`${path}.${type}`))) return true
  return false
}
