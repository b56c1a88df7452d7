import { useEffect, useEffectEvent, useState } from 'react'
import { observe } from '../../core/observe.ts'
import { remember } from '../../core/remember.ts'
import { appStore, type RootState } from '../../core/store.ts'
import { selectActiveImageIndex, selectDisplayedOrder } from '../../filters/select.ts'
import { selectSelectedPositions } from '../../filters/selection.ts'
import { selectActiveImage, selectActiveImageId, selectSelectedImageIds } from '../../images/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

/** What is passed on the way is not spoken of. */
const REST_MS = 300

const lookedAt = remember((activeId: string | null, selectedIds: readonly string[]) => ({ activeId, selectedIds }))
const selectLookedAt = (state: RootState) => lookedAt(selectActiveImageId(state), selectSelectedImageIds(state))

/**
 * Tells screen readers which photograph is looked at, and how many are selected, also on the full screen. What keys
 * decide about it, the toast tells.
 */
export function PhotographAnnouncements() {
  const { t } = useTranslation()
  const [text, setText] = useState('')
  const tell = useEffectEvent((state: RootState, toldId: string | null) => {
    const image = selectActiveImage(state)
    const index = selectActiveImageIndex(state)
    const selected = selectSelectedPositions(state).length
    const isOther = image && index !== null && image.id !== toldId
    const parts = [
      isOther &&
        t({
          id: 'viewer.photograph.announcement',
          values: {
            name: image.filename,
            position: index + 1,
            count: selectDisplayedOrder(state).places.length,
            rating: image.rating ?? 0,
            color: image.color,
            tag: image.tag,
          },
        }),
      (selected > 1 || !isOther) && t({ id: 'viewer.statusBar.selected', values: { count: selected } }),
    ]
    setText(image ? parts.filter(Boolean).join('. ') : '')
  })

  useEffect(() => {
    let toldId: string | null = null
    let rest: ReturnType<typeof setTimeout> | undefined
    const stop = observe(appStore, selectLookedAt, () => {
      clearTimeout(rest)
      rest = setTimeout(() => {
        const state = appStore.getState()
        tell(state, toldId)
        toldId = selectActiveImageId(state)
      }, REST_MS)
    })
    return () => {
      stop()
      clearTimeout(rest)
    }
  }, [])

  return (
    <p role="status" className="sr-only">
      {text}
    </p>
  )
}
