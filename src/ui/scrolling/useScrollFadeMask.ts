/*
 * Measures a list after each render, on scroll and on resize, and turns the result into a mask
 * style. The caller has to attach both scrollRef and onScroll to the same element.
 */
import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { fadeMask, readScrollEdges } from './fadeMask.ts'

/** Fades a scrolling list at the edges behind which there is more. */
export function useScrollFadeMask<Scroller extends HTMLElement = HTMLDivElement>() {
  const scrollRef = useRef<Scroller>(null)
  const [scrollEdges, setScrollEdges] = useState({ atTop: true, atBottom: true })

  const onScroll = () => {
    if (!scrollRef.current) return
    const next = readScrollEdges(scrollRef.current)
    // Keeping the old object lets React stop here; a new one each time would make the layout
    // effect render without end.
    setScrollEdges(edges => (edges.atTop === next.atTop && edges.atBottom === next.atBottom ? edges : next))
  }
  useLayoutEffect(onScroll) // the list may have grown
  useEffect(() => {
    window.addEventListener('resize', onScroll)
    return () => window.removeEventListener('resize', onScroll)
  })

  const mask = fadeMask(scrollEdges)
  const fadeMaskStyle: CSSProperties | undefined = mask ? { maskImage: mask, WebkitMaskImage: mask } : undefined
  return { scrollRef, onScroll, scrollEdges, fadeMaskStyle }
}
