import { type Body, type Document, type Done, operation, type Params, type Query, type Resource } from './documents.ts'

/** A photograph or a side file, also one that bears the whole name of a photograph ("A.NEF.xmp"). */
export type FileResource = Resource<
  'file',
  {
    path: string
    type: string
    /** What was noted of a photograph (`prints/notes.ts`): another one may have its name before it is copied. */
    stamp?: string
  }
>

/**
 * Why something could not be done with files: `meta.problem` of an error, whose `detail` is for the log. `changed`: another
 * program has saved the photograph anew, or given its name to another one.
 */
export type FileProblem = 'changed' | 'diskFull' | 'folderAway' | 'locked' | 'missing' | 'nameTaken' | 'unknown'

/** What is done with the photographer's own files. Whatever ends the engine meanwhile, its next start finishes or undoes it. */
export const fileOperations = {
  /**
   * With `_check` as they lie on the disk now, otherwise those that were there when the folder was read. `errors` name images
   * under whose names other photographs lie by now.
   */
  listFiles: operation<Query<{ _check?: boolean }> & Body<{ type: 'asset'; id: string }[]>, Document<FileResource[]>>(
    'POST',
    '/assets/files',
  ),
  /** With `_trash` the image's files go too; without it only the engine's record does. */
  deleteAsset: operation<Params<'asset'> & Query<{ _trash?: boolean }>, Document<null, FileResource>>(
    'DELETE',
    '/assets/:asset',
  ),
  /**
   * The same for many, a few hundred at a time. 207: `errors` name the images that stay, or the side files that did, each
   * with `meta: { type, problem }`; all others have gone. `included` are the files that have.
   * With `_later` the answer comes as soon as nothing can stop it any more: the next start finishes it.
   */
  deleteAssets: operation<
    Query<{ _trash?: boolean; _later?: boolean }> & Body<{ type: 'asset'; id: string }[]>,
    Document<null, FileResource>
  >('POST', '/assets/delete', { isSlow: true }),
  /**
   * All images of a project that are to get other names at once: all files of all images get them, or none does (409, with
   * the `problem`). Tens of thousands take many seconds, and once begun go on when nobody waits for the answer any more.
   */
  renameAssets: operation<Body<Resource<'asset', { path: string }>[]>, Done>('POST', '/assets/move', { isSlow: true }),
  /**
   * Writes stars, colour, pick, turn, crop and corrected time beside photographs: `path` is that of an image or of a copy of
   * it. A few hundred at a time. 207: `errors` name the images whose side file stays as it was. `for_others`: these are copies
   * for other programs, and JPEG, HEIC and DNG files tell it themselves as well, also the `others` that were copied with one
   * at `path`. `beside` are those that should, and don't.
   */
  writeSideFiles: operation<
    Body<Resource<'asset', { path: string; others?: string[] }>[]> & {
      body: { meta?: { language?: string; for_others?: boolean } }
    },
    Document<null, Resource, { beside: string[] }>
  >('POST', '/assets/sidecars', { isSlow: true }),
  moveOrCopyAssets: operation<
    Params<'project'> &
      Body<
        Resource<'movecopy', { request_id: string; is_copy: boolean; asset_ids_destinations: Record<string, string> }>
      >,
    Done
  >('POST', '/projects/:project/movecopy'),
  cancelMoveWithinProject: operation<Params<'project' | 'request'>, Done>(
    'POST',
    '/projects/:project/movecopy/:request/cancel',
  ),
} as const
