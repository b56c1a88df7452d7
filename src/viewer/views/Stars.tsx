import { cn } from '../../ui/cn.ts'
import { StarIcon } from '../../ui/ratings/StarIcon.tsx'
import type { ColorLabel, Rating } from '../model/image.ts'

const grounds: Record<ColorLabel, string> = {
  Red: 'bg-voltorb',
  Yellow: 'bg-abra',
  Green: 'bg-metapod',
  Blue: 'bg-gyarados',
  Purple: 'bg-rattata',
}

interface StarsProps {
  rating: Rating | null
  color: ColorLabel | null
  large?: boolean
  /** On a dark ground. */
  light?: boolean
}

/** The stars of an image on its colour label; pale ones stand for those that it has not. */
export function Stars({ rating, color, large, light }: StarsProps) {
  const isLight = color ? color !== 'Yellow' : light
  return (
    <span
      role="img"
      aria-label={`${rating ?? 0} / 5`}
      className={cn(
        'inline-flex items-center rounded-full',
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
