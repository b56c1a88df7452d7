/*
 * Runs the whole shipping sequence against a simulated macOS: the commands open, pgrep, ps and
 * lsof are answered from variables that each test sets. A test fills the list of process states,
 * ships, and then compares the reported codes and the recorded open commands. The real process
 * reader is used, so its parsing is tested as well. The last test checks only the choice of a
 * sample catalog.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CommandResult } from '../helpers/spawnWorker.ts'
import { shipToLightroomClassic } from './lightroomClassic.ts'
import { sampleCatalogFor } from './sampleCatalogs.ts'

/** The results of the checks, one after another: a process with its state, none, or a failure. The last one repeats. */
let looks: (readonly [pid: string, state: string] | 'closed' | 'failure')[]
let catalog: string
let opened: string[][]
/**
 * The code sits on the error because the process reader takes 1 from pgrep as a closed program and
 * other codes as a failure.
 */
const answer = (data: string | null, code?: number): CommandResult => ({
  data,
  error: code === undefined ? null : Object.assign(new Error('failed'), { code }),
})
// Pauses end at once, so a limit of 150 passes is reached without waiting.
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))
vi.mock('../support/log.ts', () => ({ log: { info() {}, warn() {}, error() {} } }))
vi.mock('../helpers/helpers.ts', () => ({
  onDrive: async (_: string, files: string[]) => files.filter(file => file !== '/shoot/gone.nef'),
  async execCommandOnFork(program: string, args: string[]) {
    if (program === 'open') opened.push(args)
    if (program === 'lsof') return answer(`p7\nn/library\nn${catalog}\n`)
    // One check of a running program calls pgrep and then ps, but must use up one entry. So pgrep
    // only peeks at a process and ps removes it, while a closed program or a failure is removed by
    // pgrep, where that check ends.
    const [look] = looks
    if (program === 'ps') {
      if (looks.length > 1) looks.shift()
      return answer(`  PID STAT\n${look![0]} ${look![1]}\n`)
    }
    if (program !== 'pgrep') return answer('')
    if (look === 'closed' || look === 'failure') {
      if (looks.length > 1) looks.shift()
      return answer(null, look === 'closed' ? 1 : 2)
    }
    return answer(`${look![0]}\n`)
  },
}))

beforeEach(() => {
  // The open catalog is looked up on macOS only, so the tests pretend to run there.
  vi.stubGlobal('process', { ...process, platform: 'darwin' })
  opened = []
  catalog = '/catalogs/Été.lrcat'
})
afterEach(() => vi.unstubAllGlobals())

async function ship(given: { lrCatalogPath?: string; shipAllImages?: boolean }, cancelAfter = Infinity) {
  const codes: unknown[] = []
  // With cancelAfter 3, the first three questions get false and the fourth gets true.
  let asked = 0
  await shipToLightroomClassic(
    {
      appPath: '/Lr.app',
      files: ['/shoot/a.nef', '/shoot/gone.nef'],
      projectPath: '/shoot',
      lrCatalogPath: '',
      shipAllImages: false,
      shipWithPlugin: false,
      ...given,
    },
    (code, handoff) => codes.push(handoff ? [code, handoff.shipImageCount] : code),
    () => asked++ >= cancelAfter,
  )
  return codes
}

test('files go at once to the open catalog or to a program that is closed', async () => {
  looks = ['closed']
  expect(await ship({})).toEqual([['ship-command-sent-successfully', 1]])
  looks = [['7', 'S']]
  // The count is 1 although the folder is sent, because it counts the listed files that exist.
  expect(await ship({ lrCatalogPath: catalog, shipAllImages: true })).toEqual([['ship-command-sent-successfully', 1]])
  expect(opened).toEqual([
    ['-a', '/Lr.app', '/shoot/a.nef'],
    ['-a', '/Lr.app', '/shoot'],
  ])
})

test('for another catalog, the program closes, restarts and settles first', async () => {
  // The first entry answers the check before launching. The next two are the wait for closing, and
  // the last three the wait for starting, where R is still busy and S is ready.
  looks = [['7', 'S'], ['7', 'R'], 'closed', 'closed', ['8', 'R'], ['8', 'S']]
  expect(await ship({ lrCatalogPath: '/other.lrcat' })).toEqual([
    'completed-shutdown',
    ['ship-command-sent-successfully', 1],
  ])
  expect(opened).toEqual([
    ['-a', '/Lr.app', '/other.lrcat'],
    ['-a', '/Lr.app', '/shoot/a.nef'],
  ])
})

// Six failed checks end the wait before the notice of pass 25, so that case has one code. A
// hanging program is given up at its 26th unresponsive check, just after the notice.
test.each<[string, typeof looks, unknown[]]>([
  ['never closes', [['7', 'S']], ['awaiting-shutdown', 'failed-shutdown']],
  [
    'hangs',
    [
      ['7', 'S'],
      ['7', 'T'],
    ],
    ['awaiting-shutdown', 'unresponsive-shutdown'],
  ],
  ['cannot be seen', [['7', 'S'], 'failure'], ['bad-command-lightroom-status']],
  ['never starts', ['closed'], ['jogging-start', 'jogging-start', 'jogging-start', 'awaiting-start', 'failed-start']],
])('the program %s', async (_, found, codes) => {
  looks = found
  expect(await ship({ lrCatalogPath: '/other.lrcat' })).toEqual(codes)
})

test('a cancelled wait ends without an error', async () => {
  looks = [['7', 'S']]
  expect(await ship({ lrCatalogPath: '/other.lrcat' }, 3)).toEqual([])
})

// 13.2 is below 13.3.0 and falls to v13+, while 11.5 reaches the last entry, which starts at
// 0.0.0.
test.each([
  ['13.2', 'v13+'],
  ['15.4.1', 'v15.4+'],
  ['11.5', 'v11-'],
  ['', 'v13.3+'],
])('a new catalog for version %s', (version, key) => expect(sampleCatalogFor(version).key).toBe(key))
