/*
 * Checks how photographs are handed to editing programs, with the program starters, the engine and
 * the platform replaced by mocks. A starter records its name and arguments in `started` and then
 * reports the progress codes in `codes`, while `unwritten` decides which side files the engine
 * refuses. Tests change these shared variables between runs and compare the recorded arguments
 * with the returned error and result. The last test leaves the starters aside and feeds the
 * plug-in's progress events to the snapshot operation.
 */
import { posix } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { EngineEvents } from '../../../platform/engine/contract.ts'
import { storeWith } from '../../../test/smallProject.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { provideStore } from '../../core/store.ts'
import type { ShipProgressCode } from '../../shell/channels.ts'
import type { ProgramArguments, ShipFile } from '../model/operations.ts'
import { runShipOperation } from './ship.ts'
import { runApplySnapshotsOperation } from './snapshots.ts'

/** Programs are started only on macOS. */
vi.mock('../../core/platform.ts', () => ({ platform: 'macOS' }))
// Requests other than `writeSideFiles` are refused with 501. Shipping still succeeds in these
// tests, because the request that records the shipment is not waited for.
vi.mock('../../clients/engine/request.ts', () => ({
  request: async (name: string) =>
    name === 'writeSideFiles' ? { data: { errors: unwritten } } : { error: { status: 501, data: '' } },
}))
/** Side files that the engine reports as not written. */
let unwritten: { id: string; meta: { problem: string } }[] = []
/** The arguments that editing programs were started with. */
const started: [name: string, given: { shipAllImages?: boolean }][] = []
let codes: ShipProgressCode[]
const start =
  (name: string) =>
  async (given: { shipAllImages?: boolean; progressCallback?: (code: ShipProgressCode, more: object) => void }) => {
    // Recorded before the codes are reported, so a start that fails is listed too.
    started.push([name, given])
    for (const code of codes) given.progressCallback?.(code, { shipImageCount: 2 })
  }
Object.assign(tessaryApi, {
  fileHelper: { path: posix },
  log: { info() {}, error() {}, warn() {} },
  shipHelper: {
    shipToLightroomClassic: start('classic'),
    shipToLightroomCC: start('cc'),
    createLightroomClassicCatalog: start('catalog'),
    // The code 1 on this error is what `startProgram` looks for when it tells a refusal from other
    // failures.
    shipImagesToCaptureOne: () => Promise.reject(Object.assign(new Error('Not allowed'), { code: 1 })),
  },
})

const filesIn = (folder: string): ShipFile[] => ['a', 'b'].map(id => ({ id, path: `${folder}/${id}.CR3`, isRaw: true }))
const given = (id: ProgramArguments['editingProgram']['id'], changes: object = {}) => ({
  type: 'ship' as const,
  editingProgram: { id, path: '/program.app' },
  imageIds: ['a', 'b'],
  selectedImagesToShipCount: 2,
  lrCatalogPath: '',
  imageSelectionMode: 'project' as const,
  shouldCreateCatalog: false,
  shipWithPlugin: false,
  snapshotStyles: [],
  filesToProcess: filesIn('/shoot'),
  onOperationStart() {},
  onProgress() {},
  signal: new AbortController().signal,
  projectId: 'p',
  transactionId: 't',
  ...changes,
})

beforeEach(() => {
  const store = storeWith({ a: {}, b: {} })
  // Equal to the number of `imageIds` in `given`. With another count, no run could hand over the
  // whole folder.
  store.dispatch({ type: 'projects/setProjectAssetCount', payload: { projectId: 'p', assetCount: 2 } })
  provideStore(store)
  started.length = 0
  codes = ['awaiting-start', 'ship-command-sent-successfully']
})

// The four runs differ in one condition each: all is met, the files lie in `/copies`, one of the
// two photographs is shipped, and one file lies in a subfolder.
test('the folder is handed over only if it contains exactly the shipped photographs', async () => {
  await runShipOperation(given('lightroomCC'))
  await runShipOperation(given('lightroomCC', { filesToProcess: filesIn('/copies') }))
  await runShipOperation(given('lightroomCC', { imageIds: ['a'], filesToProcess: filesIn('/shoot').slice(1) }))
  // The joined list holds a and b of `/shoot`, then a and b of `/shoot/evening`. Places 0 and 3
  // remain, so the ids are still `a` and `b` but `b` lies in the subfolder.
  const [a, b] = [...filesIn('/shoot'), ...filesIn('/shoot/evening')].filter((_, at) => at % 3 === 0)
  await runShipOperation(given('lightroomCC', { filesToProcess: [a, b] }))
  expect(started.map(([, { shipAllImages }]) => shipAllImages)).toEqual([true, false, false, false])
})

test('a photograph whose file name now belongs to another is not shipped, but one without its stars is', async () => {
  const files = () => started.map(([, given]) => (given as { files?: string[] }).files)
  // The problem `changed` keeps `a` away from the program, whereas `locked` below lets it through
  // without its side file.
  unwritten = [{ id: 'a', meta: { problem: 'changed' } }]
  const [, result] = await runShipOperation(given('lightroomCC'))
  expect(result).toMatchObject({ files: [{ id: 'b' }], failed: [{ id: 'a', reason: 'changed' }] })
  unwritten = [{ id: 'a', meta: { problem: 'locked' } }]
  await runShipOperation(given('lightroomCC'))
  // `beforeEach` does not reset this variable, so the next test would inherit the problem.
  unwritten = []
  expect(files()).toEqual([['/shoot/b.CR3'], ['/shoot/a.CR3', '/shoot/b.CR3']])
})

test('another attempt does not create the catalog again', async () => {
  // Both attempts use this same wish, including the transaction id. The first creates the catalog
  // and fails at the import, so the second has only the import left, which gives `catalog`,
  // `classic`, `classic`.
  const wish = { shouldCreateCatalog: true, lrCatalogPath: '/new/new.lrcat', transactionId: 'one' }
  codes = ['failed-start']
  expect(await runShipOperation(given('lightroomClassic', wish))).toEqual([
    { type: 'unknown', payload: { code: 'failed-start' } },
  ])
  codes = ['ship-command-sent-successfully']
  const [error, result] = await runShipOperation(given('lightroomClassic', wish))
  expect([error, result!.succeeded.length]).toEqual([null, 2])
  expect(started.map(([name]) => name)).toEqual(['catalog', 'classic', 'classic'])
})

test('a program that refuses to be controlled has its own error', async () => {
  const [error] = await runShipOperation(given('captureOne'))
  expect(error).toMatchObject({ type: 'capture-one-failure' })
})

type Progress = EngineEvents['apply_snapshots_progress']['data']['attributes']
test.each<[Partial<Progress>, unknown]>([
  [
    { state: 'completed', errors: { '/shoot/a.CR3': 'no' } },
    [null, { succeeded: [{ id: 'b' }], failed: [{ id: 'a' }] }],
  ],
  [{ state: 'completed', error: 'no' }, [{ type: 'apply-snapshots-failed', payload: 'no' }]],
  [{ state: 'cancelled', processed: 1 }, [{ type: 'apply-snapshots-cancelled', payload: { processedCount: 1 } }]],
])("the plug-in's answer becomes the result: %o", async (told, expected) => {
  const ended = runApplySnapshotsOperation({ ...given('lightroomClassic'), type: 'applySnapshots' })
  // The first event says `starting` and must not end the operation. The second is the same event
  // with the row's changes.
  const attributes = { state: 'starting', processed: 0, total: 2 } as const
  // Emitting right away is possible because the operation adds its listener before its first
  // `await`.
  for (const event of [attributes, { ...attributes, ...told }])
    engineEventBus.emit('apply_snapshots_progress', { data: { type: 's', id: 's', attributes: event } })
  expect(await ended).toMatchObject(expected as object)
})
