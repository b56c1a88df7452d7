/*
 * Wraps a reducer so that decisions about images can be undone and redone. After a change of image
 * metadata it compares the images before and after, and files the differences as a step together
 * with the view state from before the action. Undo and redo never reach the wrapped reducer: they
 * move a step between `past` and `future` and lay its fields over the present images. At each move
 * the step swaps its stored view state for the present one, so that the opposite move can return
 * to it.
 */
import { createAction, isAnyOf, type UnknownAction } from '@reduxjs/toolkit'
import type { Preferences } from '../commands/model/preferences.ts'
import { closeProject } from '../projects/state.ts'
import { type ImagesState, imagesMetadataChanged } from '../viewer/images.ts'
import { changedDecisions, decideImages } from '../viewer/model/changes.ts'
import type { Decided } from '../viewer/model/image.ts'
import type { ViewerState, ZoomSlice } from '../viewer/state.ts'
import { imagesDeleted, projectActivated } from './actions.ts'
import { recordOf } from './records.ts'

/**
 * Undo takes back what the photographer decided about images, and with it what they changed since in filters, order,
 * selection, zoom and preferences. What the engine found meanwhile stays.
 */
export interface History {
  /**
   * Oldest first: undo takes the last one. In `future` the step that redo takes next comes first.
   */
  past: readonly Step[]
  future: readonly Step[]
}
interface Step {
  /** The decided fields of the changed images, before and after. */
  before: readonly Decided[]
  /**
   * Runs parallel to `before`: the same index means the same image and the same fields.
   */
  after: readonly Decided[]
  /**
   * One side only: the view state that the next move of this step puts back. While the step lies
   * in `past` that is the state before the decision, in `future` the state just before the undo.
   */
  surroundings: Surroundings
}
type Surroundings = Pick<Undoable, 'preferences' | 'viewer' | 'zoom'> & { shown: Partial<ImagesState> }

export interface Undoable {
  images: ImagesState
  preferences: Preferences
  viewer: ViewerState
  zoom: ZoomSlice
  history: History
}

export const undo = createAction('history/undo')
export const redo = createAction('history/redo')
export const clearHistory = createAction('history/clear')

/**
 * Most steps kept. The fiftieth decision pushes out the oldest step.
 */
const LONGEST = 49
/**
 * Shared, so that a comparison by identity shows whether the history is already empty and no new
 * state is needed.
 */
const none: History = { past: [], future: [] }
/** A step of another project, or for images that are gone, would bring back what no longer exists. */
const ends = isAnyOf(clearHistory, projectActivated, closeProject, imagesDeleted)

/**
 * Only gives the slice its initial value. `withHistory` makes the changes from outside, because a
 * step needs several slices at once.
 */
export const historyReducer = (history: History = none): History => history

export function withHistory<State extends Undoable>(
  reduce: (state: State | undefined, action: UnknownAction) => State,
) {
  return (state: State | undefined, action: UnknownAction): State => {
    if (state && undo.match(action)) return takeBack(state)
    if (state && redo.match(action)) return bringBack(state)
    const next = reduce(state, action)
    if (ends(action)) return next.history === none ? next : { ...next, history: none }
    return state && imagesMetadataChanged.match(action) ? note(state, next, action.payload.update) : next
  }
}

/** What undo or redo will lay over the images, read before it happens. */
export function decisionsAhead(action: UnknownAction, { past, future }: History): readonly Decided[] {
  // Must be read before the action is dispatched, since the move shifts the step to the other
  // list. Any action but undo is answered as redo. Without a step the list is empty.
  return (undo.match(action) ? past.at(-1)?.before : future[0]?.after) ?? []
}

function note<State extends Undoable>(state: State, next: State, update: readonly Decided[]): State {
  // The same object means that no image changed, which spares the loop over the update.
  if (next.images.images === state.images.images) return next
  const before: Decided[] = []
  const after: Decided[] = []
  for (const { id } of update) {
    const old = recordOf(state.images.images, id)
    const now = recordOf(next.images.images, id)
    if (!old || !now || old === now) continue
    const changed = changedDecisions(old, now)
    // An image can be a new object although no decided field differs. It gets no entry, and an
    // update made only of such images adds no step.
    if (!changed.length) continue
    before.push(pick(old, changed))
    after.push(pick(now, changed))
  }
  if (!before.length) return next
  const step = { before, after, surroundings: surroundingsOf(state) }
  // A new decision empties `future`: its steps were recorded against decisions that no longer
  // hold.
  return { ...next, history: { past: [...next.history.past, step].slice(-LONGEST), future: [] } }
}

/**
 * With steps A and B in `past`, undo leaves A there and puts B first in `future`. Without a step
 * the same state object is returned.
 */
function takeBack<State extends Undoable>(state: State): State {
  const { past, future } = state.history
  const step = past.at(-1)
  if (!step) return state
  const undone = { ...step, surroundings: surroundingsOf(state) }
  return restored(state, step.before, step.surroundings, { past: past.slice(0, -1), future: [undone, ...future] })
}

/**
 * Needs no limit of its own: undo and redo only move steps, so both lists together never exceed
 * LONGEST.
 */
function bringBack<State extends Undoable>(state: State): State {
  const { past, future } = state.history
  const [step, ...later] = future
  if (!step) return state
  const redone = { ...step, surroundings: surroundingsOf(state) }
  return restored(state, step.after, step.surroundings, { past: [...past, redone], future: later })
}

function surroundingsOf({ preferences, viewer, zoom, images }: Undoable): Surroundings {
  const { filters, savedFilters, filtersOpen, sortKey, sortDirection, sortOption } = images
  return {
    preferences,
    viewer,
    zoom,
    shown: { filters, savedFilters, filtersOpen, sortKey, sortDirection, sortOption },
  }
}

function restored<State extends Undoable>(
  state: State,
  decided: readonly Decided[],
  { preferences, viewer, zoom, shown }: Surroundings,
  history: History,
): State {
  // The order of the spreads matters: present images state first, then the stored filters and
  // sorting, then the images with the decisions laid over them. Other fields of the slice keep
  // their present values.
  const images = { ...state.images, ...shown, images: decideImages(state.images.images, decided) }
  // a copy of files goes on, whatever is undone
  return {
    ...state,
    images,
    preferences,
    zoom,
    history,
    viewer: { ...viewer, fileTransfer: state.viewer.fileTransfer },
  }
}

/**
 * A field whose value is undefined still gets its key, so the step records that it was unset.
 */
const pick = (image: Decided, fields: readonly (keyof Decided)[]): Decided =>
  Object.fromEntries([['id', image.id], ...fields.map(field => [field, image[field]])]) as unknown as Decided
