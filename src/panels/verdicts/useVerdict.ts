import { useSelector } from 'react-redux'
import { effectiveFirstPassPlusAssessment, isInHighlightScene } from '../../assessments/model/highlights.ts'
import { selectShootHighlightSets } from '../../assessments/select/highlights.ts'
import type { RootState } from '../../core/store.ts'
import { selectSceneMetadataById } from '../../filters/scenes.ts'
import type { Asset } from '../../images/model/image.ts'

/** Returns the verdict on an image as all views show it, and the size of its scene. */
export function useVerdict(image: Asset) {
  const highlights = useSelector(selectShootHighlightSets)
  const scene = useSelector((state: RootState) =>
    image.sceneId === undefined ? undefined : selectSceneMetadataById(state).get(image.sceneId),
  )
  return {
    /** Undefined while the finer verdicts are turned off. */
    type: image.firstPassPlusResult && effectiveFirstPassPlusAssessment(image, highlights),
    isInHighlightScene: isInHighlightScene(image, highlights),
    scene,
  }
}
