// The functions that run in threads beside the main one.

export { findDrives } from '../drives/findDrives.ts'
export { readCaptureTimes } from '../pictures/read/captureTimes.ts'
export { findPhotographs } from '../prints/folder.ts'
export { tidy } from '../records/database.ts'
export { compareInScene, groupProject, highlightsOf, imagesByCapture, rankScenes } from './grouping.ts'
export { areBeingReplaced, hasGrown } from './growth.ts'
export { folderContents, shootsIn } from './recognise.ts'
export { noteListed, readShots } from './shots.ts'
export { copiedImages } from './takeOver.ts'
