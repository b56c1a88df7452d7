/*
 * Labels a thumbnail with its place among all photographs, in colours that follow a single state
 * derived from two flags.
 */
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'

export type ThumbnailState = 'active' | 'selected' | 'unselected'
/**
 * Active takes precedence, so a photograph that is both active and selected gets the active look.
 */
export const thumbnailStateOf = (isActive: boolean, isSelected: boolean): ThumbnailState =>
  isActive ? 'active' : isSelected ? 'selected' : 'unselected'

interface ThumbnailIndexBadgeProps {
  imageDisplayIndex: number
  imageCount: number
  thumbnailState: ThumbnailState
}

/**
 * The Record type makes the compiler demand a look for every state that is added.
 */
const looks: Record<ThumbnailState, string> = {
  active: 'bg-stealthBomber text-arcticFox dark:bg-arcticFox dark:text-stealthBomber',
  selected: 'bg-gumboot text-arcticFox',
  unselected: 'bg-cinderBlock text-gumboot',
}

/** Where a photograph stands among all, in a corner of its thumbnail. */
export function ThumbnailIndexBadge({ imageDisplayIndex, imageCount, thumbnailState }: ThumbnailIndexBadgeProps) {
  // Badges that are not active fade and grow in when they first appear; the active one is there at
  // once.
  return (
    <span
      className={cn(
        'absolute top-0 left-0 origin-top-left rounded-br-3 px-1 text-10 tabular-nums leading-[16px]',
        looks[thumbnailState],
        thumbnailState !== 'active' &&
          'transition duration-150 motion-reduce:transition-none starting:scale-95 starting:opacity-0',
      )}
    >
      <Message id="viewer.filmstrip.imageCount" values={{ imageDisplayIndex, imageCount }} />
    </span>
  )
}
