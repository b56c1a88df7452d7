import { ZoomIn } from 'lucide-react'
import { memo } from 'react'

/** Shows whether the picture is zoomed in or shown whole. */
export const ZoomIcon = memo(function ZoomIcon({ active }: { active: boolean }) {
  return <ZoomIn size={18} strokeWidth={active ? 2 : 1.5} fill={active ? 'currentColor' : 'none'} fillOpacity={0.25} />
})
