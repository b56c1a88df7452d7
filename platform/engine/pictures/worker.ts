import * as developed from './develop.ts'
import { analyse } from './find/analyse.ts'
import { lightOf, type Seen } from './find/lightSeen.ts'
import { canRunModels } from './find/models.ts'
import { makeQuickPicture } from './quick.ts'
import { toNoPicture } from './read/problem.ts'
import type { NoPicture, PictureJob, PictureSource } from './types.ts'

export const canFindFaces = (_: null) => canRunModels()
export const analysePicture = (job: PictureJob) => analyse(job).catch(toNoPicture)
export const analyseDeveloped = (job: PictureJob) => developed.analyseDeveloped(job).catch(toNoPicture)
export const developPictures = (job: PictureJob) => developed.developPictures(job).catch(toNoPicture)
export const developFull = (source: PictureSource) => developed.developFull(source).catch(toNoPicture)
export const quickPicture = ({ source, size }: { source: PictureSource; size: number }) =>
  makeQuickPicture(source, size)
export async function measureLight(source: PictureSource): Promise<Seen | NoPicture> {
  const picture = await makeQuickPicture(source, 0)
  return picture.problem === undefined ? await lightOf(picture.jpeg).catch(toNoPicture) : picture
}
