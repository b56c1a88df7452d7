import { useEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { appStore } from '../../core/store.ts'
import { selectActiveImage, selectCloseUpsPanelMode } from '../../images/select.ts'
import { setCloseUpsPanelMode } from '../../viewer/panels.ts'

/** Returns from a magnified photograph to the faces when the scene changes. */
export function useSceneChange(): void {
  const image = useSelector(selectActiveImage)
  const former = useRef(image)
  useEffect(() => {
    const before = former.current
    former.current = image
    const isOtherScene = !!image && !!before && image.id !== before.id && image.sceneId !== before.sceneId
    if (isOtherScene && selectCloseUpsPanelMode(appStore.getState()) === 'pan')
      setCloseUpsPanelMode('elements', 'image_navigation')
  }, [image])
}
