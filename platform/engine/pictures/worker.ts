import sharp from 'sharp'
import { analyse } from './find/analyse.ts'
import { makeQuickPicture } from './pictures.ts'
import { toNoPicture } from './read/problem.ts'
import type { PictureJob, PictureSource } from './types.ts'

// Photographs are worked on side by side, each on one core.
sharp.concurrency(1)
sharp.cache(false)

export const analysePicture = (job: PictureJob) => analyse(job).catch(toNoPicture)
export const quickPicture = ({ source, size }: { source: PictureSource; size: number }) =>
  makeQuickPicture(source, size)
