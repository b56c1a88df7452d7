import { appStore } from '../../core/store.ts'
import { selectAllImages } from '../../images/select.ts'
import { checkFirstPassSceneRanks } from './sceneRanks.ts'

const LOOKS_EVERY_MS = 2000

let stop: (() => void) | undefined

export const rankTools = {
  fppCheck() {
    const found = checkFirstPassSceneRanks(selectAllImages(appStore.getState()))
    if (!found.length) console.log('Rurev Uzuv scene ranks: consistent')
    else {
      console.warn(`Rurev Uzuv scene ranks: ${found.length} scene(s) inconsistent`)
      console.table(found)
    }
    return found
  },
  fppWatch() {
    if (stop) return console.log('Rurev Uzuv scene rank watch: already running')
    stop = watch()
    console.log('Rurev Uzuv scene rank watch: started — dt.fppUnwatch() to stop')
  },
  fppUnwatch() {
    console.log(`Rurev Uzuv scene rank watch: ${stop ? 'stopped' : 'not running'}`)
    stop?.()
    stop = undefined
  },
}

/** Checks all photographs when the page is idle, and reports each issue only once. */
function watch(): () => void {
  let previous = new Map<string, string>()
  let seen: unknown
  const look = () => {
    const { images } = appStore.getState().images
    if (images === seen) return
    seen = images
    const found = checkFirstPassSceneRanks(selectAllImages(appStore.getState()))
    const now = new Map(found.map(scene => [scene.sceneId, JSON.stringify(scene)]))
    for (const { sceneId, issues, graded, images, ranks } of found)
      if (previous.get(sceneId) !== now.get(sceneId))
        console.warn(
          `Rurev Uzuv scene ${sceneId}: ${issues.join(', ')} — ${graded} of ${images} graded, ranks ${ranks}`,
        )
    previous = now
  }
  const timer = setInterval(() => requestIdleCallback(look, { timeout: 3000 }), LOOKS_EVERY_MS)
  return () => clearInterval(timer)
}
