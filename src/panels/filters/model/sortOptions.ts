export const offeredSortOptions = ['sceneRank', 'captureTime', 'captureTimeReverse', 'filename'] as const
export type SortOption = (typeof offeredSortOptions)[number]

/** An order that gets a button is wanted at once; one that loses it gives way to the first that stays. */
export function toggledSortOptions(visible: readonly string[], option: SortOption, current: string) {
  if (!visible.includes(option)) return { visible: [...visible, option], current: option }
  const others = visible.filter(other => other !== option)
  return { visible: others, current: current === option ? others[0]! : current }
}
