/*
 * Labels the loaded picture with its type, whether a style is shown, and its size in whole pixels.
 * It renders nothing until an asset has loaded.
 */
import { useSelector } from 'react-redux'
import { cn } from '../../ui/cn.ts'
import { selectLoadedAsset } from '../../viewer/select.ts'
import { shownStyleId } from '../../viewer/workflows/imageViewed.ts'

/** Shows which kind of picture is on the screen, and its size. */
export function ResolutionTierBadge({ className }: { className?: string }) {
  const loaded = useSelector(selectLoadedAsset)
  // Null is the value for no style, so any other id adds "styled" to the label.
  const isStyled = useSelector(shownStyleId) !== null
  if (!loaded) return null
  const { type, size } = loaded
  return (
    <span
      data-testid="resolution-tier-badge"
      className={cn('block w-max rounded-3 bg-black/70 px-2 py-1 text-11 text-arcticFox tabular-nums', className)}
    >
      {type.toUpperCase()} {isStyled && 'styled '}
      {Math.round(size.width)} × {Math.round(size.height)}
    </span>
  )
}
