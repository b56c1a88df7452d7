import { findImage, fullPath, pathBelow } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import type { Tools } from '../scan/stage.ts'
import { inTurn } from '../turns.ts'
import { copyImage } from './copying.ts'
import { freeName, onDisk } from './hand/onDisk.ts'
import { renameFiles } from './renaming.ts'

export interface Transfer {
  /** Of the request. */
  id: string
  isCopy: boolean
  wanted: { id: string; destination: string }[]
  goesOn: () => boolean
}

/** Moves or copies images one after another, and tells how far it is. Taken names are never given again. */
export async function transferImages(tools: Tools, project: Project, { id, isCopy, wanted, goesOn }: Transfer) {
  const copied: Record<string, string> = {}
  const moved: string[] = []
  const failed: Record<string, string> = {}
  for (const { id: image, destination } of wanted) {
    if (!goesOn()) break
    try {
      const done = await inTurn(project.id, () => transferImage(tools, project, image, isCopy, destination))
      if (isCopy) copied[image] = done
      else moved.push(image)
    } catch (error) {
      console.error('An image could not be moved or copied:', error)
      failed[image] = error instanceof Error ? error.message : String(error)
    }
    const completed = moved.length + Object.keys(copied).length
    const attributes = { request_id: id, completed, failed: Object.keys(failed).length, total: wanted.length }
    tools.events.send('movecopy_progress', { data: { type: 'movecopy', id, attributes } })
  }
  tools.events.send('movecopy_complete', { data: { type: 'movecopy', id, attributes: { copied, moved, failed } } })
}

/** Gives the id of the image at its new place. */
async function transferImage(tools: Tools, project: Project, id: string, isCopy: boolean, destination: string) {
  const { database } = tools
  const folder = project.attributes.path
  const known = findImage(database, id)
  if (known?.project !== project.id) throw new Error('This image is not in the project')
  const from = fullPath(folder, known.path)
  if (!isCopy && from === destination) return id
  const { types, besides } = await onDisk()(from)
  if (!types.length) throw new Error('The files of this image are missing')
  const path = pathBelow(folder, await freeName(destination))
  if (isCopy) {
    const all = { image: id, from: known.path, path, types: [...types, ...besides] }
    return await copyImage(tools, project, all)
  }
  const failure = await renameFiles(tools, { id: project.id, folder }, [{ id, from: known.path, path }])
  if (failure) throw new Error(failure.detail)
  return id
}
