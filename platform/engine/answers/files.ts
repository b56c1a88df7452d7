import { readdir, rm } from 'node:fs/promises'
import { basename, dirname, extname, isAbsolute, join, normalize, sep } from 'node:path'
import { list, resource, text } from '../check.ts'
import { type Answer, type FileResource, RAW_EXTENSIONS, SCAN_PROBLEMS } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { asAsset, asScene, filesOf, findImage, fullPath, type ImageRow, pathBelow } from '../images.ts'
import { copyWhole, renameFiles } from '../moves.ts'
import { newId, type Project } from '../projects.ts'
import { Refusal } from '../refusal.ts'
import { type Answers, plainId, Reply } from '../router.ts'
import { groupFiles, typesOnDisk } from '../scan/folder.ts'
import { isFolder } from '../scan/stage.ts'
import { inTurn } from '../turns.ts'

type Deletion = Answer<'deleteAsset'>

interface Renaming {
  image: ImageRow
  project: Project
  path: string
}

/** The photographer's own files: listed, and moved, renamed or deleted only when asked to. */
export function answerFiles(engine: Engine): Answers {
  const { database, drives, duplicates, events, previews, projects, workshop } = engine
  const folderOf = (image: ImageRow) => projects.get(image.project).attributes.path
  /** Moves under way; false: stop after the image in hand. */
  const goingOn = new Map<string, boolean>()

  return {
    async listFiles({ body, query }) {
      const images = list(body.data, 'data').flatMap(({ id }) => findImage(database, plainId(text(id, 'id'))) ?? [])
      const known = query?._check ? await onDisk(images) : images
      return { data: known.flatMap(image => filesOf(folderOf(image), image).map(file => asFile(image, file))) }
    },

    deleteAsset({ params, query }) {
      const image = findImage(database, params.asset)
      if (!image) throw new Refusal(404, 'This image does not exist')
      return inTurn(image.project, () => deleteImage(image.id, !!query?._trash))
    },

    renameAssets({ body }) {
      const wanted = list(body.data, 'data').map(given => {
        const { id, attributes } = resource(given)
        return { id: plainId(text(id, 'id')), destination: fullPathOf(attributes.path) }
      })
      const first = wanted[0] && findImage(database, wanted[0].id)
      if (!wanted[0]) return
      if (!first) throw new Refusal(404, 'This image does not exist')
      return inTurn(first.project, () => rename(wanted.map(planRenaming)))
    },

    moveOrCopyAssets({ params, body }) {
      const project = projects.get(params.project)
      const { request_id, is_copy, asset_ids_destinations } = resource(body.data).attributes
      const request = text(request_id, 'request_id')
      const wanted = Object.entries(asset_ids_destinations ?? {}).map(
        ([id, destination]) => [id, fullPathOf(destination)] as const,
      )
      goingOn.set(request, true)
      void transfer(project, request, is_copy === true, wanted).finally(() => goingOn.delete(request))
    },
    cancelMoveOrCopy({ params }) {
      if (goingOn.has(params.request)) goingOn.set(params.request, false)
    },
  }

  /** Other programs add side files, and their work has to stay with the photograph. */
  async function onDisk(images: ImageRow[]): Promise<ImageRow[]> {
    const typesOf = typesOnDisk()
    const paths = images.map(image => fullPath(folderOf(image), image.path))
    return await Promise.all(
      images.map(async (image, at) => ({ ...image, types: JSON.stringify(await typesOf(paths[at]!)) })),
    )
  }

  /** Other renamings may just have come to an end: what lies where is read when it is this one's turn. */
  function planRenaming({ id, destination }: { id: string; destination: string }): Renaming {
    const image = findImage(database, id)
    if (!image) throw new Refusal(404, 'This image does not exist')
    const project = projects.get(image.project)
    const path = pathBelow(project.attributes.path, destination)
    if (path.startsWith('.')) throw new Refusal(400, 'Images cannot go there', { detail: destination })
    return { image, project, path }
  }

  async function deleteImage(id: string, withFiles: boolean): Promise<Reply<Deletion>> {
    const image = findImage(database, id)
    if (!image) throw new Refusal(404, 'This image does not exist')
    if (!withFiles) {
      await forget(image)
      return new Reply(204)
    }
    const folder = folderOf(image)
    const files = filesOf(folder, (await onDisk([image]))[0]!)
    if (!files.length) {
      if (!(await isFolder(folder))) throw new Refusal(409, SCAN_PROBLEMS.folderAway, { id })
      // Should they only be elsewhere, what was decided about them is still needed.
      await takeOff(image, () => database.run('update images set gone = 1 where id = ?', id))
      return new Reply(204)
    }
    const deleted: FileResource[] = []
    const failed: { type: string; error: unknown }[] = []
    for (const file of files) {
      const { path, type } = asFile(image, file).attributes
      try {
        if ((await drives.holding(path))?.attributes.internal === false) await rm(path)
        else await workshop.beside('moveToTrash', path)
        deleted.push(asFile(image, file))
      } catch (error) {
        console.error('A file could not be deleted:', path, error)
        failed.push({ type, error })
      }
    }
    if (failed.length) {
      const errors = failed.map(({ type, error }) => ({
        id: image.id,
        title: 'Not deleted',
        detail: String(error),
        meta: { type },
      }))
      return new Reply(409, { data: null, errors })
    }
    await forget(image)
    return new Reply(200, { data: null, included: deleted })
  }

  async function forget(image: ImageRow): Promise<void> {
    await takeOff(image, () => database.run('delete from images where id = ?', image.id))
    await previews.forget(image.project, image.id)
  }

  /** Off the list of images. */
  async function takeOff(image: ImageRow, work: () => void): Promise<void> {
    duplicates.leave(image.project, image.id)
    work()
    const project = projects.get(image.project)
    if (!image.gone) projects.change(project, { asset_count: Math.max(0, project.attributes.asset_count - 1) })
    await previews.forgetCover(image.project)
  }

  async function rename(renamings: Renaming[]): Promise<void> {
    checkNames(renamings)
    const images = await onDisk(renamings.map(({ image }) => image))
    if (images.some(image => image.types === '[]')) throw new Refusal(409, 'Files of these images are missing')
    const files = renamings.flatMap(({ project, path }, at) => filesTo(project.attributes.path, images[at]!, path))
    const taken = await nameTaken(files)
    if (taken) throw new Refusal(409, 'Another file has this name', { detail: taken })
    try {
      await renameFiles(database, {
        images: renamings.map(({ path }, at) => ({ id: images[at]!.id, path, types: images[at]!.types })),
        files,
      })
    } catch (error) {
      throw new Refusal(409, 'The files could not be renamed', { detail: String(error) })
    }
  }

  /** Two images under one name would become one at the next scan. */
  function checkNames(renamings: Renaming[]): void {
    const ids = new Set(renamings.map(({ image }) => image.id))
    const names = new Set<string>()
    for (const { project, path } of renamings) {
      const name = `${project.id} ${path.toLowerCase()}`
      const taken = database.all<{ id: string }>(
        'select id from images where project = ? and path = ? and gone = 0',
        project.id,
        path,
      )
      if (names.has(name) || taken.some(({ id }) => !ids.has(id)))
        throw new Refusal(409, 'Two images would have the same name', { detail: path })
      names.add(name)
    }
  }

  async function transfer(
    project: Project,
    request_id: string,
    isCopy: boolean,
    wanted: (readonly [string, string])[],
  ) {
    const copied: Record<string, string> = {}
    const moved: string[] = []
    const failed: Record<string, string> = {}
    for (const [id, destination] of wanted) {
      if (!goingOn.get(request_id)) break
      try {
        const done = await inTurn(project.id, () => transferImage(project, plainId(id), isCopy, destination))
        if (isCopy) copied[id] = done
        else moved.push(id)
      } catch (error) {
        console.error('An image could not be moved or copied:', error)
        failed[id] = error instanceof Error ? error.message : String(error)
      }
      const completed = moved.length + Object.keys(copied).length
      const attributes = { request_id, completed, failed: Object.keys(failed).length, total: wanted.length }
      events.send('movecopy_progress', { data: { type: 'movecopy', id: request_id, attributes } })
    }
    const copies = Object.keys(copied).length
    if (copies) projects.change(project, { asset_count: project.attributes.asset_count + copies })
    events.send('movecopy_complete', {
      data: { type: 'movecopy', id: request_id, attributes: { copied, moved, failed } },
    })
  }

  /** Gives the id of the image at its new place. */
  async function transferImage(project: Project, id: string, isCopy: boolean, destination: string): Promise<string> {
    const known = findImage(database, id)
    if (known?.project !== project.id) throw new Error('This image is not in the project')
    const folder = project.attributes.path
    if (!isCopy && fullPath(folder, known.path) === destination) return id
    const [image] = (await onDisk([known])) as [ImageRow]
    if (image.types === '[]') throw new Error('The files of this image are missing')
    const path = pathBelow(folder, await freeName(destination))
    if (isCopy) return await copyImage(project, image, path)
    await renameFiles(database, {
      images: [{ id, path, types: image.types }],
      files: filesTo(folder, image, path),
    })
    return id
  }

  /** The copy is an image of its own, with all that is known and decided about the first. */
  async function copyImage(project: Project, image: ImageRow, path: string): Promise<string> {
    const made: string[] = []
    try {
      for (const { from, to } of filesTo(project.attributes.path, image, path)) {
        await copyWhole(from, to)
        made.push(to)
      }
    } catch (error) {
      await Promise.all(made.map(file => rm(file, { force: true })))
      throw error
    }
    const id = newId()
    const [own, former] = [previews.files(project.id, id), previews.files(project.id, image.id)]
    for (const kind of ['preview', 'thumb'] as const) await copyWhole(former[kind], own[kind]).catch(() => {}) // made again when asked for
    database.change(() => {
      const copy = { ...findImage(database, image.id)!, id, path, types: image.types }
      const columns = Object.keys(copy)
      database.run(
        `insert into images (${columns.join(', ')}) values (${columns.map(() => '?').join(', ')})`,
        ...Object.values(copy),
      )
      database.run(
        `insert into faces (id, image, position, face, descriptor, person)
          select lower(hex(randomblob(16))), ?, position, face, descriptor, person from faces where image = ?`,
        id,
        image.id,
      )
    })
    const relationships = { project: { data: { type: 'project', id: project.id } } }
    events.send('project_asset_added', {
      data: { ...asAsset(findImage(database, id)!, project.attributes.path), relationships },
      included: [asScene(findImage(database, id)!) ?? []].flat(),
    })
    return id
  }
}

/**
 * A file that lies under one of the new names and stays there: with another extension too, it would belong to the
 * photograph from then on, as the side file of one that has gone does.
 */
async function nameTaken(files: { from: string; to: string }[]): Promise<string | undefined> {
  const plain = (path: string) => path.toLowerCase()
  const nameOf = (file: string) => plain(file.slice(0, -extname(file).length))
  const leaving = new Set(files.map(({ from }) => plain(from)))
  const wanted = new Set(files.map(({ to }) => nameOf(to)))
  for (const folder of new Set(files.map(({ to }) => dirname(to))))
    for (const { path, types } of groupFiles(await readdir(folder).catch(() => [])))
      for (const file of types.map(type => join(folder, `${path}.${type}`)))
        if (wanted.has(nameOf(file)) && !leaving.has(plain(file))) return file
  return undefined
}

/** The path as it is, or with _1, _2 … where the folder already holds an image of that name. */
async function freeName(path: string): Promise<string> {
  const names = await readdir(dirname(path)).catch((): string[] => [])
  const taken = new Set(groupFiles(names).map(shot => shot.path.toLowerCase()))
  const name = basename(path)
  for (let number = 0; ; number++) {
    const free = number ? `${name}_${number}` : name
    if (!taken.has(free.toLowerCase())) return join(dirname(path), free)
  }
}

function filesTo(folder: string, image: ImageRow, path: string): { from: string; to: string }[] {
  const target = filesOf(folder, { ...image, path })
  return filesOf(folder, image).map((file, at) => ({ from: file.path, to: target[at]!.path }))
}

function fullPathOf(given: unknown): string {
  const path = text(given, 'path')
  if (!isAbsolute(path) || path.split(/[/\\]/).includes('..'))
    throw new Refusal(400, 'This is not the full path of an image', { detail: path })
  // Hidden files are no photographs: the next scan would miss it.
  const name = path.endsWith('/') || path.endsWith(sep) ? '' : basename(path)
  if (!name.trim() || name.startsWith('.')) throw new Refusal(400, 'Images cannot get this name', { detail: path })
  return normalize(path)
}

function asFile(image: ImageRow, { type, path }: { type: string; path: string }): FileResource {
  const extension = type.toUpperCase()
  const kind = { JPG: 'JPEG', HEIF: 'HEIC', HIF: 'HEIC' }[extension] ?? extension
  return {
    type: 'file',
    id: `${image.id}.${type}`,
    attributes: { path, type: RAW_EXTENSIONS.includes(extension) ? 'RAW' : kind },
    relationships: { asset: { data: { type: 'asset', id: image.id } } },
  }
}
