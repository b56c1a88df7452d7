/*
 * Tests automatic runs from start to result with fake timers, a fake socket and a fetch that
 * answers from memory. Tests change the engine's data, emit its events or speak through a socket,
 * then advance the clock and look at the run's snapshot. The controller, the stores and the
 * connected drives are shared by the whole file, so the order of the tests matters. Before each
 * test just the run, the styles and the list of sockets are cleared.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { EngineEvents, EngineStyle } from '../../../platform/engine/contract.ts'
import { appStore } from '../../app/store.ts'
import type { Connect } from '../../clients/connection.ts'
import type { Drive } from '../../clients/engine/drives.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { markQuorrinReady } from '../../clients/engine/ready.ts'
import { notifyReady } from '../../clients/engine/streamState.ts'
import { flagOverrideStore } from '../../clients/flags/overrides.ts'
import { fetchAccountsSuccess } from '../../clients/signIn/state.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { createExternalStore } from '../../core/externalStore.ts'
import { toastQueue } from '../../ui/toasts/toast.ts'
import { styleBackgroundWorkflow } from '../background.ts'
import { addChosenCatalogs, catalogListStore } from '../catalogs/catalogList.ts'
import { DriveCatalogScanningManager } from '../catalogs/driveScans.ts'
import { catalogIndexingManager } from '../catalogs/indexing.ts'
import { apcController } from './controller.ts'
import { followAutomaticRun } from './triggers.ts'

/** Stands in for the parts of the engine that a run needs. */
const engine = { styles: [] as Partial<EngineStyle>[], whileRead() {}, correctionsAskedFor: 0, readsFor: 100 }
/**
 * Each scanned drive reports these names, so another name here looks like a file copied to the
 * drives.
 */
const catalogNames = ['a.lrcat']
/**
 * Holds just the sockets that submit catalogs, so its length is the number of submissions since
 * the test began.
 */
const sockets: FakeSocket[] = []
class FakeSocket {
  static OPEN = 1
  readyState = 1
  sent: string[] = []
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: () => void
  readonly address: string
  constructor(address: string) {
    this.address = address
    // A submitting socket stays silent until a test calls its handlers. The others open in a
    // microtask, which leaves the creator time to set onopen after the constructor returns.
    if (address.endsWith('/edit/submit_cluster')) sockets.push(this)
    else queueMicrotask(() => this.onopen?.())
  }
  send(text: string) {
    this.sent.push(text)
    const disk = JSON.parse(text).drive_to_scan
    if (!disk) return
    // For the drive "/a" this reports "/a/a.lrcat" and then "Complete". Microtasks run in the
    // order they were queued, so the end of the search cannot overtake a discovery.
    for (const found of [...catalogNames.map(name => ({ Discovered: { path: `${disk}/${name}` } })), 'Complete'])
      queueMicrotask(() => this.onmessage?.({ data: JSON.stringify(found) }))
  }
  close = () => {}
  /**
   * Delivers a message as the engine would, wrapped as JSON with a type and a payload.
   */
  say = (type: string, payload: object) => this.onmessage?.({ data: JSON.stringify({ type, payload }) })
}

/**
 * Picks a reply by a part of the address. Whatever matches no returning branch gets an empty
 * object.
 */
function answer(address: string, body: string | undefined): unknown {
  if (address.includes('/edit/lrcat/submit/dry_run')) {
    const lrcats: { lrcat_path: string; filters: { colour_type?: string } }[] = JSON.parse(body!).lrcats
    // A count filtered by colour type finds nothing, and one without that filter finds 1000 images
    // per catalog. This is how a run for "bw" can stay short of images although two drives are
    // connected.
    return {
      lrcats: lrcats.map(({ lrcat_path, filters }) => ({ lrcat_path, image_count: filters.colour_type ? 0 : 1000 })),
    }
  }
  if (address.includes('/edit/lrcat/build_index')) {
    // Reading fails for a catalog whose request mentions "damaged".
    const attributes = { succeeded: !body!.includes('damaged'), total_image_count: 2000, lrcat_file: '/a.lrcat' }
    const data = { type: 'lrcat_index', id: JSON.parse(body!).index_id, attributes }
    // The request itself is answered at once. The result follows as an event after readsFor
    // milliseconds, which lets a test look at the state in between.
    setTimeout(() => emit('lrcat_index_completed', { data } as EngineEvents['lrcat_index_completed']), engine.readsFor)
  }
  if (address.includes('/edit/style')) {
    // The list is taken before whileRead() runs. If that hook replaces engine.styles, this reply
    // still carries the old list, like a reading that was overtaken by a change.
    const { styles } = engine
    engine.whileRead()
    return styles
  }
  // Counts the request and falls through to the empty reply.
  if (address.includes('/edit/correction/submit')) engine.correctionsAskedFor++
  if (address.includes('/disk_info')) return { data: drives }
  if (address.includes('/edit/lrcat/recent')) return { recent_catalogs: ['/b/a.lrcat'] }
  if (address.includes('/support-packs')) return { data: { attributes: {} } }
  return {}
}
const drive = (id: string) => ({
  type: 'drive',
  id,
  attributes: { mount_point: `/${id}`, volume_uuid: id, internal: true },
})
const drives = [drive('a')]
const isMounted = (path: string) => drives.some(({ id }) => path.startsWith(`/${id}/`))
const plug = () => {
  // The drive joins the list before the event, so that a listener asking for the drives in
  // response already finds it.
  drives.push(drive('b'))
  emit('drive_mounted', {
    data: { type: 'SolidState', id: '/b', attributes: { type: 'SolidState', volume_name: 'b' } },
  })
}
let emit: typeof engineEventBus.emit
/**
 * Handlers registered for the window's focus. Calling them plays the return to the application.
 */
const comingBack: (() => void)[] = []

beforeAll(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  const tessaryApi = {
    environment: { quorrinPort: 1, platform: 'windows' },
    log: { info() {}, warn() {}, error() {} },
    messages: { on: (name: string, hear: () => void) => name === 'window-focused' && comingBack.push(hear), send() {} },
    fileSystem: {
      // The damaged catalog exists although it is on no drive, so adding it gets as far as a
      // failed reading.
      checkPathExists: async (path: string) => path === '/damaged.lrcat' || isMounted(path),
      // The result is a pair of error and value: the error comes first and is null on success.
      getFileModifiedTime: async (path: string) => (isMounted(path) ? [null, new Date()] : [new Error('ENOENT')]),
    },
    systemInfoHelper: { systemInfo: { system: async () => ({ serial: '' }) } },
    shipHelper: { getOpenLightroomCatalog: async () => false, listLightroomCatalogs: async () => [] },
  }
  vi.stubGlobal('tessaryApi', tessaryApi)
  vi.stubGlobal('fetch', async (address: string, { body }: { body?: string } = {}) =>
    Response.json(answer(address, body)),
  )
  run = await load()
})
/**
 * Runs once for the file, after the globals are stubbed. It signs in an account, connects the
 * triggers and makes the event bus available to the tests.
 */
async function load() {
  appStore.dispatch(fetchAccountsSuccess([{ id: 'a' }] as Parameters<typeof fetchAccountsSuccess>[0]))
  followAutomaticRun()
  emit = engineEventBus.emit
  return apcController
}

let run: Awaited<ReturnType<typeof load>>
const status = () => run.getSnapshot().currentStatus
/**
 * Advances the fake clock and also lets pending promises continue between timers.
 */
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)
const style = (id: string, change: Partial<EngineStyle>) => ({
  id,
  name: `AI Preset ${id}`,
  author: 'User',
  created_at: '',
  image_count: 0,
  model_id: null,
  ...change,
})
afterAll(() => void vi.useRealTimers())
beforeEach(() => {
  // Drives, catalog names and counted catalogs are not cleared here and carry over to the next
  // test.
  run.reset()
  engine.styles = []
  sockets.length = 0
})

test('a run waits for enough images and continues when a drive is connected', async () => {
  run.startApc()
  expect([status(), run.getSnapshot().currentProgressStep]).toEqual(['progress', 'analyzing'])
  // With drive "a" alone there is one catalog of 1000 images, which is too few.
  await minutes(0.5)
  expect(status()).toBe('errorInsufficientImages')
  plug()
  await minutes(1)
  expect(status()).toBe('progress')
  expect(sockets).toHaveLength(1)
})

test('a drive that is connected while a run searches in batches is searched, too', async () => {
  // Removes drive "b", which the first test connected, so that this run also begins with too few
  // images.
  drives.pop()
  emit('drive_unmounted', {} as EngineEvents['drive_unmounted'])
  await minutes(1)
  flagOverrideStore.setEnabled('batchedCatalogIndexing', true)
  run.startApc()
  await minutes(1)
  expect([run.getSnapshot().orchestratorStatus, sockets.length]).toEqual(['insufficient', 0])
  plug()
  await minutes(1)
  expect(sockets).toHaveLength(1)
  flagOverrideStore.clearAll()
})

test('a run that was given up still says what was missing', async () => {
  run.startApc({ presetTypes: ['bw'] })
  // Leaves room for the search to end and for the ten minutes after which a run short of images is
  // given up.
  await minutes(16)
  expect(run.getSnapshot()).toMatchObject({ hasTimedOutOnInsufficientImages: true, presetTypes: ['bw'] })
})

test('styles from the catalogs are tracked to the end, and a failed one does not affect the others', async () => {
  run.startApc({ presetTypes: ['colour'] })
  await minutes(1)
  const [socket] = sockets
  // The submission is sent as soon as the socket opens, so it can be read on the next line without
  // waiting.
  socket!.onopen!()
  expect(JSON.parse(socket!.sent[0]!)).toMatchObject({
    type: 'Submit',
    payload: {
      lrcats: ['/a/a.lrcat', '/b/a.lrcat'],
      start_index: 1,
      names: ['AI Preset 1', 'AI Preset 2', 'AI Preset 3'],
      colour_type: 'colour',
      history_step_filter: 'EditedAndExported',
    },
  })
  // The styles must be in place before the completion message, because the run looks them up by
  // the ids in it.
  engine.styles = [style('1', { status: 'Preprocessing' }), style('2', { status: 'Preprocessing' })]
  socket!.say('Completion', { style_ids: ['1', '2'] })
  await minutes(0.1)
  expect(run.getSnapshot()).toMatchObject({ currentProgressStep: 'preprocessing', canQuitApplicationSafely: false })
  // One failed style does not hold back the step: the other one is training, so the run is
  // training.
  engine.styles = [style('1', { status: 'Failed' }), style('2', { status: 'Training' })]
  await minutes(1)
  expect(run.getSnapshot().currentProgressStep).toBe('training')
  // Works once: it first replaces itself, then finishes the style and emits the download event
  // while a reading with the old list is still on its way. The run must still reach its end,
  // although that reading says "Training".
  engine.whileRead = () => {
    engine.whileRead = () => {}
    engine.styles = [
      style('1', { status: 'Failed' }),
      style('2', { status: 'Complete', model_id: 'm', model_downloaded: true }),
    ]
    emit('edit_model_download_completed', {} as EngineEvents['edit_model_download_completed'])
  }
  await minutes(1)
  expect(status()).toBe('idle')
})

test.each([
  ['the engine stops during the run', (socket: FakeSocket) => socket.onclose!()],
  ['no style is created', (socket: FakeSocket) => socket.say('Completion', { style_ids: [] })],
  ['the engine reports an error', (socket: FakeSocket) => socket.say('Error', { description: 'No edits' })],
  [
    'all styles fail',
    (socket: FakeSocket) => {
      engine.styles = [style('1', { status: 'Failed' })]
      socket.say('Completion', { style_ids: ['1'] })
    },
  ],
])('a run that fails says so and can be started again: %s', async (_, happen) => {
  // The list of sockets was emptied before the test, so the two expected at the end are the failed
  // submission and the one of the new run.
  run.startApc()
  await minutes(1)
  happen(sockets[0]!)
  await minutes(0.1)
  expect(status()).toBe('errorCouldNotCreatePresets')
  run.startApc()
  await minutes(1)
  expect([status(), sockets.length]).toEqual(['progress', 2])
})

test('nothing is sent after a run was cancelled', async () => {
  run.startApc()
  // Started but not awaited, so that the reset comes while the work begun by startApc() is still
  // pending.
  const sending = minutes(0)
  run.reset()
  await sending
  await minutes(1)
  expect([status(), sockets.length]).toEqual(['idle', 0])
})

test('a chosen catalog that cannot be read is reported', async () => {
  await addChosenCatalogs(['/damaged.lrcat'])
  await vi.advanceTimersByTimeAsync(2000)
  expect(toastQueue.current()).toMatchObject([{ type: 'error' }])
})

test('a drive is searched when catalogs are first needed, and again after the engine has restarted', async () => {
  // Collects the listener of each search, so the length tells how many were opened and a test can
  // close one.
  const searches: Parameters<Connect>[1][] = []
  const drives = createExternalStore({ getSnapshot: () => [{ driveVolumeUuid: 'a', mountPoint: '/a' } as Drive] })
  const source = { ...drives, hasStarted: false }
  const scans = new DriveCatalogScanningManager(source, (_, listener) => {
    searches.push(listener)
    return { isOpen: true, send() {}, close() {} }
  })
  // A notification alone must not open a search while hasStarted is false.
  source.notifySubscribers()
  expect([scans.getSnapshot()[0]!.status, searches.length]).toEqual(['unscanned', 0])
  source.hasStarted = true
  source.notifySubscribers()
  // Losing the connection marks the drive as failed. The engine's ready signal then opens a second
  // search.
  searches[0]!.closed()
  expect(scans.getSnapshot()).toMatchObject([{ status: 'error' }])
  notifyReady()
  expect([scans.getSnapshot()[0]!.status, searches.length]).toEqual(['scanning', 2])
})

test('returning from the editing program reads its changed catalogs and learns new corrections', async () => {
  // The background work does nothing without a token and an active account. The account was added
  // in load().
  vi.spyOn(authTokenStore, 'getToken').mockReturnValue('token')
  appStore.dispatch(markQuorrinReady())
  void styleBackgroundWorkflow(appStore)
  run.startApc() // finds the catalogs
  await minutes(11)
  run.reset()
  // The timed request for corrections comes every 45 minutes. The 11 minutes before and the 12
  // seconds after stay below that, so the extra request comes from the catalogs read on return.
  const before = engine.correctionsAskedFor
  for (const comeBack of comingBack) comeBack()
  // Twelve seconds cover the reading and the five quiet seconds after it. Several catalogs still
  // lead to one request.
  await minutes(0.2)
  expect(engine.correctionsAskedFor).toBe(before + 1)
})

test('a catalog keeps its counts while it is read again', async () => {
  run.startApc()
  await minutes(0.5)
  run.reset()
  const { totalAvailable } = catalogListStore.getSnapshot()
  // The reading takes 30 seconds and the check comes after 18, so the catalog is still being read
  // and must show its former counts.
  engine.readsFor = 30_000
  await catalogIndexingManager.addCatalogPaths(['/a/a.lrcat'], { forceReindex: true })
  await minutes(0.3)
  engine.readsFor = 100
  expect(totalAvailable).toBeGreaterThan(0)
  expect(catalogListStore.getSnapshot()).toMatchObject({ isAnyCatalogLoading: true, totalAvailable })
})

test('another run finds catalogs that were copied to the drive since the last one', async () => {
  run.startApc()
  await minutes(0.1)
  run.reset()
  // The name appears between two runs, so it is found only if the second run searches the drive
  // anew.
  catalogNames.push('copied.lrcat')
  run.startApc()
  await minutes(0.1)
  expect(catalogIndexingManager.getSnapshot().map(({ catalogPath }) => catalogPath)).toContain('/a/copied.lrcat')
})
