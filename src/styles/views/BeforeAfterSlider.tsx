/*
 * Lays the picture from before over the one from after and clips it at a line, so that it shows
 * only to the left of the line. One state value, `pointed`, holds the line's place while the
 * pointer or the range input moves it. Leaving with the pointer or losing focus sets it to null,
 * and the line returns to `startOffset`.
 */
import { type PointerEvent, useState } from 'react'
import { cn } from '../../ui/cn.ts'

interface BeforeAfterSliderProps {
  beforeImageUrl: string
  afterImageUrl: string
  /** The visible part of the first picture at rest, in percent. */
  startOffset?: number
  /** With a label, the slider also takes the arrow keys. */
  label?: string
  className?: string
}

/**
 * Both pictures share these classes, so their details lie exactly on top of each other.
 */
const picture = 'pointer-events-none absolute inset-0 size-full object-cover object-[center_40%]'

/** Compares a photograph before and after its development. The pointer moves the line between the two. */
export function BeforeAfterSlider({
  beforeImageUrl,
  afterImageUrl,
  startOffset = 0,
  label,
  className,
}: BeforeAfterSliderProps) {
  const [pointed, setPointed] = useState<number | null>(null)
  // `??` keeps a pointed 0, the left edge. A value of 30 clips 70% from the right.
  const shown = pointed ?? startOffset
  // With equal addresses a single picture is drawn, without line, input or pointer handling.
  const isComparison = beforeImageUrl !== afterImageUrl

  function follow({ currentTarget, clientX }: PointerEvent<HTMLElement>) {
    // `naturalWidth` is 0 until a picture has loaded, so the line stays put until both can be
    // seen.
    const areLoaded = [...currentTarget.querySelectorAll('img')].every(({ naturalWidth }) => naturalWidth)
    const { left, width } = currentTarget.getBoundingClientRect()
    // For a left edge of 100, a width of 400 and a pointer at 300 this gives 50. A width of 0 is
    // left out because it can't be divided by.
    if (areLoaded && width) setPointed(Math.min(100, Math.max(0, ((clientX - left) / width) * 100)))
  }
  // Only the way back to rest is animated. While following, a transition would make the line lag
  // behind the pointer.
  const isResting = pointed === null && 'transition-[clip-path,left,opacity] duration-150 ease-out'
  return (
    <div
      data-private=""
      onPointerMove={isComparison ? follow : undefined}
      onPointerLeave={() => setPointed(null)}
      className={cn(
        'relative size-full overflow-hidden has-focus-visible:ring-2 has-focus-visible:ring-pukeko',
        className,
      )}
    >
      <img src={afterImageUrl} alt="" className={picture} />
      {isComparison && (
        <>
          <img
            src={beforeImageUrl}
            alt=""
            className={cn(picture, isResting)}
            style={{ clipPath: `inset(0 ${100 - shown}% 0 0)` }}
          />
          <span
            className={cn('pointer-events-none absolute inset-y-0 w-px bg-white/80', !shown && 'opacity-0', isResting)}
            style={{ left: `${shown}%` }}
          />
          {label && (
            <input
              type="range"
              aria-label={label}
              value={shown}
              step={10}
              onChange={event => setPointed(event.target.valueAsNumber)}
              onBlur={() => setPointed(null)}
              className="sr-only"
            />
          )}
        </>
      )}
    </div>
  )
}
