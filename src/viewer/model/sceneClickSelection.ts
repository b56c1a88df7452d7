import { nextSelectedImageId, type Selection, type ThumbnailPress } from './clickSelection.ts'
import type { Span } from './decodeWindows.ts'

/** The images of a view in which the scenes follow one another. */
interface DisplayedScenes {
  readonly length: number
  idAt(position: number): string | undefined
  indexOf(id: string): number
  /** Returns the positions of the scene to which this one belongs. */
  sceneAt(position: number): Span
}

/**
 * Returns what is active and selected after a press on a scene, or null if nothing changes. Ctrl and Shift select whole
 * scenes.
 */
export function sceneClickSelection(
  scene: Span,
  { shift, ctrl, isContextMenu }: ThumbnailPress,
  displayed: DisplayedScenes,
  { activeId, selectedIds }: Selection,
): Selection | null {
  const ids = idsIn(displayed, scene)
  const isInScene = (id: string) => {
    const position = displayed.indexOf(id)
    return position >= scene.first && position < scene.last
  }
  const others = selectedIds.filter(id => !isInScene(id))
  const isWhole = selectedIds.length - others.length === ids.length
  if (isContextMenu && isWhole) return null
  if (ctrl && !isWhole) return { activeId, selectedIds: [...ids, ...others] }
  if (ctrl) {
    const next = activeId === null || isInScene(activeId) ? nextSelectedImageId(displayed, others, ids[0]!) : activeId
    return next === undefined ? null : { activeId: next, selectedIds: others }
  }
  if (shift) return { activeId, selectedIds: idsIn(displayed, spanOfSelectedScenes(scene, displayed, selectedIds)) }
  return activeId === ids[0] ? null : { activeId: ids[0]!, selectedIds: ids.slice(0, 1) }
}

/** Returns the span of all scenes from this one to those that have selected images. */
function spanOfSelectedScenes(scene: Span, displayed: DisplayedScenes, selectedIds: readonly string[]): Span {
  const reached = { ...scene }
  for (const id of selectedIds) {
    const position = displayed.indexOf(id)
    if (position < 0 || (position >= reached.first && position < reached.last)) continue
    const { first, last } = displayed.sceneAt(position)
    reached.first = Math.min(reached.first, first)
    reached.last = Math.max(reached.last, last)
  }
  return reached
}

const idsIn = (displayed: DisplayedScenes, { first, last }: Span): string[] =>
  Array.from({ length: last - first }, (_, at) => displayed.idAt(first + at)!)
