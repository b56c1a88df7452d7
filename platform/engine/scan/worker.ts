import { analysePicture, quickPicture } from '../pictures/pictures.ts'
import type { PictureJob, PictureSource } from '../pictures/types.ts'
import { groupProject } from './grouping.ts'

export type Task =
  { analyse: PictureJob } | { quick: PictureSource; size: number } | { group: { database: string; project: string } }

/** What a worker thread does for the workshop. */
export default function work(task: Task) {
  if ('analyse' in task) return analysePicture(task.analyse)
  if ('quick' in task) return quickPicture(task.quick, task.size)
  return groupProject(task.group.database, task.group.project)
}
