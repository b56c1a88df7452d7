import { useEffect, useState, useSyncExternalStore } from 'react'
import { unsavedCount } from '../../images/unsaved.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ViewerNotice } from './ViewerNotice.tsx'

const PATIENCE_MS = 1000

/** Says how many changes are not saved yet, if the engine does not keep up. */
export function UnsavedNotice() {
  const count = useSyncExternalStore(unsavedCount.subscribe, unsavedCount.getSnapshot)
  const isWaiting = count > 0
  const [isLong, setIsLong] = useState(false)
  useEffect(() => {
    if (!isWaiting) return
    const timer = setTimeout(() => setIsLong(true), PATIENCE_MS)
    return () => {
      clearTimeout(timer)
      setIsLong(false)
    }
  }, [isWaiting])
  if (!isWaiting || !isLong) return null
  return (
    <ViewerNotice>
      <Message id="viewer.unsaved.notice" values={{ count }} />
    </ViewerNotice>
  )
}
