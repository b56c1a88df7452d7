import { useSyncExternalStore } from 'react'
import { Message } from '../../ui/locales/Message.tsx'
import { unsavedCount } from '../unsaved.ts'

/** Says what is not safe yet; nothing as long as the engine keeps up. */
export function UnsavedNotice() {
  const count = useSyncExternalStore(unsavedCount.subscribe, unsavedCount.getSnapshot)
  if (!count) return null
  return (
    <p
      role="status"
      className="absolute inset-x-0 top-3 mx-auto w-fit rounded-6 bg-stealthBomber px-4 py-2 text-13 text-arcticFox"
    >
      <Message id="viewer.unsaved.notice" values={{ count }} />
    </p>
  )
}
