import type { Asset } from '../../../images/model/image.ts'
import { cn } from '../../../ui/cn.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { DuplicateCountButton, useIsInStack } from '../../stacks/DuplicateCountButton.tsx'

interface ImageCountBadgeProps {
  image: Asset
  /** The first and the last number, starting at 1. A stack has one number for each of its images. */
  startIndex: number
  endIndex: number
  imageCount: number
  isActive: boolean
  isSelected: boolean
  isPointedAt: boolean
  /** Where the badge is, for usage events. */
  trigger: string
}

const looks = {
  active: 'bg-stealthBomber text-arcticFox dark:bg-arcticFox dark:text-stealthBomber',
  selected: 'bg-gumboot text-arcticFox',
  unselected: 'bg-cinderBlock text-gumboot',
}

/**
 * The number of a photograph in the corner of its thumbnail. For a near-duplicate, it includes the menu of its stack.
 */
export function ImageCountBadge(props: ImageCountBadgeProps) {
  const { image, startIndex, endIndex, imageCount, isActive, isSelected, isPointedAt, trigger } = props
  const isInStack = useIsInStack(image)
  const look = cn(
    'rounded-br-3 px-1 text-10 tabular-nums leading-[16px]',
    looks[isActive ? 'active' : isSelected ? 'selected' : 'unselected'],
  )
  const text =
    startIndex === endIndex ? (
      <Message id="viewer.filmstrip.imageCount" values={{ imageDisplayIndex: startIndex, imageCount }} />
    ) : (
      <Message id="viewer.filmstrip.imageCountDuplicateRange" values={{ startIndex, endIndex, imageCount }} />
    )
  if (isInStack)
    return (
      <DuplicateCountButton
        image={image}
        trigger={trigger}
        className="absolute top-0 left-0"
        buttonClassName={cn(look, 'hover:bg-stealthBomber hover:text-arcticFox')}
      >
        {(isActive || isSelected || isPointedAt) && <span>{text}</span>}
      </DuplicateCountButton>
    )
  if (!isActive && !isPointedAt) return null
  const appears =
    'transition-[opacity,scale] duration-150 motion-reduce:transition-none starting:scale-95 starting:opacity-0'
  return <span className={cn(look, 'absolute top-0 left-0 origin-top-left', !isActive && appears)}>{text}</span>
}
