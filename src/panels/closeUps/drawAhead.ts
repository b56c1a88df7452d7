import { onFaces, peekImageFaces } from '../../assessments/faces.ts'
import { onceReleased } from '../../core/heldKey.ts'
import type { AppStore } from '../../core/store.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import { closeUps, stage } from '../../pictures/stage.ts'
import { selectAddStyleForLargePicture } from '../../styles/select.ts'
import { sceneNeighbours } from '../../viewer/model/decodeWindows.ts'
import { closeUpsOf, selectCloselyInStyle, selectIsHotPointAllowed } from './closeUpsOf.ts'

/** The nearest photographs come first, then the next scene. */
const offsets = [0, 1, -1, 2, -2, 3, -3]

/**
 * Prepares the close-ups that the photographer will see next. The large pictures come first, and photographs that a
 * held key passes are left out. Returns a function that stops it.
 */
export function drawAhead({ getState, subscribe }: AppStore): () => void {
  let callOff = () => {}
  let last: unknown[] = []
  function draw(): void {
    callOff()
    callOff = onceReleased(() => {
      const state = getState()
      const images = selectDisplayedImages(state)
      const index = selectActiveImageIndex(state)
      if (index === null) return closeUps.prepare([])
      const places = [...offsets.map(offset => index + offset), ...sceneNeighbours(images, index, null).slice(0, 1)]
      const wanted = [...new Set(places)].flatMap(place => {
        const image = place < 0 ? undefined : images.at(place)
        const picture = image && selectCloselyInStyle(state, image)
        return (picture && closeUpsOf(picture, peekImageFaces(picture), selectIsHotPointAllowed(state))?.picture) ?? []
      })
      closeUps.prepare(stage.isAwaiting ? wanted.slice(0, 1) : wanted)
    })
  }
  function drawIfOther(): void {
    const state = getState()
    const now = [
      selectDisplayedImages(state),
      selectActiveImageIndex(state),
      selectAddStyleForLargePicture(state),
      stage.isAwaiting,
    ]
    if (now.every((value, at) => value === last[at])) return
    last = now
    draw()
  }
  closeUps.allow({ loads: 2 })
  drawIfOther()
  const ends = [subscribe(drawIfOther), stage.onChange(drawIfOther), onFaces(draw)]
  return () => {
    callOff()
    for (const end of ends) end()
    closeUps.prepare([])
  }
}
