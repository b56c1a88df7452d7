export const offeredSortOptions = ['sceneRank', 'captureTime', 'captureTimeReverse', 'filename'] as const
export type SortOption = (typeof offeredSortOptions)[number]

/**
 * Adds or removes the button of a sort option. A new option is selected at once. If the selected one is removed, the
 * first remaining option replaces it.
 */
export function toggledSortOptions(visible: readonly string[], option: SortOption, current: string) {
  if (!visible.includes(option)) return { visible: [...visible, option], current: option }
  const others = visible.filter(other => other !== option)
  return { visible: others, current: current === option ? others[0]! : current }
}
