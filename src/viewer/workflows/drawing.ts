import { dequal } from 'dequal'
import { listen } from '../../core/listeners.ts'
import type { AppStore } from '../../core/store.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { stage } from '../../pictures/stage.ts'
import { drawn } from '../state.ts'

/** The store hears what the stage has drawn: together with the photograph's name, never before it. */
export function drawingWorkflow({ dispatch, getState }: AppStore): void {
  const tell = () => {
    const { draw, viewer } = getState()
    const { room: mainPanelSize, loaded } = stage
    const loadedAsset = loaded?.imageId === viewer.activeImageId ? loaded : draw.loadedAsset
    const now = { mainPanelSize, loadedAsset }
    if (!dequal(now, { mainPanelSize: draw.mainPanelSize, loadedAsset: draw.loadedAsset })) dispatch(drawn(now))
  }
  stage.onChange(tell)
  listen({ actionCreator: setActiveImageId, effect: tell })
}
