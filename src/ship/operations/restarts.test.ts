/*
 * Runs an edit and a move within a shoot against a mocked engine that announces itself ready again
 * halfway through. The request mock stores what was asked in `asked`, and the tests play the
 * engine's part by emitting events on the bus. Before a test emits an event for a request, it
 * polls until that request has been recorded, so that the operation is already under way. The
 * recorded bodies then show what was asked again, and the resolved pair of error and result shows
 * how the events were counted.
 */
import { posix } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { AssetsDocument, EngineEvents } from '../../../platform/engine/contract.ts'
import { storeWith } from '../../../test/smallProject.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { notifyReady } from '../../clients/engine/streamState.ts'
import { provideStore } from '../../core/store.ts'
import type { ShipFile, ShipOperationContext } from '../model/operations.ts'
import { runEditOperation } from './edit.ts'
import { moveCopyWithinProject } from './withinProject.ts'

const asked: { name: string; input: Record<string, never> }[] = []
const engineAssets: AssetsDocument = { data: [] }
// Vitest hoists this call above the imports. That works because `asked` is read when `request`
// runs, not when the mock is set up.
vi.mock('../../clients/engine/request.ts', () => ({
  async request(name: string, input: Record<string, never>) {
    asked.push({ name, input })
    return { data: {} }
  },
}))
// Hands out the same object each time, so a test changes the engine's answer by assigning
// `engineAssets.data`.
vi.mock('../../clients/engine/assets.ts', () => ({ readAssets: async () => ({ data: engineAssets }) }))
Object.assign(tessaryApi, {
  fileHelper: { path: posix },
  log: { info() {}, error() {} },
})

/**
 * `c` has the ending of the others but is not raw.
 */
const files: ShipFile[] = ['a', 'b', 'c'].map(id => ({ id, path: `/shoot/${id}.nef`, isRaw: id !== 'c' }))
const context: ShipOperationContext = {
  filesToProcess: files,
  onOperationStart() {},
  onProgress() {},
  signal: new AbortController().signal,
  projectId: 'other',
  transactionId: 't',
}
const requests = (name: string) => asked.filter(request => request.name === name).map(({ input }) => input)

beforeEach(() => {
  provideStore(storeWith({}))
  // Emptied in place, because the mock keeps pushing to this same array.
  asked.length = 0
})

const editing = {
  type: 'edit' as const,
  editProfiles: [{ id: 's', name: 'Style', output: 'cameraRaw' } as never],
  editPreferences: { autoLevel: true, filmGrain: true, lensCorrection: true },
}
const tellEdited = (file: string, inference_succeeded: boolean) =>
  engineEventBus.emit('edit_inference_increment', {
    data: { type: 'style', id: 's', attributes: { file, inference_succeeded } },
  } as EngineEvents['edit_inference_increment'])
const tellEnd = (attributes: { total_images_rotated: number; is_cancelled?: boolean }) =>
  engineEventBus.emit('edit_inference_completed', {
    data: { type: 'style', id: 's', attributes: { inference_succeeded: true, ...attributes } },
  })

test('a restarted engine is asked only for the missing edits', async () => {
  // `b` is a copy of `first`, and the presets below are keyed by `a` and `first`. The `s` expected
  // for `b` can therefore be found only through `original`.
  const arrived = files.map(file => (file.id === 'b' ? { ...file, original: 'first' } : file))
  const ownPresets = new Map(['a', 'first'].map(id => [id, 's']))
  const ended = runEditOperation({ ...context, ...editing, filesToProcess: arrived, ownPresets })
  await expect.poll(() => requests('editImages')).toHaveLength(1)
  tellEdited('/shoot/a.nef', true)
  notifyReady()
  await expect.poll(() => requests('editImages')).toHaveLength(2)
  // `opens_in` has one entry for each file, so both lists must shrink together when `a` is left
  // out.
  expect(requests('editImages')).toMatchObject([
    { body: { files: ['/shoot/a.nef', '/shoot/b.nef'], opens_in: ['s', 's'] } },
    { body: { files: ['/shoot/b.nef'], opens_in: ['s'] } },
  ])
  tellEdited('/shoot/b.nef', false)
  tellEnd({ total_images_rotated: 1 })
  const [a, b] = arrived
  // A failed photograph is no error of the operation. `c` stays in `files` but is counted neither
  // as succeeded nor as failed.
  expect(await ended).toEqual([null, { files: arrived, succeeded: [a], failed: [b], meta: { imagesRotated: 1 } }])
})

// The engine may have finished before it heard of the cancellation.
test.each([true, false])('a cancelled edit counts all it wrote, and ends only itself (%s)', async is_cancelled => {
  const cancelling = new AbortController()
  const onComplete = vi.fn()
  const ended = runEditOperation({ ...context, ...editing, signal: cancelling.signal, onComplete })
  await expect.poll(() => requests('editImages')).toHaveLength(1)
  // It bears the same id `s` as the running edit. If it ended the operation, `a`, which is
  // reported later, would be missing from `succeeded`.
  tellEnd({ total_images_rotated: 0, is_cancelled: true }) // of an earlier edit
  cancelling.abort()
  await expect.poll(() => requests('cancelEdit')).toHaveLength(1)
  // Arrives after the cancellation was requested and still counts, because the file has been
  // written.
  tellEdited('/shoot/a.nef', true)
  tellEnd({ total_images_rotated: 0, is_cancelled })
  const [, result] = await ended
  expect(result!.succeeded).toEqual([files[0]])
  expect(onComplete).not.toHaveBeenCalled()
})

test('a move within the shoot continues with the photographs that were left when the engine stopped', async () => {
  // Sets where the engine says the photographs lie. These paths have no file extension.
  const lie = (places: Record<string, string>) => {
    engineAssets.data = Object.entries(places).map(
      ([id, path]) => ({ type: 'asset', id, attributes: { path } }) as never,
    )
  }
  const ended = moveCopyWithinProject({
    ...context,
    type: 'move',
    destination: '/shoot/best',
    destinationRelationship: 'child',
    projectAction: 'none',
  })
  const wanted = () =>
    requests('moveOrCopyAssets') as unknown as { body: { data: { id: string; attributes: object } } }[]
  await expect.poll(wanted).toHaveLength(1)
  notifyReady()
  await expect.poll(wanted).toHaveLength(2)
  // The operation chooses the id of its request, and the completion event below has to carry that
  // of the second one.
  const { id, attributes } = wanted()[1]!.body.data
  expect(attributes).toMatchObject({ asset_ids_destinations: { a: '/shoot/best/a', c: '/shoot/best/c' } })
  // Set before the event, because the result takes its paths from here: `b` was renamed to `b_1`
  // on arrival, and the result adds `.nef` again.
  lie({ a: '/shoot/best/a', b: '/shoot/best/b_1', c: '/shoot/c' })
  engineEventBus.emit('movecopy_complete', {
    data: { type: 'movecopy', id, attributes: { copied: {}, moved: ['a', 'b'], failed: { c: 'locked' } } },
  })
  const [error, result] = await ended
  expect(error).toBeNull()
  expect(result!.files.map(({ path }) => path)).toEqual(['/shoot/best/a.nef', '/shoot/best/b_1.nef'])
  expect(result!.failed.map(({ id }) => id)).toEqual(['c'])
})
