/*
 * Moves or copies photographs inside one project by asking the engine, then turns its answer into
 * the file lists of a ship outcome. `moveCopyWithinProject` runs `askEngine` in rounds that share
 * one `Done`, and a new round follows only when the engine restarted. After the rounds the project
 * is read again, because the new paths, and the ids of copies, have to be matched with what the
 * engine reported. Presets and side files come last, since both work on the files as they lie at
 * the destination.
 */
import type { AssetsDocument } from '../../../platform/engine/contract.ts'
import { readAssets } from '../../clients/engine/assets.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { request } from '../../clients/engine/request.ts'
import type { RequestError } from '../../clients/engine/result.ts'
import { engineEventStreamState } from '../../clients/engine/streamState.ts'
import { appStore } from '../../core/store.ts'
import { writeSideFiles } from '../../images/sideFiles.ts'
import { readImages } from '../../viewer/readImages.ts'
import type { FailedFile, ShipFile, ShipHandler, ShipOutcome, TransferArguments } from '../model/operations.ts'
import { keepPresetsOfCopies } from './keptPresets.ts'

type Given = Parameters<ShipHandler<TransferArguments>>[0]
/**
 * Filled by `askEngine` and shared by all rounds. Both collections are keyed by the id of the
 * original, and a moved photograph is entered as its own arrival because it keeps its id.
 */
interface Done {
  /** The ids of the images at the destination. Copies have ids of their own. */
  arrived: Map<string, string>
  failed: Set<string>
}
/**
 * 'complete' means only that the engine has answered for the request. Single photographs may still
 * have failed.
 */
type Ending = 'complete' | 'engineRestarted' | { error: RequestError }

/** Lets the engine move and copy within the shoot, so that everything it knows about the photographs is kept. */
export async function moveCopyWithinProject(given: Given): Promise<ShipOutcome> {
  const { filesToProcess, destination, projectId, signal, onProgress } = given
  const { path } = tessaryApi.fileHelper
  // The place has no extension: `/in/a.jpg` sent to `/out` is wanted at `/out/a`. The extension of
  // the original is put back wherever a `ShipFile` is built.
  const wantedPlace = (file: ShipFile) => path.join(destination, path.parse(file.path).name)
  const done: Done = { arrived: new Map(), failed: new Set() }
  const left = () => filesToProcess.filter(({ id }) => !done.arrived.has(id) && !done.failed.has(id))

  for (let wanted = left(); wanted.length && !signal.aborted; wanted = left()) {
    // If 4 of 10 photographs are settled when a round starts, an engine count of 1 is reported as
    // 5 of 10.
    const before = filesToProcess.length - wanted.length
    const ending = await askEngine(given, new Map(wanted.map(file => [file.id, wantedPlace(file)])), done, current =>
      onProgress({ current: before + current, total: filesToProcess.length }),
    )
    // An engine error ends the operation without a result, so presets and side files are not
    // touched.
    if (typeof ending === 'object') return [{ type: 'unknown', payload: ending.error }]
    if (ending === 'complete') break // asks again after a restart, which also finds what has arrived
  }

  const paths = new Map((await readProject(projectId)).map(({ id, attributes }) => [id, attributes.path]))
  const arrived = filesToProcess.flatMap((file): ShipFile[] => {
    // A photograph without an arrival, or whose new id is not in the project just read, is dropped
    // here and counted as failed below.
    const id = done.arrived.get(file.id)
    const place = id && paths.get(id)
    return place ? [{ id, original: file.id, path: place + path.extname(file.path), isRaw: file.isRaw }] : []
  })
  // a photograph may have been copied here before
  const files = [...new Map(arrived.map(file => [file.id, file])).values()]
  keepPresetsOfCopies(projectId, files)
  const { failed: undecided } = await writeSideFiles(files)
  const succeeded = files.filter(({ id }) => !undecided.has(id))
  const whole = new Set(succeeded.map(({ id }) => id))
  // Covers what never arrived and what arrived without a settled side file. If 4 of 5 arrive and
  // one of those is undecided, `files` has 4 entries, `succeeded` 3 and `failed` 2.
  const failed = filesToProcess.filter(({ id }) => !whole.has(done.arrived.get(id) ?? ''))
  const wanted = failed.map((file): FailedFile => {
    const reason = undecided.has(done.arrived.get(file.id) ?? '') ? 'unrated' : undefined
    return { ...file, path: wantedPlace(file) + path.extname(file.path), reason }
  })
  return [null, { files, succeeded, failed: wanted }]
}

/**
 * Resolves only when the engine has finished, even after a cancellation, because some photographs have already moved.
 */
async function askEngine(
  { type, projectId, signal }: Given,
  destinations: ReadonlyMap<string, string>,
  done: Done,
  onProgress: (current: number) => void,
): Promise<Ending> {
  // Each round has its own id, so events that belong to another request are ignored.
  const id = crypto.randomUUID()
  const { promise, resolve } = Promise.withResolvers<Ending>()
  const cancel = () => request('cancelMoveWithinProject', { params: { project: projectId, request: id } })
  const opened = engineEventStreamState.getSnapshot()
  // The listeners are in place before the request is sent. Otherwise a quick completion could be
  // missed, and the promise would stay open.
  const stops = [
    engineEventBus.addTransformingListener('movecopy_progress', ({ requestId, current }) => {
      if (requestId === id) onProgress(current)
    }),
    engineEventBus.addTransformingListener('movecopy_complete', ({ requestId, copied, moved, failed }) => {
      if (requestId !== id) return
      for (const [original, copy] of Object.entries(copied)) done.arrived.set(original, copy)
      for (const image of moved) done.arrived.set(image, image)
      for (const image of Object.keys(failed)) done.failed.add(image)
      resolve('complete')
    }),
    engineEventStreamState.subscribe(() => {
      // an engine that only lost the connection must not do it twice
      if (engineEventStreamState.getSnapshot() > opened) void cancel().then(() => resolve('engineRestarted'))
    }),
    () => signal.removeEventListener('abort', cancel),
  ]
  // An abort only asks the engine to stop. The promise still waits for the engine's last word,
  // which says what had already arrived.
  signal.addEventListener('abort', cancel)
  const attributes = {
    request_id: id,
    is_copy: type === 'copy',
    asset_ids_destinations: Object.fromEntries(destinations),
  }
  const { error } = await request('moveOrCopyAssets', {
    params: { project: projectId },
    body: { data: { type: 'movecopy', id, attributes } },
  })
  // Without an error the request has merely been accepted, and the events decide the ending.
  if (error) resolve({ error })
  const ending = await promise
  for (const stop of stops) stop()
  return ending
}

/** Reads the project's images again, and shows them if the shoot is open. */
async function readProject(projectId: string): Promise<AssetsDocument['data']> {
  // Stays empty when the reading gives no answer. No photograph then gets a path, and the caller
  // reports them all as failed.
  let images: AssetsDocument['data'] = []
  if (appStore.getState().images.projectId === projectId)
    await readImages(projectId, answer => {
      images = answer.data
    })
  else images = (await readAssets(projectId)).data?.data ?? []
  return images
}
