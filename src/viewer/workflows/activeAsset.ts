import { isAnyOf } from '@reduxjs/toolkit'
import { closeProject, projectActivated } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { selectVisibleImages } from '../../filters/select.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { createSpeedometer, imagesAhead } from '../model/travel.ts'

const INTERVAL_MS = 200

export interface ActiveAsset {
  projectId: string
  assetId: string
  /** The images that the photographer reaches next, nearest first. */
  windowAssetIds: string[]
  /** Requests can overtake each other, so the engine follows the one with the highest number. */
  seq: number
}

/** Tells the engine where the photographer is, so that it works on what comes next. */
export function activeAssetListener(send: (asset: ActiveAsset) => unknown): void {
  const classifyNavigationSpeed = createSpeedometer()
  const push = createActiveAssetPush(send)
  listen({
    actionCreator: setActiveImageId,
    effect({ payload }, { getState, getOriginalState }) {
      const state = getState()
      const { projectId } = state.images
      // includes images that the scenes view leaves out until their scene is found
      const images = selectVisibleImages(state)
      const index = images.indexOf(payload.value ?? '')
      if (!projectId || !payload.value || index < 0) return
      const before = images.indexOf(getOriginalState().viewer.activeImageId ?? '')
      const previousIndex = before < 0 ? null : before
      const speed = classifyNavigationSpeed(index, previousIndex, Date.now())
      push({
        projectId,
        assetId: payload.value,
        windowAssetIds: imagesAhead(images, index, previousIndex, speed),
      })
    },
  })
  listen({ matcher: isAnyOf(projectActivated, closeProject), effect: () => push.cancel() })
}

/** Returns a function that sends at most one update in 200 ms: the first one at once, and then the latest. */
function createActiveAssetPush(send: (asset: ActiveAsset) => unknown) {
  let seq = 0
  let waiting: Omit<ActiveAsset, 'seq'> | undefined
  let pause: ReturnType<typeof setTimeout> | undefined

  const push = (asset: Omit<ActiveAsset, 'seq'>) => {
    waiting = asset
    if (!pause) next()
  }
  push.cancel = () => {
    waiting = undefined
  }
  return push

  function next(): void {
    pause = undefined
    if (!waiting) return
    send({ ...waiting, seq: ++seq })
    waiting = undefined
    pause = setTimeout(next, INTERVAL_MS)
  }
}
