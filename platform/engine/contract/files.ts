import { type Body, type Document, type Done, operation, type Params, type Query, type Resource } from './documents.ts'

/** A photograph or a side file. A side file may have the whole name of its photograph ("A.NEF.xmp"). */
export type FileResource = Resource<
  'file',
  {
    path: string
    type: string
    /** What identifies the photograph (`prints/notes.ts`). Another one may have its name before it is copied. */
    stamp?: string
  }
>

/**
 * Why something could not be done with files: the `meta.problem` of an error, whose `detail` is for the log. "changed"
 * means that another program has saved the photograph anew, or given its name to another one.
 */
export type FileProblem = 'changed' | 'diskFull' | 'folderAway' | 'locked' | 'missing' | 'nameTaken' | 'unknown'

/** Operations on the photographer's own files. If the engine ends meanwhile, its next start finishes or undoes them. */
export const fileOperations = {
  /**
   * Lists the files as they were when the folder was read, or with `_check` as they are on the disk now. `errors` name
   * images whose file names now belong to other photographs.
   */
  listFiles: operation<Query<{ _check?: boolean }> & Body<{ type: 'asset'; id: string }[]>, Document<FileResource[]>>(
    'POST',
    '/assets/files',
  ),
  /** With `_trash` the image's files are deleted too, otherwise only the engine's record. */
  deleteAsset: operation<Params<'asset'> & Query<{ _trash?: boolean }>, Document<null, FileResource>>(
    'DELETE',
    '/assets/:asset',
  ),
  /**
   * Deletes many images, a few hundred at a time. 207: `errors` name the images that stay, or whose side files stay,
   * each with `meta: { type, problem }`. All others are gone. `included` are the deleted files. With `_later` the
   * answer comes as soon as nothing can stop the deletion any more: the next start would finish it.
   */
  deleteAssets: operation<
    Query<{ _trash?: boolean; _later?: boolean }> & Body<{ type: 'asset'; id: string }[]>,
    Document<null, FileResource>
  >('POST', '/assets/delete', { isSlow: true }),
  /**
   * Renames all images of a project that need new names at once. Either all files of all images are renamed or none is
   * (409, with the `problem`). Tens of thousands take many seconds, and once begun, the renaming continues even if
   * nobody waits for the answer any more.
   */
  renameAssets: operation<Body<Resource<'asset', { path: string }>[]>, Done>('POST', '/assets/move', { isSlow: true }),
  /**
   * Writes stars, colour, pick, turn, crop and corrected time into side files, for a few hundred photographs at a time.
   * `path` is that of an image or of a copy of it. 207: `errors` name the images whose side file stays as it was.
   * `for_others` means that these are copies for other programs: JPEG, HEIC and DNG files then contain the decisions
   * too, also the `others` that were copied with the one at `path`. `beside` lists the images whose files should
   * contain them and don't.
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
