import { useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { isAnythingDue } from '../../core/afterPaint.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectCanvasColour } from '../../preferences/select.ts'
import { cn } from '../../ui/cn.ts'
import { contrastTextColour } from '../../ui/contrastTextColour.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { missingImagePicture } from '../../ui/pictures/missingImagePicture.ts'
import { decodeOrder, stepsAhead } from '../model/decodeWindows.ts'
import { previews, stage } from '../pictures/stage.ts'
import { StageCanvas } from './StageCanvas.tsx'
import { useHasNoPicture } from './useHasNoPicture.ts'
import { PanelZoomLayer } from './zoom/ZoomLayer.tsx'

const depth = { ahead: 16, behind: 8 }
/** Steps that follow each other faster are those of a key held down. */
const HELD_MS = 150

/** The large picture, and those that must lie ready around it. */
export function MainPicture() {
  const images = useSelector(selectDisplayedImages)
  const index = useSelector(selectActiveImageIndex)
  const ground = useSelector(selectCanvasColour)
  const travel = useRef<{ from: number | null; to: number | null; at: number }>({ from: null, to: null, at: 0 })

  useLayoutEffect(() => stage.setGround(ground), [ground])
  useLayoutEffect(() => () => stage.prepare([]), []) // whatever comes next needs the engine
  useLayoutEffect(() => {
    const active = index === null ? null : (images.at(index) ?? null)
    // When a key has drawn the next picture already, the store follows in a moment: the former must not flash up.
    if (!isAnythingDue() || stage.shown === active?.id) stage.follow(active)
    if (index === null) return
    const isHeld = index !== travel.current.to && performance.now() - travel.current.at < HELD_MS
    if (index !== travel.current.to) travel.current = { from: travel.current.to, to: index, at: performance.now() }
    const imagesAt = (order: number[]) => order.map(at => images.at(at)).filter((image): image is Asset => !!image)
    const wanted = imagesAt(decodeOrder(index, travel.current.from, images.length, depth))
    const prepareAll = () => stage.prepare(wanted)
    if (!isHeld || !active) return prepareAll()
    // What is made now would come when it has passed: first what is still far enough, the rest after the last step.
    const farAhead = () => imagesAt(stepsAhead(index, travel.current.from, images.length, depth).reverse())
    stage.prepare(previews.get(active) ? wanted : farAhead(), { passing: true })
    const stopped = setTimeout(prepareAll, HELD_MS)
    return () => clearTimeout(stopped)
  }, [images, index])

  const active = index === null ? undefined : images.at(index)
  return (
    <>
      <StageCanvas className="absolute inset-0" />
      <PanelZoomLayer />
      {active && <MissingPicture image={active} />}
    </>
  )
}

function MissingPicture({ image }: { image: Asset }) {
  const isDark = contrastTextColour(useSelector(selectCanvasColour)) === 'arcticFox'
  if (!useHasNoPicture(previews, image)) return null
  return (
    <div
      className={cn(
        'absolute inset-0 flex flex-col items-center justify-center gap-5 text-14',
        isDark ? 'text-arcticFox' : 'text-stealthBomber',
      )}
    >
      <img src={missingImagePicture} alt="" className="w-[240px]" />
      <Message id="viewer.missingPicture" />
    </div>
  )
}
