import { findChanged } from './changedPhotographs.ts'
import { copyFiles } from './copying.ts'
import { deleteFiles, findFiles, findLeft } from './deleting.ts'
import { findPlaces } from './places.ts'
import { moveFiles, notesOfMoved, planMoves } from './renaming.ts'

/** The functions that can be run in the file worker. */
export const fileWorkerTasks = {
  copyFiles,
  deleteFiles,
  findChanged,
  findFiles,
  findLeft,
  findPlaces,
  moveFiles,
  notesOfMoved,
  planMoves,
}
export type FileWorkerTasks = typeof fileWorkerTasks
