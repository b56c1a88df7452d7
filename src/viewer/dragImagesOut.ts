import { trackInProject } from '../analytics/events/told.ts'
import { getFilesByAssetList } from '../clients/engine/files.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectSelectedIdSet, selectSelectedImageIds } from '../images/select.ts'

interface Found {
  ids: readonly string[]
  paths: Promise<string[]>
  /** Later, they may have been renamed. */
  holdsUntil: number
}
/** Of the images under the pointer, asked for before it is pressed: a drag begins a moment later. */
let found: Found | undefined
/** The files of thousands take the engine a second: it is asked anew after so many times as long. */
const HOLDS_TIMES = 20

/** The pointer rests on a thumbnail: its files may be wanted. */
export function expectDragOf(id: string): void {
  if (found && performance.now() > found.holdsUntil) found = undefined
  void pathsOf(id)
}

/**
 * Makes ready what a drag of this thumbnail takes to another program: the files of all that is selected, or of this
 * image alone. A drag carries only what lies ready when it begins.
 */
export async function prepareImagesToDrag(id: string): Promise<void> {
  const press = new AbortController()
  const end = () => press.abort() // later, the files would go with another drag
  for (const event of ['pointerup', 'pointercancel']) addEventListener(event, end, { signal: press.signal })
  const paths = await pathsOf(id)
  if (!press.signal.aborted) tessaryApi.messages.send('ondragstart', paths)
}

export function reportDragOf(id: string): void {
  const ids = idsDraggedWith(id)
  trackInProject('drag_images_out', { image_ids: ids, image_count: ids.length })
}

function idsDraggedWith(id: string): readonly string[] {
  const state = appStore.getState()
  return selectSelectedIdSet(state).has(id) ? selectSelectedImageIds(state) : [id]
}

function pathsOf(id: string): Promise<string[]> {
  const ids = idsDraggedWith(id)
  const isFound = found && (found.ids === ids || (ids.length === 1 && found.ids.length === 1 && found.ids[0] === id))
  if (!isFound) found = find(ids)
  return found!.paths
}

function find(ids: readonly string[]): Found {
  const askedAt = performance.now()
  const asked = { ids, paths: askForPaths(ids), holdsUntil: Number.POSITIVE_INFINITY }
  void asked.paths.then(() => {
    const now = performance.now()
    asked.holdsUntil = now + HOLDS_TIMES * (now - askedAt)
  })
  return asked
}

async function askForPaths(ids: readonly string[]): Promise<string[]> {
  const { data, error } = await getFilesByAssetList(ids)
  if (error) log.error('The files to drag could not be listed', JSON.stringify(error))
  return data?.map(({ path }) => path) ?? []
}
