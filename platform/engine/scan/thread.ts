// What threads beside the main one do.

export { tidy } from '../database.ts'
export { findDrives } from '../findDrives.ts'
export { compareInScene, groupProject, highlightsOf } from './grouping.ts'
export { hasGrown } from './growth.ts'
export { shootsLyingIn, whatLiesIn } from './recognise.ts'
export { readShots } from './shots.ts'
