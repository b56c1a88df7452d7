import { keepPlaces } from '../../core/columns.ts'

/** How the open project shows its groups of near-identical images: each as one, or all images beside each other. */
export interface DuplicateStacking {
  enabled: boolean
  mode: 'stack' | 'dont-stack'
  /** Groups opened one by one while the project is stacked. */
  expandedGroupIds: readonly string[]
}

export function isStackCollapsed(groupId: string, mode: DuplicateStacking['mode'], expandedIds: readonly string[]) {
  return mode === 'stack' && !expandedIds.includes(groupId)
}

export function isCollapsedDuplicateGroup(groupId: string | null | undefined, stacking: DuplicateStacking): boolean {
  return stacking.enabled && groupId != null && isStackCollapsed(groupId, stacking.mode, stacking.expandedGroupIds)
}

/** The collapsed stacks of the project, by place. */
export interface Stacks {
  /** The stack of an image, -1 for images that stand alone. */
  readonly of: Int32Array
  readonly count: number
  /** 1 for the image that stands for its group, 2 for another that does while it is looked at. */
  readonly isPrimary: Uint8Array
}

/** Leaves one image of each stack: its primary, else the first that is there. `chosen` can serve many calls. */
export function collapseDuplicateStacks(
  places: Uint32Array,
  stacks: Stacks | null,
  chosen = new Int32Array(stacks?.count ?? 0).fill(-1),
): Uint32Array {
  if (!stacks?.count) return places
  const { of, isPrimary } = stacks
  for (const place of places) {
    const stack = of[place]!
    if (stack >= 0 && (chosen[stack]! < 0 || isPrimary[place]! > isPrimary[chosen[stack]!]!)) chosen[stack] = place
  }
  const kept = keepPlaces(places, place => of[place]! < 0 || chosen[of[place]!] === place)
  for (const place of places) if (of[place]! >= 0) chosen[of[place]!] = -1
  return kept
}

/** The number of each shown image, from 1, and at last the next one: a stack takes as many as `filtered` has of it. */
export function indexStarts(shown: Uint32Array, filtered: Uint32Array, stacks: Stacks | null): Uint32Array {
  const sizes = new Uint32Array(stacks?.count ?? 0)
  if (stacks?.count) for (const place of filtered) if (stacks.of[place]! >= 0) sizes[stacks.of[place]!]!++
  const starts = new Uint32Array(shown.length + 1)
  starts[0] = 1
  for (let position = 0; position < shown.length; position++) {
    const stack = stacks?.count ? stacks.of[shown[position]!]! : -1
    starts[position + 1] = starts[position]! + (stack < 0 ? 1 : Math.max(sizes[stack]!, 1))
  }
  return starts
}
