import { useLayoutEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectActiveImage } from '../../images/select.ts'
import { stage } from '../../pictures/stage.ts'

/**
 * A place for the large picture. The place that was mounted last shows it. When that one is removed, the former one
 * shows it again.
 */
export function StagePlace({ className }: { className?: string }) {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => stage.attach(place.current!), [])
  const name = useSelector((state: RootState) => selectActiveImage(state)?.filename)
  return <div ref={place} className={className} {...(name && { role: 'img', 'aria-label': name })} />
}
