import { request } from '../clients/engine/request.ts'
import { engineEventStreamState } from '../clients/engine/streamState.ts'
import { onceReleased } from '../core/heldKey.ts'
import { createKeyedRequestQueue } from '../core/keyedRequestQueue.ts'
import { log } from '../core/log.ts'
import { memoize } from '../core/memoize.ts'
import { observe } from '../core/observe.ts'
import type { AppStore, RootState } from '../core/store.ts'
import type { Asset, Rotation } from '../images/model/image.ts'
import { hasAssessments, hasFaces, selectActiveImage, selectImage } from '../images/select.ts'
import { byImportance, type Face, parseFaceList, turnFace } from './model/faces.ts'
import { setImageFaces } from './state.ts'

/**
 * Returns the faces found in a photograph, or undefined if the engine cannot answer now. If the engine rejects the
 * request, there are none.
 */
export async function getImageFaces(imageId: string, includeAssessments: boolean): Promise<Face[] | undefined> {
  const include = includeAssessments ? 'focus,eyes,mouth,looking_down,main_subject' : undefined
  const { data, error } = await request('listFaces', { params: { asset: imageId }, query: { include } })
  if (error) return (error.status ?? 0) < 500 ? [] : undefined
  try {
    return parseFaceList(imageId, data)
  } catch (problem) {
    log.error('The faces of a photograph could not be read', String(problem))
    return []
  }
}

/** Holds faces as they are in the stored picture, so that turning a photograph needs no new request. */
const queue = createKeyedRequestQueue(({ imageId, areAssessed }: FacesOf) => getImageFaces(imageId, areAssessed), {
  atOnce: 1,
  remembered: 100,
})
interface FacesOf {
  imageId: string
  resolutionKey: number
  areAssessed: boolean
}
const facesOf = ({ id, resolutionKey }: Asset, areAssessed: boolean): FacesOf => ({
  imageId: id,
  resolutionKey,
  areAssessed,
})
const known = (image: Asset): readonly Face[] | null =>
  queue.getCached(facesOf(image, true)) ?? queue.getCached(facesOf(image, false))

/** Returns the faces in the photograph as shown, or null while they are loading. */
export function peekImageFaces(image: Asset): readonly Face[] | null {
  const faces = known(image)
  return faces ? rotateFaces(faces, image.rotation ?? 0) : hasFaces(image) ? null : nobody
}
const nobody: readonly Face[] = []

const listeners = new Set<() => void>()
/** Calls the listener when `peekImageFaces` may return something new. */
export function onFaces(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** Requests the faces of these photographs one after the other. Drops earlier requests that have not been sent. */
export function fetchImageFaces(images: readonly Asset[], arrived?: (imageId: string) => void): void {
  queue.cancel(() => true)
  for (const image of images.filter(hasFaces))
    void queue.request(facesOf(image, hasAssessments(image))).then(faces => {
      if (!faces) return
      arrived?.(image.id)
      for (const listener of [...listeners]) listener()
    })
}

/**
 * Keeps the faces of the active image in the store, and preloads those of the photographs around it. Requests none for
 * photographs that a held key only passes.
 */
export function activeImageFacesWorkflow(store: AppStore, selectNearby: (state: RootState) => readonly Asset[]): void {
  observe(store, selectActiveKey, () => {
    keep()
    onceReleased(ask)
  })
  engineEventStreamState.subscribe(ask) // requests failed while the engine was away

  function ask(): void {
    const state = store.getState()
    const active = selectActiveImage(state)
    if (active)
      fetchImageFaces([active, ...selectNearby(state)], id => id === store.getState().viewer.activeImageId && keep())
  }

  function keep(): void {
    const state = store.getState()
    const active = selectActiveImage(state)
    if (!active) return
    const faces = known(active)
    const { activeImageFaces } = state.detectedElements
    if (faces && faces !== activeImageFaces?.faces) store.dispatch(setImageFaces({ imageId: active.id, faces }))
    else if (!faces && !hasFaces(active) && activeImageFaces) store.dispatch(setImageFaces(null))
  }
}

const selectActiveKey = (state: RootState) => {
  const image = selectActiveImage(state)
  return image && `${image.id} ${image.resolutionKey} ${hasFaces(image)} ${hasAssessments(image)}`
}

// ------------------------------------------------------------------------------------------- selectors

const turned = new WeakMap<readonly Face[], { rotation: Rotation; faces: readonly Face[] }>()
function rotateFaces(stored: readonly Face[], rotation: Rotation): readonly Face[] {
  const last = turned.get(stored)
  if (last?.rotation === rotation) return last.faces
  const faces = rotation ? stored.map(face => turnFace(face, rotation)) : stored
  turned.set(stored, { rotation, faces })
  return faces
}

/** Returns the faces in the active image as shown, or null while they are unknown. */
export function selectActiveImageFaces(state: RootState): readonly Face[] | null {
  const found = state.detectedElements.activeImageFaces
  const image = selectActiveImage(state)
  return image && found?.imageId === image.id ? rotateFaces(found.faces, image.rotation ?? 0) : null
}

/** Returns the faces of the previous photograph until those of the active image arrive. */
export function selectLastKnownFaces(state: RootState): readonly Face[] {
  const found = state.detectedElements.activeImageFaces
  return found ? rotateFaces(found.faces, selectImage(state, found.imageId)?.rotation ?? 0) : nobody
}

const foreground = memoize((faces: readonly Face[] | null) => faces?.filter(face => !face.isBackground) ?? null)
const background = memoize((faces: readonly Face[] | null) => faces?.filter(face => face.isBackground))
const ranked = memoize((faces: readonly Face[] | null) => faces && byImportance(faces))

export const selectForegroundFaces = (state: RootState) => foreground(selectActiveImageFaces(state))
export const selectBackgroundFaces = (state: RootState) => background(selectActiveImageFaces(state))
export const selectForegroundFacesByImportance = (state: RootState) => ranked(selectForegroundFaces(state))
/** Returns the face of the person whom the photograph is about. */
export const selectKeySubjectFace = (state: RootState) => selectForegroundFacesByImportance(state)?.[0] ?? null
