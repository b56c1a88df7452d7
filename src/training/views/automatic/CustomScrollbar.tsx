/*
 * Draws a scroll thumb beside a natively scrolling div and keeps it in step with that div. One
 * measuring function reads the div's geometry and stores the thumb's height and top; it runs on
 * scrolling, on a resize of the div and when the children change.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { cn } from '../../../ui/cn.ts'

interface CustomScrollbarProps {
  alignLeft?: boolean
  lightThumb?: boolean
  className?: string
  contentClassName?: string
  children: ReactNode
}

const MARGIN = 4
const LEAST_HEIGHT = 20

/** Scrolls its content with a scrollbar of its own design. */
export function CustomScrollbar({
  alignLeft,
  lightThumb,
  className,
  contentClassName,
  children,
}: CustomScrollbarProps) {
  const content = useRef<HTMLDivElement>(null)
  const [thumb, setThumb] = useState<{ top: number; height: number } | null>(null)
  const measure = () => {
    const { clientHeight, scrollHeight, scrollTop } = content.current!
    // Content that fits needs no thumb, and leaving here keeps the divisor for the thumb's top
    // above zero.
    if (scrollHeight <= clientHeight) return setThumb(null)
    const way = clientHeight - 2 * MARGIN
    // With clientHeight 208 and scrollHeight 1000, way is 200 and the height 200 / 1000 * 200 =
    // 40. At scrollTop 396 of 792, the top is 0.5 * 160 + 4 = 84.
    const height = Math.max((way / scrollHeight) * way, LEAST_HEIGHT)
    setThumb({ height, top: (scrollTop / (scrollHeight - clientHeight)) * (way - height) + MARGIN })
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: it measures the page
  useEffect(() => {
    const observer = new ResizeObserver(measure)
    observer.observe(content.current!)
    return () => observer.disconnect()
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: new content changes the height
  useEffect(measure, [children])
  return (
    <div className={cn('custom-scrollbar-container', className)}>
      <div ref={content} onScroll={measure} className={cn('custom-scrollbar-content', contentClassName)}>
        {children}
      </div>
      {thumb && (
        <span
          style={thumb}
          className={cn('custom-scrollbar-thumb', alignLeft ? 'left' : 'right', lightThumb && 'bg-arcticFox/60')}
        />
      )}
    </div>
  )
}
