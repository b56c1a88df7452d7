/** The number of images that each level of preset needs. */
interface LevelMinimums {
  starter: number
  standard: number
  master: number
}
export type StyleLevel = keyof LevelMinimums

/** Returns a preset's level and the way to the next one. Any trained preset is at least a starter. */
export function styleLevelInfo(count: number, minimums: LevelMinimums) {
  const level: StyleLevel = count >= minimums.master ? 'master' : count >= minimums.standard ? 'standard' : 'starter'
  const next = ({ starter: 'standard', standard: 'master', master: null } as const)[level]
  return { level, minImagesAdded: minimums[level], next, countToLevelUp: next ? minimums[next] - count : 0 }
}
