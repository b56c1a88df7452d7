// What threads beside the main one do.

export { tidy } from '../database.ts'
export { groupProject, highlightsOf } from './grouping.ts'
export { readShots } from './shots.ts'
