import { useEffect, useEffectEvent, useState } from 'react'

/** The ids of the shoot's presets and of those that it could have. */
export interface PresetLists {
  applied: string[]
  personal: string[]
  core: string[]
  marketplace: string[]
}

interface Moves {
  onAdd: (styleId: string, method: 'drag') => void
  onRemove: (styleId: string, method: 'drag') => void
  onReorder: (from: number, to: number) => void
}

/**
 * Moves cards within a list and from one to another. A move counts only when the card is dropped: on its way, a preset
 * passes over lists that would take it from its photographs.
 */
export function usePresetBoard(stored: PresetLists, { onAdd, onRemove, onReorder }: Moves) {
  const [drag, setDrag] = useState<{ styleId: string; lists: PresetLists } | null>(null)
  const { applied } = stored

  const drop = useEffectEvent(({ clientX, clientY }: PointerEvent) => {
    if (!drag) return
    const { styleId, lists } = drag
    const from = applied.indexOf(styleId)
    const to = lists.applied.indexOf(styleId)
    const isWanted = sectionAt(clientX, clientY) ?? to >= 0
    if (isWanted && from < 0) {
      onAdd(styleId, 'drag')
      if (to >= 0 && to < applied.length) onReorder(applied.length, to)
    } else if (!isWanted && from >= 0) onRemove(styleId, 'drag')
    else if (isWanted && to >= 0 && from !== to) onReorder(from, to)
    setDrag(null)
  })
  const isDragging = !!drag
  useEffect(() => {
    if (!isDragging) return
    const cancel = () => setDrag(null)
    addEventListener('pointerup', drop)
    addEventListener('pointercancel', cancel)
    return () => {
      removeEventListener('pointerup', drop)
      removeEventListener('pointercancel', cancel)
    }
  }, [isDragging])

  const lists = drag?.lists ?? stored
  return {
    lists,
    /** The preset that is being dragged towards the shoot and has not reached it yet. */
    incomingId: drag && !applied.includes(drag.styleId) && !lists.applied.includes(drag.styleId) ? drag.styleId : null,
    start: (styleId: string) => setDrag({ styleId, lists: stored }),
    /** Changes the order of one list, by pointer or keyboard. The keyboard moves cards only within their list. */
    reorder(list: keyof PresetLists, order: string[], styleId: string) {
      if (drag) setDrag(now => now && { ...now, lists: { ...now.lists, [list]: order } })
      else if (list === 'applied') onReorder(applied.indexOf(styleId), order.indexOf(styleId))
    },
    canMove: (_: string, from: string[], to: string[]) =>
      isDragging && (from === lists.applied || to === lists.applied),
  }
}

/**
 * Whether the place belongs to the shoot's section. Cards can be dropped anywhere on a section, not only on its list.
 */
function sectionAt(x: number, y: number): boolean | undefined {
  const section = document.elementsFromPoint(x, y).find(element => element.hasAttribute('data-presets-of'))
  return section && section.getAttribute('data-presets-of') === 'shoot'
}
