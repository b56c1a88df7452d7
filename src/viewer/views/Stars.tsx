import type { Asset, ColorLabel } from '../../images/model/image.ts'
import { useIsUnsaved } from '../../images/unsaved.ts'
import { cn } from '../../ui/cn.ts'
import { useUiHost } from '../../ui/host.tsx'
import { StarIcon } from '../../ui/ratings/StarIcon.tsx'

const grounds: Record<ColorLabel, string> = {
  Red: 'bg-voltorb',
  Yellow: 'bg-abra',
  Green: 'bg-metapod',
  Blue: 'bg-gyarados',
  Purple: 'bg-rattata',
}

interface StarsProps {
  image: Pick<Asset, 'id' | 'rating' | 'color'>
  large?: boolean
  /** On the ground of the active image, which is dark in the light theme and light in the dark one. */
  isActive?: boolean
}

/**
 * The stars of an image on its colour label; pale ones stand for those that it has not. They are full once they are
 * safe: a moment later than the key, and before the eye can tell.
 */
export function Stars({ image: { id, rating, color }, large, isActive = false }: StarsProps) {
  const isUnsaved = useIsUnsaved(id)
  const isDark = useUiHost().useTheme() === 'dark'
  const isLight = color ? color !== 'Yellow' : isDark !== isActive
  return (
    <span
      role="img"
      aria-label={`${rating ?? 0} / 5`}
      aria-busy={isUnsaved}
      className={cn(
        'inline-flex items-center rounded-full',
        isUnsaved && 'opacity-60',
        large ? 'gap-[2px] px-2 py-[4px]' : 'gap-px px-[5px] py-[3px]',
        color ? grounds[color] : large && 'bg-ballBearing dark:bg-kahu',
      )}
    >
      {[1, 2, 3, 4, 5].map(star => (
        <StarIcon key={star} size={large ? 12 : 8} light={isLight} opacity={star <= (rating ?? 0) ? 1 : 0.25} />
      ))}
    </span>
  )
}
