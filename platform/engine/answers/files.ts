/*
 * Handles requests that list, rename, move, copy or delete the files of images, or write side
 * files for them. Work that touches a project's files mostly goes through `inTurns` with the
 * projects around it, and looks at the disk or at `wait` only once its turn has come. Problems
 * with single images are collected and returned beside the results, so that one image does not
 * stop the others. Moves and copies outlive their request and share `goingOn` with the handler
 * that cancels them.
 */
import type { Answer } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { findChanged, stampOfFile, tellChanged } from '../files/changedPhotographs.ts'
import { deleteImages, forgetImages } from '../files/deleting.ts'
import { imageFileFinder } from '../files/fileWorker/imageFiles.ts'
import { fullPathOf } from '../files/paths.ts'
import { CHANGED } from '../files/problems.ts'
import { renameImages } from '../files/renameImages.ts'
import { asFile } from '../files/resource.ts'
import { transferImages } from '../files/transfer.ts'
import { DELETED, filesAt, filesOf, findImage, findImages, fullPath, typesOfOthers } from '../records/images.ts'
import { list, resource, text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import { type Answers, plainId, Reply, type Wait } from '../requests/router.ts'
import { inTurns } from '../turns.ts'

/** Lists the photographer's own files, and moves, renames or deletes them, but only when asked to. */
export function answerFiles(engine: Engine): Answers {
  const { database, projects, sideFiles } = engine
  /** Running moves. false stops a move after the current image. */
  const goingOn = new Map<string, boolean>()

  return {
    // Without `_check`, the answer comes from the database alone. With it, the files are looked up
    // on the disk, and images that have changed there are reported as errors instead.
    async listFiles({ body, query }) {
      const ids = idsOf(body.data)
      // A function and not a list, so that the rows can be read again with other columns after
      // waiting for the turn.
      const images = (columns = 'images.id, project, images.path, types') => findImages(database, ids, columns)
      const folderOf = ({ project }: { project: string }) => projects.get(project).attributes.path
      if (!query?._check)
        return { data: images().flatMap(image => filesOf(folderOf(image), image).map(file => asFile(image.id, file))) }
      const shoots = new Set(images('project').map(({ project }) => project))
      return await inTurns(
        [...shoots].flatMap(project => projects.around(project)),
        async () => {
          // Read only now, because work that had its turn earlier may have changed the paths or
          // stamps.
          const its = Map.groupBy(images('images.id, project, images.path, types, stamp'), ({ project }) => project)
          const changed = new Set<string>()
          for (const [project, some] of its)
            for (const id of await findChanged(
              engine,
              projects.get(project),
              some.map(({ id }) => id),
            ))
              changed.add(id)
          const findImageFiles = imageFileFinder()
          const others = typesOfOthers(database, ids)
          // A changed image gives no files here, only its entry in `errors` below. The promises
          // start together and are awaited in the reply, which keeps the order of the images
          // within each project.
          const files = [...its.values()].flat().map(async image => {
            if (changed.has(image.id)) return []
            const { types, besides } = await findImageFiles(fullPath(folderOf(image), image.path), others.get(image.id))
            return filesAt(folderOf(image), image.path, [...types, ...besides]).map(file =>
              asFile(image.id, { ...file, stamp: stampOfFile(image, file.type) }),
            )
          })
          // Left out of the reply when empty, so `errors` is present only if an image has changed.
          const errors = Array.from(changed, id => ({ id, detail: CHANGED.detail, meta: { problem: CHANGED.problem } }))
          return { data: (await Promise.all(files)).flat(), errors: errors.length ? errors : undefined }
        },
      )
    },

    async deleteAsset({ params, query }, wait) {
      // An image without a row counts as deleted, so both cases give a 404. An image that is gone
      // for another reason can still be removed.
      if ((findImage(database, params.asset)?.gone ?? DELETED) === DELETED)
        throw new Refusal(404, 'This image does not exist')
      const { deleted, errors } = await deleteAll([params.asset], !!query?._trash, wait)
      if (errors.length) return new Reply<Answer<'deleteAsset'>>(409, { data: null, errors })
      // Without `_trash`, `deleted` is always empty, so a successful request ends with 204.
      return deleted.length ? { data: null, included: deleted } : new Reply(204)
    },

    async deleteAssets({ body, query }, wait) {
      // Replies as soon as `deleteImages` calls `noted`, while the deletion continues. If it is
      // never called, the end of the work resolves the promise, and a failure before that fails
      // the request. `isOver` stays false here, because the page is not meant to wait for the end.
      // This way always deletes the files too, whatever `_trash` says.
      if (query?._later) {
        const { promise: noted, resolve, reject } = Promise.withResolvers<void>()
        deleteAll(idsOf(body.data), true, { isOver: false }, resolve).then(() => resolve(), reject)
        await noted
        return { data: null }
      }
      const { deleted, errors } = await deleteAll(idsOf(body.data), !!query?._trash, wait)
      return errors.length
        ? new Reply<Answer<'deleteAssets'>>(207, { data: null, included: deleted, errors })
        : { data: null, included: deleted }
    },

    async renameAssets({ body }, wait) {
      // The first image decides which project is used for the whole list. An empty list changes
      // nothing.
      const [first] = list(body.data, 'data')
      if (!first) return
      const image = findImage(database, plainId(text(resource(first).id, 'id')))
      if (!image) throw new Refusal(404, 'This image does not exist')
      await inTurns(projects.around(image.project), async () => {
        // Checked inside the turn, because the page may have given up while this request was
        // queued.
        expectWaiting(wait)
        await renameImages(engine, projects.get(image.project), body.data)
      })
    },

    async writeSideFiles({ body }) {
      const photographs = list(body.data, 'data').map(given => ({
        image: plainId(text(resource(given).id, 'id')),
        path: fullPathOf(given.attributes.path),
        others: list(given.attributes.others ?? [], 'others').map(fullPathOf),
      }))
      // The projects are needed twice: for the turns, and to tell which of them contain changed
      // images.
      const images = findImages(
        database,
        photographs.map(({ image }) => image),
        'images.id, project',
      )
      const shoots = new Map(images.map(({ id, project }) => [id, project]))
      const { language = 'en', for_others } = body.meta ?? {}
      const { failures, beside } = await inTurns(
        [...new Set(shoots.values())].flatMap(project => projects.around(project)),
        () => sideFiles.writeDecisions(photographs, String(language), for_others === true),
      )
      const meta = { beside }
      // Gives the project once for each image that failed because its file has changed, and an
      // empty list otherwise, which `flat` removes. Three such images in project A and one in B
      // become A, A, A, B, so the groups below have the sizes 3 and 1.
      const changed = Array.from(failures, ([id, { problem }]) => (problem === CHANGED.problem && shoots.get(id)) || [])
      for (const [project, its] of Map.groupBy(changed.flat(), id => id))
        tellChanged(engine, projects.get(project), its.length)
      const errors = Array.from(failures, ([id, { problem, detail }]) => ({ id, detail, meta: { problem } }))
      return errors.length
        ? new Reply<Answer<'writeSideFiles'>>(207, { data: null, errors, meta })
        : { data: null, meta }
    },

    // Replies once the transfer has started. Everything that can be refused is therefore read and
    // checked before `goingOn` gets its entry, which only the end of the transfer removes.
    moveOrCopyAssets({ params, body }) {
      const project = projects.get(params.project)
      const { request_id, is_copy, asset_ids_destinations } = resource(body.data).attributes
      const id = text(request_id, 'request_id')
      const wanted = Object.entries(asset_ids_destinations ?? {}).map(([image, destination]) => ({
        id: plainId(image),
        destination: fullPathOf(destination),
      }))
      goingOn.set(id, true)
      // Looks the value up at each call, so that a cancellation during the transfer is noticed.
      // The entry exists until the transfer has settled.
      const goesOn = () => goingOn.get(id)!
      const transfer = { id, isCopy: is_copy === true, wanted, goesOn }
      void transferImages(engine, project, transfer).finally(() => goingOn.delete(id))
    },
    cancelMoveWithinProject({ params }) {
      // Only a known transfer is marked. An entry for a finished one would never be removed.
      if (goingOn.has(params.request)) goingOn.set(params.request, false)
    },
  }

  // Deletes images with their files, or only forgets them when `withFiles` is false. Each project
  // has its own turn and its own result, and the results are joined at the end. If one project
  // throws, the whole call rejects, although work on the others may continue.
  async function deleteAll(ids: string[], withFiles: boolean, wait: Wait, noted?: () => void) {
    const images = findImages(database, ids, 'images.id, project')
    const done = Array.from(
      Map.groupBy(images, ({ project }) => project),
      ([id, its]) =>
        inTurns(projects.around(id), async () => {
          // Forgetting skips this check, because it leaves the files alone.
          if (withFiles) expectWaiting(wait)
          const some = its.map(({ id }) => id)
          if (withFiles) return await deleteImages(engine, projects.get(id), some, noted)
          await forgetImages(engine, projects.get(id), some)
          engine.scans.lookAgain(projects.get(id)) // they may have been moved into a subfolder
          // The same form as the result of `deleteImages`, so that both can be joined below.
          return { deleted: [], errors: [] }
        }),
    )
    const all = await Promise.all(done)
    return { deleted: all.flatMap(({ deleted }) => deleted), errors: all.flatMap(({ errors }) => errors) }
  }
}

/**
 * Throws if the page has given up waiting: it has told the photographer that nothing was done, so nothing may be done
 * later.
 */
function expectWaiting(wait: Wait): void {
  if (wait.isOver) throw new Refusal(408, 'Nobody waits for this any more')
}

function idsOf(given: { id: string }[]): string[] {
  return list(given, 'data').map(({ id }) => plainId(text(id, 'id')))
}
