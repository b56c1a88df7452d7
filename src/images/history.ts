import { createAction, isAnyOf, type UnknownAction } from '@reduxjs/toolkit'
import { closeProject, projectActivated } from '../core/actions.ts'
import { eachChanged, type Records, recordOf } from '../core/records.ts'
import { remember } from '../core/remember.ts'
import type { Preferences } from '../preferences/model/preferences.ts'
import { type Modals, selectIsSurveyModeOpen } from '../ui/modal/state.ts'
import { type ImagesState, imagesMetadataChanged } from './images.ts'
import { decideImages, isDecided, isSameDecision } from './model/changes.ts'
import { type Asset, type Decided, undoableFields } from './model/image.ts'
import { selectionAround } from './model/selection.ts'
import type { ViewerState, ZoomSlice } from './viewer.ts'

declare module '../core/store.ts' {
  interface RootState {
    history: History
  }
}

/**
 * Undo takes back what the photographer decided about images, and with it what they changed since in filters, order,
 * selection, zoom and looks. What the engine found meanwhile stays.
 */
export interface History {
  past: readonly Step[]
  future: readonly Step[]
}
interface Step {
  changes: Changes
  view: View
}
/** Compared at the first call. For thousands of images that takes longer than all that their star waits for. */
type Changes = () => readonly Change[]
/** One field of many images: three lists, since thousands of small records would weigh on every later step. */
interface Change {
  field: Field
  ids: string[]
  before: Asset[Field][]
  after: Asset[Field][]
}
type Field = (typeof undoableFields)[number]
/** What the photographer saw, and how. */
type View = Pick<Undoable, 'preferences' | 'viewer' | 'zoom'> & { shown: Partial<ImagesState> }

export interface Undoable {
  images: ImagesState
  preferences: Preferences
  viewer: ViewerState
  zoom: ZoomSlice
  history: History
  modals?: Modals
}

export const undo = createAction('history/undo')
export const redo = createAction('history/redo')
export const clearUndoHistory = createAction('history/clear')
/** Images of which the engine has refused a decision show again what it has. */
export const refusedImagesRead = createAction<{ projectId: string; ids: readonly string[] }>(
  'history/refusedImagesRead',
)

const LONGEST = 49
const none: History = { past: [], future: [] }
/** Steps of another project would bring back what no longer exists. Those of images that are gone do no harm. */
const ends = isAnyOf(clearUndoHistory, projectActivated, closeProject)

export const historyReducer = (history: History = none): History => history

export function withHistory<State extends Undoable>(
  reduce: (state: State | undefined, action: UnknownAction) => State,
) {
  return (state: State | undefined, action: UnknownAction): State => {
    if (state && undo.match(action)) return takeBack(state)
    if (state && redo.match(action)) return bringBack(state)
    const next = reduce(state, action)
    if (ends(action)) return next.history === none ? next : { ...next, history: none }
    if (refusedImagesRead.match(action) && action.payload.projectId === next.images.projectId)
      return { ...next, history: withoutRefused(next.history, new Set(action.payload.ids), next.images.images) }
    return state && imagesMetadataChanged.match(action) && decides(state, action.payload.update)
      ? note(state, next)
      : next
  }
}

/** What was refused never held: no undo may bring it back. Of these images stay the steps that led to what they show now. */
function withoutRefused({ past, future }: History, refused: ReadonlySet<string>, images: Records<Asset>): History {
  const shown = new Map([...refused].map(id => [id, { ...recordOf(images, id) }]))
  const without = (steps: readonly Step[], leads: (id: string, field: Field, change: Change, at: number) => boolean) =>
    steps.flatMap(({ changes, view }) => {
      const left = changes().map(change => {
        const { field, ids, before, after } = change
        const kept = ids.map((id, at) => !refused.has(id) || leads(id, field, change, at))
        const holds = (_: unknown, at: number) => kept[at]!
        return { field, ids: ids.filter(holds), before: before.filter(holds), after: after.filter(holds) }
      })
      const changed = left.filter(({ ids }) => ids.length)
      return changed.length ? { changes: () => changed, view } : []
    })
  const ledThere = without(past.toReversed(), (id, field, { before, after }, at) => {
    const image = shown.get(id)!
    if (!isSameDecision(field, { [field]: after[at] }, image)) return false
    Object.assign(image, { [field]: before[at] })
    return true
  })
  return { past: ledThere.reverse(), future: without(future, () => false) }
}

/** What undo or redo will lay over the images, read before it happens. */
export function decisionsAhead(action: UnknownAction, state: Pick<Undoable, 'history' | 'images'>): readonly Decided[] {
  const { past, future } = state.history
  const step = undo.match(action) ? past[lastSeen(past, state)] : future[firstSeen(future, state)]
  return step ? decisionsOf(step.changes(), undo.match(action) ? 'before' : 'after') : []
}

/** Of photographs that are gone nobody would see what is undone: their steps wait, in case they come back. */
const isSeen = ({ changes }: Step, { images }: Pick<Undoable, 'images'>) =>
  changes().some(({ ids }) => ids.some(id => recordOf(images.images, id)))
const lastSeen = (steps: readonly Step[], state: Pick<Undoable, 'images'>) =>
  steps.findLastIndex(step => isSeen(step, state))
const firstSeen = (steps: readonly Step[], state: Pick<Undoable, 'images'>) =>
  steps.findIndex(step => isSeen(step, state))

const decisionsOf = remember((changes: readonly Change[], side: 'before' | 'after'): readonly Decided[] => {
  const decided = new Map<string, Decided>()
  for (const { field, ids, [side]: values } of changes)
    for (let at = 0; at < ids.length; at++) {
      const id = ids[at]!
      const decision = decided.get(id) ?? { id }
      decided.set(id, Object.assign(decision, { [field]: values[at] }))
    }
  return [...decided.values()]
})

/** Whether anything is other than before. */
const decides = ({ images }: Undoable, update: readonly Decided[]) =>
  update.some(decision => {
    const image = recordOf(images.images, decision.id)
    return image && !isDecided(image, decision)
  })

function note<State extends Undoable>(state: State, next: State): State {
  const step = { changes: changesBetween(state.images.images, next.images.images), view: viewOf(state) }
  return { ...next, history: { past: [...next.history.past, step].slice(-LONGEST), future: [] } }
}

function changesBetween(before: Records<Asset>, after: Records<Asset>): Changes {
  let states: [Records<Asset>, Records<Asset>] | undefined = [before, after]
  let changes: readonly Change[] = []
  return () => {
    if (states) changes = compare(...states)
    states = undefined // thousands of former images would stay in memory
    return changes
  }
}

function compare(before: Records<Asset>, after: Records<Asset>): readonly Change[] {
  const changes: Record<Field, Change> = Object.fromEntries(
    undoableFields.map(field => [field, { field, ids: [], before: [], after: [] }]),
  ) as never
  eachChanged(before, after, (old, now) => {
    for (const field of undoableFields) {
      if (isSameDecision(field, old, now)) continue
      changes[field].ids.push(old.id)
      changes[field].before.push(old[field])
      changes[field].after.push(now[field])
    }
  })
  return Object.values(changes).filter(({ ids }) => ids.length)
}

function takeBack<State extends Undoable>(state: State): State {
  const { past, future } = state.history
  const at = lastSeen(past, state)
  const step = past[at]
  if (!step) return state
  const undone = { ...step, view: viewOf(state) }
  return restored(state, decisionsOf(step.changes(), 'before'), step.view, {
    past: past.toSpliced(at, 1),
    future: [undone, ...future],
  })
}

function bringBack<State extends Undoable>(state: State): State {
  const { past, future } = state.history
  const at = firstSeen(future, state)
  const step = future[at]
  if (!step) return state
  const redone = { ...step, view: viewOf(state) }
  return restored(state, decisionsOf(step.changes(), 'after'), step.view, {
    past: [...past, redone],
    future: future.toSpliced(at, 1),
  })
}

const isComparing = ({ modals }: Undoable) => !!modals && selectIsSurveyModeOpen({ modals })

/** What is compared is not selected: undo brings back the one that was looked at. */
function viewOf(state: Undoable): View {
  const { preferences, viewer, zoom, images } = state
  const { filters, savedFilters, filtersOpen, sortKey, sortDirection, sortOption } = images
  return {
    preferences,
    viewer: isComparing(state) ? { ...viewer, selectedImageIds: selectionAround(viewer.activeImageId, []) } : viewer,
    zoom,
    shown: { filters, savedFilters, filtersOpen, sortKey, sortDirection, sortOption },
  }
}

function restored<State extends Undoable>(
  state: State,
  decided: readonly Decided[],
  { preferences, viewer, zoom, shown }: View,
  history: History,
): State {
  const images = decideImages(state.images.images, decided)
  if (isComparing(state)) return { ...state, images: { ...state.images, images }, history } // it stays as it is
  return {
    ...state,
    images: { ...state.images, ...shown, images },
    preferences: { ...state.preferences, ...looks(preferences) },
    zoom,
    history,
    // a copy of files goes on, whatever is undone, and no scene is sorted under the photographer's eyes
    viewer: { ...viewer, fileTransfer: state.viewer.fileTransfer, unsortedScene: state.viewer.unsortedScene },
  }
}

/**
 * Preferences that go back with a star: how photographs look. No undo changes what the next key does, what the account
 * shares or how shoots to come are treated; nor how wide the faces stand beside the photograph, which would jump.
 */
const looks = (preferences: Preferences) => ({
  assessments: preferences.assessments,
  canvas: preferences.canvas,
  filmstrip: preferences.filmstrip,
  grid: preferences.grid,
  loupeViewThumbnails: preferences.loupeViewThumbnails,
  scenesViewSortOrder: preferences.scenesViewSortOrder,
  theme: preferences.theme,
})
