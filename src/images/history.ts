import { createAction, isAnyOf, type UnknownAction } from '@reduxjs/toolkit'
import { closeProject, projectActivated } from '../core/actions.ts'
import { memoize } from '../core/memoize.ts'
import { eachChanged, type Records, recordOf } from '../core/records.ts'
import type { Preferences } from '../preferences/model/preferences.ts'
import { type Modals, selectIsSurveyModeOpen } from '../ui/modal/state.ts'
import { type ImagesState, imagesMetadataChanged } from './images.ts'
import { decideImages, isDecided, isSameDecision } from './model/changes.ts'
import { type Asset, type ImageDecision, undoableFields } from './model/image.ts'
import { selectionAround } from './model/selection.ts'
import type { ViewerState, ZoomSlice } from './viewer.ts'

declare module '../core/store.ts' {
  interface RootState {
    history: History
  }
}

/**
 * Undo takes back a decision about images, together with the later changes of filters, order, selection, zoom and
 * looks. What the engine found meanwhile stays.
 */
interface History {
  past: readonly Step[]
  future: readonly Step[]
}
interface Step {
  changes: Changes
  view: View
}
/**
 * Returns the changes. They are compared only at the first call: for thousands of images that takes longer than showing
 * a star may.
 */
type Changes = () => readonly Change[]
/** One field of many images, as three lists: thousands of small records would slow down every later step. */
interface Change {
  field: Field
  ids: string[]
  before: Asset[Field][]
  after: Asset[Field][]
}
type Field = (typeof undoableFields)[number]
/** The filters, order, selection, zoom and looks before a step. */
type View = Pick<Undoable, 'preferences' | 'viewer' | 'zoom'> & { shown: Partial<ImagesState> }

interface Undoable {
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
/** Shows the engine's values again for images whose decisions it has refused. */
export const refusedImagesRead = createAction<{ projectId: string; ids: readonly string[] }>(
  'history/refusedImagesRead',
)

const LONGEST = 49
const none: History = { past: [], future: [] }
/**
 * These actions clear the history: steps of another project would bring back images that no longer exist. Steps of
 * deleted images do no harm.
 */
const clearsHistory = isAnyOf(clearUndoHistory, projectActivated, closeProject)

export const historyReducer = (history: History = none): History => history

export function withHistory<State extends Undoable>(
  reduce: (state: State | undefined, action: UnknownAction) => State,
) {
  return (state: State | undefined, action: UnknownAction): State => {
    if (state && undo.match(action)) return undoStep(state)
    if (state && redo.match(action)) return redoStep(state)
    const next = reduce(state, action)
    if (clearsHistory(action)) return next.history === none ? next : { ...next, history: none }
    if (refusedImagesRead.match(action) && action.payload.projectId === next.images.projectId)
      return { ...next, history: withoutRefused(next.history, new Set(action.payload.ids), next.images.images) }
    return state && imagesMetadataChanged.match(action) && changesAnything(state, action.payload.update)
      ? addStep(state, next)
      : next
  }
}

/**
 * Removes refused decisions from the history: they were never saved, so no undo may bring them back. For the refused
 * images, only the steps that led to their present values stay.
 */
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

/** Returns the decisions that an undo or redo action is about to apply to the images. */
export function decisionsAhead(
  action: UnknownAction,
  state: Pick<Undoable, 'history' | 'images'>,
): readonly ImageDecision[] {
  const { past, future } = state.history
  const step = undo.match(action) ? past[lastUndoable(past, state)] : future[firstRedoable(future, state)]
  return step ? decisionsOf(step.changes(), undo.match(action) ? 'before' : 'after') : []
}

/**
 * Whether any photograph of a step still exists. Undo skips steps of deleted photographs, because nobody would see a
 * change, but keeps them in case the photographs come back.
 */
const hasExistingImage = ({ changes }: Step, { images }: Pick<Undoable, 'images'>) =>
  changes().some(({ ids }) => ids.some(id => recordOf(images.images, id)))
const lastUndoable = (steps: readonly Step[], state: Pick<Undoable, 'images'>) =>
  steps.findLastIndex(step => hasExistingImage(step, state))
const firstRedoable = (steps: readonly Step[], state: Pick<Undoable, 'images'>) =>
  steps.findIndex(step => hasExistingImage(step, state))

const decisionsOf = memoize((changes: readonly Change[], side: 'before' | 'after'): readonly ImageDecision[] => {
  const decided = new Map<string, ImageDecision>()
  for (const { field, ids, [side]: values } of changes)
    for (let at = 0; at < ids.length; at++) {
      const id = ids[at]!
      const decision = decided.get(id) ?? { id }
      decided.set(id, Object.assign(decision, { [field]: values[at] }))
    }
  return [...decided.values()]
})

/** Whether a decision changes anything. */
const changesAnything = ({ images }: Undoable, update: readonly ImageDecision[]) =>
  update.some(decision => {
    const image = recordOf(images.images, decision.id)
    return image && !isDecided(image, decision)
  })

function addStep<State extends Undoable>(state: State, next: State): State {
  const step = { changes: changesBetween(state.images.images, next.images.images), view: viewOf(state) }
  return { ...next, history: { past: [...next.history.past, step].slice(-LONGEST), future: [] } }
}

function changesBetween(before: Records<Asset>, after: Records<Asset>): Changes {
  let states: [Records<Asset>, Records<Asset>] | undefined = [before, after]
  let changes: readonly Change[] = []
  return () => {
    if (states) changes = compare(...states)
    states = undefined // else thousands of former images would stay in memory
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

function undoStep<State extends Undoable>(state: State): State {
  const { past, future } = state.history
  const at = lastUndoable(past, state)
  const step = past[at]
  if (!step) return state
  const undone = { ...step, view: viewOf(state) }
  return restored(state, decisionsOf(step.changes(), 'before'), step.view, {
    past: past.toSpliced(at, 1),
    future: [undone, ...future],
  })
}

function redoStep<State extends Undoable>(state: State): State {
  const { past, future } = state.history
  const at = firstRedoable(future, state)
  const step = future[at]
  if (!step) return state
  const redone = { ...step, view: viewOf(state) }
  return restored(state, decisionsOf(step.changes(), 'after'), step.view, {
    past: [...past, redone],
    future: future.toSpliced(at, 1),
  })
}

const isComparing = ({ modals }: Undoable) => !!modals && selectIsSurveyModeOpen({ modals })

/** Returns the view as undo restores it. Compared images are not selected, so only the active one is kept. */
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
  decided: readonly ImageDecision[],
  { preferences, viewer, zoom, shown }: View,
  history: History,
): State {
  const images = decideImages(state.images.images, decided)
  if (isComparing(state)) return { ...state, images: { ...state.images, images }, history } // comparing goes on
  return {
    ...state,
    images: { ...state.images, ...shown, images },
    preferences: { ...state.preferences, ...lookPreferences(preferences) },
    zoom,
    history,
    // undo neither stops a running copy of files nor sorts a scene while the photographer looks at it
    viewer: { ...viewer, fileTransfer: state.viewer.fileTransfer, unsortedScene: state.viewer.unsortedScene },
  }
}

/**
 * Returns the preferences that undo restores: how photographs look. It never changes what the next key does, what the
 * account shares or how future shoots are treated; nor the width of the faces beside the photograph, which would jump.
 */
const lookPreferences = (preferences: Preferences) => ({
  assessments: preferences.assessments,
  canvas: preferences.canvas,
  filmstrip: preferences.filmstrip,
  grid: preferences.grid,
  loupeViewThumbnails: preferences.loupeViewThumbnails,
  scenesViewSortOrder: preferences.scenesViewSortOrder,
  theme: preferences.theme,
})
