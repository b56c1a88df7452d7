import { useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { selectCanvasColour } from '../../commands/select.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../../filters/select.ts'
import { cn } from '../../ui/cn.ts'
import { contrastTextColour } from '../../ui/contrastTextColour.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { missingImagePicture } from '../../ui/pictures/missingImagePicture.ts'
import { decodeOrder } from '../model/decodeWindows.ts'
import type { Asset } from '../model/image.ts'
import { previews, stage } from '../pictures/stage.ts'
import { useHasNoPicture } from './useHasNoPicture.ts'

const depth = { ahead: 16, behind: 8 }

/** The large picture, and those that must lie ready around it. */
export function MainPicture() {
  const canvas = useRef<HTMLCanvasElement>(null)
  const images = useSelector(selectDisplayedImages)
  const index = useSelector(selectActiveImageIndex)
  const travel = useRef<{ from: number | null; to: number | null }>({ from: null, to: null })

  const ground = useSelector(selectCanvasColour)

  useLayoutEffect(() => stage.setGround(ground), [ground])
  useLayoutEffect(() => stage.attach(canvas.current!), [])
  useLayoutEffect(() => {
    const active = index === null ? null : (images.at(index) ?? null)
    stage.show(active)
    if (index === null) return
    if (index !== travel.current.to) travel.current = { from: travel.current.to, to: index }
    const order = decodeOrder(index, travel.current.from, images.length, depth)
    previews.prepare(order.map(at => images.at(at)).filter((image): image is Asset => !!image))
  }, [images, index])

  const active = index === null ? undefined : images.at(index)
  return (
    <>
      <canvas ref={canvas} data-testid="main-panel-image" className="absolute inset-0 size-full" />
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
