import { lastNavigationTrigger, lastNavigationType } from '../../images/navigation.ts'
import type { Following } from '../../ui/lists/listView.ts'
import { sceneTransitionKeypresses } from '../../viewer/navigation.ts'

/** A photographer who jumps between scenes faster than this wants to get there, not to see the way. */
const HURRY_MS = 375

/** Returns how the lists move to the photograph that has become active. */
export function following(): Following {
  if (lastNavigationTrigger() === 'click') return 'stay'
  if (lastNavigationType() !== 'between_scenes') return 'jump'
  const { thisTransitionKeypress: last, lastTransitionKeypress: former } = sceneTransitionKeypresses
  return last !== null && former !== null && last - former < HURRY_MS ? 'jump' : 'glide'
}
