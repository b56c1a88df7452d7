import { rm } from 'node:fs/promises'
import { profileStored } from '../pictures/draw.ts'
import { ADOBE_RGB } from '../pictures/read/adobeRgb.ts'
import { renewCover } from '../records/previews.ts'
import type { Project } from '../records/projects.ts'
import { tellPicture } from './analyse.ts'
import type { ShotMetadata } from './shots.ts'
import type { Tools } from './stage.ts'

/** Corrects pictures of photographs in Adobe RGB that were stored as if they were in sRGB, which makes them pale. */
export async function renewColours(engine: Tools, project: Project, shots: ShotMetadata[]): Promise<void> {
  const pale = shots.filter(({ isKnown, isStoredPale }) => isKnown && isStoredPale)
  for (const { id } of pale) {
    const { preview, thumb, faces } = engine.previews.files(project.id, id)
    for (const file of [preview, thumb]) await profileStored(file, ADOBE_RGB)
    await rm(faces, { recursive: true, force: true }) // cut again from the preview
    tellPicture(engine, id, Date.now())
  }
  if (pale.length) await renewCover(engine, project)
}
