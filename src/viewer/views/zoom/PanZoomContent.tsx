import type { ReactNode } from 'react'
import { cn } from '../../../ui/cn.ts'

interface PanZoomContentProps {
  /** The position of its top left corner, in pixels. */
  x: number
  y: number
  scale?: number
  isDragging?: boolean
  children?: ReactNode
}

/** Content that the mouse moves around in its container. */
export function PanZoomContent({ x, y, scale = 1, isDragging, children }: PanZoomContentProps) {
  return (
    <div className={cn('absolute inset-0', isDragging ? 'cursor-grabbing' : 'cursor-grab')}>
      <div
        className="absolute top-0 left-0 origin-top-left"
        style={{ transform: `translate(${x}px, ${y}px) scale(${scale})` }}
      >
        {children}
      </div>
    </div>
  )
}
