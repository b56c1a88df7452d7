/*
 * Lays a transparent button over the whole close-up and a badge with a pin in its corner. One
 * label serves as the accessible name of the button and as the text that the badge slides out on
 * hover.
 */
import type { MouseEvent } from 'react'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { Badge } from './Badge.tsx'

interface ElementTileProps {
  /**
   * If false, the label says that this is the centre of the photograph.
   */
  isKeyElement: boolean
  onClick?: (event: MouseEvent<HTMLElement>) => void
}

/** The overlay on the close-up of a photograph without faces. */
export function ElementTile({ isKeyElement, onClick }: ElementTileProps) {
  const { t } = useTranslation()
  const label = t(isKeyElement ? 'closeUps.badge.keyElement' : 'closeUps.badge.imageCenter')
  return (
    <div data-testid="close-up-element" className="group/tile absolute inset-0">
      <button
        type="button"
        tabIndex={-1}
        aria-label={label}
        className="size-full cursor-zoom-in border-2 border-transparent hover:border-satansHeart"
        onClick={onClick}
      />
      <div className="absolute bottom-1 left-1">
        <Badge indicator={<LocationPinIcon />} label={label} />
      </div>
    </div>
  )
}

/**
 * The strokes use currentColor, so the pin takes the text colour that Badge chooses to contrast
 * with its square.
 */
const LocationPinIcon = () => (
  <svg width="12" height="15" viewBox="0 0 12 15" fill="none" stroke="currentColor" aria-hidden="true">
    <path d="M6 14.300Q.5 8.500.5 5.700a5.500 5.200 0 0 1 11 0Q11.500 8.500 6 14.300Z" />
    <circle cx="6" cy="5.500" r="2.500" />
  </svg>
)
