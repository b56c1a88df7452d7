import { useEffect, useEffectEvent, useState } from 'react'
import { memoize } from '../../core/memoize.ts'
import { observe } from '../../core/observe.ts'
import { appStore, type RootState } from '../../core/store.ts'
import { selectActiveImageIndex, selectDisplayedOrder } from '../../filters/select.ts'
import { selectSelectedPositions } from '../../filters/selection.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage, selectActiveImageId, selectSelectedImageIds } from '../../images/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

/** Photographs that are passed more quickly are not announced. */
const REST_MS = 300

const lookedAt = memoize((activeId: string | null, selectedIds: readonly string[]) => ({ activeId, selectedIds }))
const selectLookedAt = (state: RootState) => lookedAt(selectActiveImageId(state), selectSelectedImageIds(state))

/**
 * Tells screen readers which photograph is active and how many are selected, also in full screen. New ratings are
 * announced by the toast.
 */
export function PhotographAnnouncements() {
  const { t } = useTranslation()
  const [text, setText] = useState('')
  const describe = (image: Asset, index: number, count: number) => {
    const { filename: name, rating, color, tag } = image
    const values = { name, position: index + 1, count, rating: rating ?? 0, color, tag }
    return t({ id: 'viewer.photograph.announcement', values })
  }
  const tell = useEffectEvent((state: RootState, told: { id: string | null; selected: number }) => {
    const image = selectActiveImage(state)
    const index = selectActiveImageIndex(state)
    const selected = selectSelectedPositions(state).length
    const isOther = !!image && index !== null && image.id !== told.id
    if (isOther || selected !== told.selected) {
      const news = isOther ? [describe(image, index, selectDisplayedOrder(state).places.length)] : []
      if (selected > 1 || !isOther) news.push(t({ id: 'viewer.statusBar.selected', values: { count: selected } }))
      setText(image ? news.join('. ') : '')
    }
    return { id: image?.id ?? null, selected }
  })

  useEffect(() => {
    let told = { id: null as string | null, selected: 0 }
    let rest: ReturnType<typeof setTimeout> | undefined
    const stop = observe(appStore, selectLookedAt, () => {
      clearTimeout(rest)
      rest = setTimeout(() => {
        told = tell(appStore.getState(), told)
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
