/** A press on the thumbnail of an image, with the keys that are held. */
export interface ThumbnailPress {
  shift?: boolean
  /** Ctrl, or Cmd on a Mac. */
  ctrl?: boolean
  isContextMenu?: boolean
}
export interface Selection {
  activeId: string | null
  /** In the order in which they were selected. */
  selectedIds: readonly string[]
}
/** The images in the order in which they are displayed. */
interface Displayed {
  readonly length: number
  idAt(index: number): string | undefined
  indexOf(id: string): number
}

/**
 * Returns what is active and selected after a press on a thumbnail, or null if nothing changes. `sceneImages` returns
 * the images of an image's scene; without it, Ctrl and Shift together do what Ctrl does.
 */
export function clickSelection(
  id: string,
  { shift, ctrl, isContextMenu }: ThumbnailPress,
  displayed: Displayed,
  { activeId, selectedIds }: Selection,
  sceneImages?: (id: string) => readonly string[] | undefined,
): Selection | null {
  const isSelected = selectedIds.includes(id)
  if (isContextMenu && isSelected) return null
  if (ctrl && shift && sceneImages) {
    const scene = sceneImages(id)
    return scene ? { activeId: id, selectedIds: scene } : null
  }
  if (ctrl) {
    if (!isSelected) return { activeId, selectedIds: [...selectedIds, id] }
    const next = id === activeId ? nextSelectedImageId(displayed, selectedIds, id) : activeId
    return next === undefined ? null : { activeId: next, selectedIds: selectedIds.filter(other => other !== id) }
  }
  if (shift) return { activeId, selectedIds: range(displayed, { activeId, selectedIds }, id) }
  return id === activeId ? null : { activeId: id, selectedIds: [id] }
}

/** Returns the first selected image after the given one, or else the last before it. */
export function nextSelectedImageId(
  displayed: Displayed,
  selectedIds: readonly string[],
  id: string,
): string | undefined {
  const from = displayed.indexOf(id)
  let after = displayed.length
  let before = -1
  for (const selected of selectedIds) {
    const index = displayed.indexOf(selected)
    if (index > from) after = Math.min(after, index)
    else if (index < from) before = Math.max(before, index)
  }
  return displayed.idAt(after) ?? displayed.idAt(before)
}

/** Returns the images from the first selected one to the given one, or from the active one if it would be left out. */
function range(displayed: Displayed, { activeId, selectedIds }: Selection, id: string): string[] {
  const end = displayed.indexOf(id)
  let first = Number.POSITIVE_INFINITY
  for (const selected of selectedIds) {
    const index = displayed.indexOf(selected)
    if (index >= 0 && index < first) first = index
  }
  if (first === Number.POSITIVE_INFINITY || end < 0) return [id]
  const active = displayed.indexOf(activeId ?? '')
  if (active > Math.max(first, end)) first = active
  const from = Math.min(first, end)
  return Array.from({ length: Math.max(first, end) - from + 1 }, (_, at) => displayed.idAt(from + at)!)
}
