import { analysePicture, quickPicture } from '../pictures/pictures.ts'
import type { PictureJob, PictureSource } from '../pictures/types.ts'

export type Task = { analyse: PictureJob } | { quick: PictureSource; size: number }

/** What a worker thread does for the workshop. */
export default function work(task: Task) {
  return 'analyse' in task ? analysePicture(task.analyse) : quickPicture(task.quick, task.size)
}
