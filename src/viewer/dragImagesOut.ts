import { trackInProject } from '../analytics/events/told.ts'
import { getFilesByAssetList } from '../clients/engine/files.ts'
import { log } from '../core/log.ts'
import { observe } from '../core/observe.ts'
import { type AppStore, appStore } from '../core/store.ts'
import { selectImage, selectSelectedIdSet, selectSelectedImageIds } from '../images/select.ts'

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

/** Nobody who drags waits for an engine that is busy. */
const ANSWERS_WITHIN_MS = 100
/** So long a selection stays as it is before somebody may drag it. */
const SETTLES_MS = 300
/** Of more, they are made when they are dragged. */
const MANY = 10_000

/**
 * Thousands of files take seconds to be ready. So they are made so once several photographs are selected: nobody waits who
 * drags them a moment later.
 */
export function selectionToDragWorkflow(store: AppStore): void {
  let settled: ReturnType<typeof setTimeout> | undefined
  observe(store, selectSelectedImageIds, ids => {
    clearTimeout(settled)
    if (ids.length > 1 && ids.length <= MANY) settled = setTimeout(makeReady, SETTLES_MS, ids)
  })
}

function makeReady(ids: readonly string[]): void {
  tessaryApi.messages.send('drag-expected', knownPathsOf(ids))
  void pathsOf(ids[0]!)
}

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
  const ids = idsDraggedWith(id)
  const known = new Promise<string[]>(late => setTimeout(() => late(knownPathsOf(ids)), ANSWERS_WITHIN_MS))
  const paths = await Promise.race([pathsOf(id), known])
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

/** What the shoot knows of them lacks only what other programs have laid beside. */
function knownPathsOf(ids: readonly string[]): string[] {
  const state = appStore.getState()
  return ids.flatMap(id => {
    const image = selectImage(state, id)
    return image ? image.fileTypes.map(type => `${image.path}.${type}`) : []
  })
}

function pathsOf(id: string): Promise<string[]> {
  const ids = idsDraggedWith(id)
  if (!found || !areSame(found.ids, ids)) found = find(ids)
  return found!.paths
}

const areSame = (one: readonly string[], other: readonly string[]) =>
  one === other || (one.length === other.length && one.every((id, at) => id === other[at]))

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
