/*
 * Runs whole transfers against an engine and a file system that exist only as variables. The mocks
 * read these variables when they are called, so a test sets up files, locks, drives or the moment
 * of cancelling first and then calls `run`. The mocks in turn note what was moved, rated and
 * removed from the shoot. `run` shortens the result to strings of ids, which the tests compare
 * together with those notes and the photographs left in the store. `beforeEach` restores the
 * variables, so no test depends on another.
 */
import { posix } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { smallDocument, storeWith } from '../../../test/smallProject.ts'
import { type AppStore, provideStore } from '../../core/store.ts'
import type { FileTransfer, TransferResult } from '../../shell/channels.ts'
import { imageEvents } from '../../viewer/engineEvents.ts'
import type { ShipFile, TransferArguments } from '../model/operations.ts'
import { runTransferOperation } from './transfer.ts'

/** The engine's files, keyed by image id, and the images whose side file cannot be written. */
let engineFiles: Record<string, string[]>
let unwritable: string[]
/** The path of a photograph whose side file belongs to another photograph, and the paths that got their side files. */
let sharedNamePath: string
let rated: string[]
/** The names of files that cannot be moved or copied. */
let locked: string[]
let room: {
  available: number
  size: number
  /** The size of copies from an earlier attempt. */
  copied: number
  volumes: [shoot: string, destination: string]
  /** Whether another program fills the drive meanwhile. */
  isFilled?: boolean
}
/**
 * The ids that the engine was asked to delete from the shoot, in the order of the requests.
 */
const forgotten: string[] = []
/**
 * Runs after the ids are noted and before the engine answers, so a test can let something happen
 * in between.
 */
let whileForgetting = async () => {}
let cancelling: AbortController
/** The photographer cancels while files are listed for this time. */
let cancelledAtListing: number
/** Photographs whose decisions only their side files tell. */
let jpegs: string[]
type Given = { id: string; attributes: { path: string } }
let transferred: FileTransfer[]
vi.mock('../../clients/engine/request.ts', () => ({
  async request(name: string, { query, body }: { query: { _path: string }; body: { data: Given[] } }) {
    if (name === 'createProject') return { data: { data: { id: 'p', attributes: { path: '/out', status: 7 } } } }
    // Undefined for requests without a body. The branches that use it belong to requests that have
    // one.
    const ids = body?.data.map(({ id }) => id)
    if (name === 'deleteAssets') {
      forgotten.push(...ids)
      await whileForgetting()
    }
    if (name === 'writeSideFiles') {
      const pathOf = ({ attributes }: Given) => attributes.path
      rated.push(...body.data.map(pathOf).filter(path => path !== sharedNamePath))
      // Compared by path and not by id. Once the same photograph lies in another folder, its name
      // is no longer taken.
      const named = body.data.flatMap(file => (pathOf(file) === sharedNamePath ? file.id : []))
      // These errors carry no `meta`, unlike those for a taken name, so the two kinds can be told
      // apart.
      const errors = unwritable.filter(id => ids.includes(id)).map(id => ({ id }))
      const taken = named.map(id => ({ id, meta: { problem: 'nameTaken' } }))
      return { data: { data: null, errors: [...errors, ...taken], meta: { beside: jpegs } } }
    }
    if (name === 'listFiles') {
      // Counts down with each listing. A start at 2 cancels during the second listing, and a start
      // at 0 goes negative at once and does not cancel.
      if (--cancelledAtListing === 0) cancelling.abort()
      const file = (id: string, path: string) => ({
        attributes: { path, type: path.endsWith('xmp') ? 'XMP' : 'RAW' },
        relationships: { asset: { data: { type: 'asset', id } } },
      })
      // A photograph that is missing from `engineFiles` simply has no files in the answer.
      return { data: { data: ids.flatMap(id => (engineFiles[id] ?? []).map(path => file(id, path))) } }
    }
    if (name !== 'listDrives') return { data: {} }
    // A question about `/out` gets the volume of the destination, and another path gets that of
    // the shoot.
    const volume_uuid = room.volumes[query._path === '/out' ? 1 : 0]
    const attributes = { available_space: room.available, volume_uuid, mount_point: '/' }
    return { data: { data: [{ id: 'drive', attributes }] } }
  },
}))
vi.mock('../../clients/engine/assets.ts', () => ({
  readAssets: async () => ({ data: smallDocument({ a: {}, b: {}, c: {} }) }),
}))
Object.assign(tessaryApi, {
  fileHelper: { path: posix },
  log: { info() {}, error() {}, warn() {} },
  fileSystem: {
    // Judges by the first path alone: under `/out` it gives the size already copied, elsewhere the
    // full size, and 0 for an empty list.
    sumFileSizes: async ([file]: string[]) => [null, file?.startsWith('/out') ? room.copied : file ? room.size : 0],
    getFilesFromPath: async () => [null, ['a.CR3']],
    transferFiles: async (transfers: FileTransfer[]): Promise<TransferResult[]> => {
      transferred = transfers
      // Takes effect after the first check of free space, so only a check that follows the
      // transfer sees the full drive.
      if (room.isFilled) room.available = 0
      // Compared with the end of the path, so `b.xmp` locks the side file of `b` but not the
      // photograph.
      return transfers.map(data =>
        locked.some(name => data.origin.endsWith(name))
          ? { type: 'failure', data, error: new Error('locked') }
          : { type: 'success', data },
      )
    },
  },
})

let store: AppStore
beforeEach(() => {
  store = storeWith({ a: {}, b: {}, c: {} })
  provideStore(store)
  // Each photograph has two files, so a complete transfer moves both.
  engineFiles = Object.fromEntries(['a', 'b', 'c'].map(id => [id, [`/shoot/${id}.CR3`, `/shoot/${id}.xmp`]]))
  unwritable = []
  sharedNamePath = ''
  rated = []
  locked = []
  room = { available: 1000, size: 10, copied: 0, volumes: ['one', 'another'] }
  forgotten.length = 0
  whileForgetting = async () => {}
  cancelling = new AbortController()
  cancelledAtListing = 0
  jpegs = []
  transferred = []
})

async function run(
  type: TransferArguments['type'],
  places: Record<string, string> = {},
  projectAction: TransferArguments['projectAction'] = 'none',
) {
  // `places` changes the path given to the operation but not the files that the engine lists.
  const files = ['a', 'b', 'c'].map(
    (id): ShipFile => ({ id, path: `${places[id] ?? '/shoot'}/${id}.CR3`, isRaw: true }),
  )
  const [error, result] = await runTransferOperation({
    type,
    destination: '/out',
    destinationRelationship: 'none',
    projectAction,
    filesToProcess: files,
    onOperationStart() {},
    onProgress() {},
    signal: cancelling.signal,
    projectId: 'p',
    transactionId: 't',
  })
  // Joined to a string such as `ab`, which shows both membership and order in one comparison.
  const ids = (some: readonly ShipFile[] = []) => some.map(({ id }) => id).join('')
  const { besideOnly } = result?.meta ?? {}
  return {
    error,
    files: ids(result?.files),
    succeeded: ids(result?.succeeded),
    failed: ids(result?.failed),
    besideOnly,
  }
}

test('only photographs that arrived with all their files leave the shoot', async () => {
  // `b` loses only its side file, so it is in `files` but also in `failed` and stays in the shoot.
  // `c` has a side file but no photograph in the list, so nothing of it is moved.
  locked = ['b.xmp']
  engineFiles.c = ['/shoot/c.xmp']
  expect(await run('move')).toEqual({ error: null, files: 'ab', succeeded: 'a', failed: 'bc' })
  expect(transferred.some(({ assetId }) => assetId === 'c')).toBe(false)
  expect(forgotten).toEqual(['a'])
  expect(store.getState().images.images.ids).toEqual(['b', 'c'])
})

test.each(['copy', 'move'] as const)(
  'a %s that is cancelled while its files are listed leaves all in place',
  async type => {
    cancelledAtListing = 2 // the first time, only their sizes are wanted
    jpegs = ['a']
    // `toEqual` ignores undefined values, so this also shows that `besideOnly` is not reported for
    // a cancelled transfer, although the engine named `a`.
    expect(await run(type)).toEqual({ error: null, files: '', succeeded: '', failed: 'abc' })
    expect(transferred).toEqual([])
    expect(forgotten).toEqual([])
  },
)

test('a photograph without saved stars is not moved, and one already at the destination stays in the shoot', async () => {
  unwritable = ['b']
  // `c` succeeds without being moved, because it already lies in `/out`. `b` is left out of
  // `files`, since a move holds back what has no side file.
  expect(await run('move', { c: '/out' })).toEqual({ error: null, files: 'ac', succeeded: 'ac', failed: 'b' })
  // A set, because `a` appears once for each of its two files.
  expect(new Set(transferred.map(({ assetId }) => assetId))).toEqual(new Set(['a']))
  expect(forgotten).toEqual(['a'])
})

test('a shoot that has followed its photographs to the destination shows them again', async () => {
  expect(await run('move', {}, 'create')).toMatchObject({ succeeded: 'abc' })
  expect(forgotten).toEqual(['a', 'b', 'c'])
  // All three were deleted from the list before, so they can be here only because they were added
  // again.
  expect(store.getState().images.images.ids).toEqual(['a', 'b', 'c'])
})

test('photographs that the engine finds in a subfolder before all are off the list are shown', async () => {
  whileForgetting = async () => {
    // Lets the event arrive while the request to delete is still unanswered.
    await null
    imageEvents.project_asset_added!({ data: smallDocument({ a: {} }).data[0]! })
  }
  await run('move')
  expect(forgotten).toEqual(['a', 'b', 'c'])
  expect(store.getState().images.images.ids).toEqual(['a', 'b', 'c'])
})

test('a photograph with the name of another one gets its side file once it has moved', async () => {
  sharedNamePath = '/shoot/b.CR3'
  expect(await run('move')).toEqual({ error: null, files: 'abc', succeeded: 'abc', failed: '' })
  // The first round rates `a` and `c`, while `b` is refused under its old path. After the move it
  // is asked for again under `/out`, where the name is free.
  expect(rated).toEqual(['/shoot/a.CR3', '/shoot/c.CR3', '/out/b.CR3'])
})

test('a copy without its stars counts as arrived and is reported', async () => {
  unwritable = ['b']
  // Unlike in a move, `b` is transferred without its side file: it is in `files`, and `failed`
  // only reports the missing stars.
  expect(await run('copy')).toEqual({ error: null, files: 'abc', succeeded: 'ac', failed: 'b' })
  expect(forgotten).toEqual([])
})

test('copies and moves to another drive need free space', async () => {
  room = { available: 9, size: 10, copied: 0, volumes: ['one', 'one'] }
  const full = { type: 'insufficient-disk-space', payload: { transferBytes: 10, availableBytes: 9 } }
  expect((await run('copy')).error).toEqual(full)
  // 2 of the 10 bytes are already there, so the remaining 8 fit into the 9 available.
  room.copied = 2
  expect((await run('copy')).error, 'the rest has room').toBeNull()
  expect((await run('move')).error).toBeNull()
  room.volumes = ['one', 'another']
  // Without the earlier copies the full 10 bytes are needed again, which is more than 9.
  room.copied = 0
  expect((await run('move')).error).toEqual(full)
  // 100 bytes pass the first check. The transfer then leaves 0, so the second check, made for the
  // failed `b`, reports a full drive together with what did arrive.
  room = { ...room, available: 100, isFilled: true }
  locked = ['b.CR3']
  expect(await run('move')).toMatchObject({ error: { type: full.type }, succeeded: 'ac', failed: 'b' })
})
