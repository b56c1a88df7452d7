import { cn } from '../../ui/cn.ts'
import type { ColorLabel, Rating } from '../model/image.ts'

const colours: Record<ColorLabel, string> = {
  Red: 'bg-voltorb',
  Yellow: 'bg-abra',
  Green: 'bg-metapod',
  Blue: 'bg-gyarados',
  Purple: 'bg-rattata',
}

/** The stars and the colour that an image has; quiet dots stand for the stars that it has not. */
export function Stars({
  rating,
  color,
  size = 'small',
}: {
  rating: Rating | null
  color: ColorLabel | null
  size?: 'small' | 'large'
}) {
  return (
    <span
      className={cn(
        'flex items-center rounded-full leading-none',
        size === 'small' ? 'gap-[3px] px-[6px] text-11' : 'gap-[6px] px-[10px] text-18',
        color && ['text-white', colours[color]],
      )}
      role="img"
      aria-label={`${rating ?? 0} / 5`}
    >
      {[1, 2, 3, 4, 5].map(star => (
        <span key={star} className={star <= (rating ?? 0) ? '' : 'opacity-40'}>
          {star <= (rating ?? 0) ? '★' : '·'}
        </span>
      ))}
    </span>
  )
}
