/*
 * Draws a ring in the colour of the label and adds a fill when active; without a colour, a neutral
 * ring with a line through it takes its place.
 */
import type { ColorLabel } from '../../../platform/engine/contract.ts'
import { cn } from '../cn.ts'

const dots: Record<ColorLabel, { idle: string; active: string }> = {
  Red: { idle: 'border-voltorb', active: 'bg-voltorb' },
  Yellow: { idle: 'border-abra', active: 'bg-abra' },
  Green: { idle: 'border-metapod', active: 'bg-metapod' },
  Blue: { idle: 'border-gyarados', active: 'bg-gyarados' },
  Purple: { idle: 'border-rattata', active: 'bg-rattata' },
}

interface ColorLabelDotProps {
  /** Without a colour, the dot is crossed out. */
  color?: ColorLabel | null
  active?: boolean
}

/** A colour label among the filters. */
export function ColorLabelDot({ color, active = false }: ColorLabelDotProps) {
  const dot = color
    ? dots[color]
    : { idle: 'border-robotFriend', active: 'border-stealthBomber bg-stealthBomber dark:border-tyranus' }
  // Turning the whole dot by 45 degrees makes the upright line inside a diagonal; on a ring
  // without the line, the turn does not show.
  return (
    <span
      className={cn(
        'relative inline-flex size-4 shrink-0 -rotate-45 justify-center rounded-full border',
        dot.idle,
        active && dot.active,
      )}
    >
      {!color && <span className={cn('w-px', active ? 'bg-white' : 'bg-robotFriend')} />}
    </span>
  )
}
