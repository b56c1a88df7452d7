/*
 * Maps a tag state to its icon. Each icon picks a text colour for its active and inactive form and
 * hands its mark to a shared square, which uses that colour for the border, for the fill when
 * active, and for the mark when inactive.
 */
import type { ReactNode } from 'react'
import { cn } from '../cn.ts'

interface TagIconProps {
  /** Whether the icon is filled. */
  active?: boolean
}

export const RejectedTagIcon = ({ active }: TagIconProps) => (
  <TagIcon active={active} className={active ? 'text-rejected' : 'text-parasectHover'}>
    <path d="m4 4 6 6M10 4l-6 6" />
  </TagIcon>
)

export const TaggedTagIcon = ({ active }: TagIconProps) => (
  <TagIcon active={active} className={active ? 'text-tagged' : 'text-taggedHover'}>
    <path d="m3.6 7.3 2.4 2.4 4.4-5.2" />
  </TagIcon>
)

export const UntaggedTagIcon = ({ active }: TagIconProps) => (
  <TagIcon
    active={active}
    className={active ? 'text-gumboot dark:text-arcticFox' : 'text-cinderBlock dark:text-tyranus'}
  >
    <path d="m4 4 6 6" />
  </TagIcon>
)

/**
 * The keys are the accepted values of the tag state; a new state needs an entry here.
 */
const icons = { rejected: RejectedTagIcon, tagged: TaggedTagIcon, untagged: UntaggedTagIcon }

/** The icon of a tag. It is empty for any other state. */
export function TagStateIcon({ tagState, ...props }: TagIconProps & { tagState: string }) {
  // The own-key test keeps names that every object inherits, such as "toString", from being taken
  // for an icon.
  const Icon = Object.hasOwn(icons, tagState) ? icons[tagState as keyof typeof icons] : null
  return Icon && <Icon {...props} />
}

/**
 * On the filled square the mark changes colour, as it would vanish in its own. The border runs
 * along half units, so its 1 px line fits the 14 px box exactly.
 */
function TagIcon({ active, className, children }: TagIconProps & { className: string; children: ReactNode }) {
  return (
    <svg
      width="14"
      height="14"
      viewBox="0 0 14 14"
      fill="none"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={cn('shrink-0', className)}
      aria-hidden="true"
    >
      <rect
        x=".5"
        y=".5"
        width="13"
        height="13"
        rx="1"
        strokeWidth="1"
        stroke="currentColor"
        fill={active ? 'currentColor' : 'none'}
      />
      <g className={active ? 'stroke-white dark:stroke-tui' : 'stroke-current'}>{children}</g>
    </svg>
  )
}
