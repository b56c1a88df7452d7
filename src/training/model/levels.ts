/** How many images make which level of preset. */
export interface LevelMinimums {
  starter: number
  standard: number
  master: number
}
export type StyleLevel = keyof LevelMinimums

/** Even the least one that has been trained is a starter. */
export function styleLevelInfo(count: number, minimums: LevelMinimums) {
  const level: StyleLevel = count >= minimums.master ? 'master' : count >= minimums.standard ? 'standard' : 'starter'
  const next = ({ starter: 'standard', standard: 'master', master: null } as const)[level]
  return { level, minImagesAdded: minimums[level], next, countToLevelUp: next ? minimums[next] - count : 0 }
}
