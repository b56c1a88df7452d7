/*
 * Builds packs from a real temporary data folder, a child process and a local HTTP server, then
 * unpacks the zips and compares names and contents. The tests share that folder and the messages
 * collected in `told`, which is emptied before each test. Their order matters: the first expects
 * `chosen` to hold a single file at the end, and the second deletes that folder.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { buffer } from 'node:stream/consumers'
import { promisify } from 'node:util'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { type Entry, fromBuffer, type ZipFile } from 'yauzl'

const data = path.join(os.tmpdir(), `tessary-support-pack-${process.pid}`)
// Must be set before the modules load. Static imports would be evaluated ahead of this line, hence
// the dynamic ones below.
process.env.APP_DATA_PATH = data
const { runtime } = await import('../runtime.ts')
const { store } = await import('../store.ts')
const { downloadSupportPack, uploadSupportPackLite } = await import('./supportPack.ts')

const chosen = path.join(data, 'chosen')
const packs = path.join(data, 'cloud/support-packs')
const write = (name: string, text: string) => {
  mkdirSync(path.dirname(path.join(data, name)), { recursive: true })
  writeFileSync(path.join(data, name), text)
}
const told: unknown[][] = []
beforeAll(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  mkdirSync(chosen, { recursive: true })
  // One archive more than the pack is expected to hold: number 11 has to be left out.
  for (let number = 1; number <= 11; number++) write(`logs/main.log.${number}.gz`, '')
  write('logs/orvelle-quorrin.log', 'GET /projects?token=abcdef 200')
  write('logs/other.txt', '')
  // SQLite cannot read this, so the pack must fall back to copying the plain file.
  write('edit/style-assets/wedding/assets.db', 'damaged')
  store.setMainWindow({ send: (...message: unknown[]) => told.push(message) } as never)
})
beforeEach(() => void told.splice(0))
afterAll(() => rmSync(data, { recursive: true }))

/**
 * Keeps the order of the archive, which the first test compares. With `lazyEntries`, an entry
 * arrives only after `readEntry`, so none is missed between two awaits. Latin-1 maps each byte to
 * one character, so a database survives as a string and can be written back.
 */
async function unzip(bytes: Buffer): Promise<Map<string, string>> {
  const open = promisify<Buffer, object, ZipFile>(fromBuffer)
  const zip = await open(bytes, { lazyEntries: true })
  const read = promisify(zip.openReadStream.bind(zip) as (entry: Entry, done: (e: unknown, s: never) => void) => void)
  const files = new Map<string, string>()
  for (let left = zip.entryCount; left > 0; left--) {
    zip.readEntry()
    const [entry] = await once(zip, 'entry')
    files.set(entry.fileName, (await buffer(await read(entry))).toString('latin1'))
  }
  return files
}

test('the full pack contains logs, programs and readable databases, but no secrets', async () => {
  // This process keeps writing, as the engine does during a scan.
  const engine = `
    const engine = new (require('node:sqlite').DatabaseSync)(${JSON.stringify(path.join(data, 'data.db'))})
    engine.exec("PRAGMA journal_mode = WAL; CREATE TABLE projects (name); INSERT INTO projects VALUES ('Wedding')")
    engine.exec('INSERT INTO projects VALUES (zeroblob(50000000))')
    console.log('begins')
    setInterval(() => engine.exec("INSERT INTO projects VALUES ('Portraits')"), 1)`
  // What follows `--` belongs to the script and not to Node, so it merely shows up in the process
  // list.
  const other = spawn(process.execPath, ['-e', engine, '--', '--password', 'hunter2', 'a "b"'])
  onTestFinished(() => void other.kill())
  // The script prints only after the table and its first rows exist, so the pack cannot be built
  // too early.
  await once(other.stdout, 'data')
  vi.spyOn(runtime, 'showOpenDialog').mockResolvedValueOnce({ canceled: false, filePaths: [chosen] })
  await downloadSupportPack()

  expect(told.map(([channel, id]) => [channel, id])).toEqual([
    ['show-toast', 'toast.supportPack.generating'],
    ['show-toast', 'toast.supportPack.success'],
  ])
  // A single entry also proves that no `.part` file stays behind.
  const [name, ...others] = readdirSync(chosen)
  expect(name).toMatch(/^orvelle-tessary-support-pack-\d+\.zip$/)
  expect(others).toEqual([])
  const files = await unzip(readFileSync(path.join(chosen, name!)))
  expect([...files.keys()]).toEqual([
    ...['hardware.txt', 'ps.csv', 'system.txt', 'style-assets/wedding/assets.db', 'main.log'],
    ...Array.from({ length: 10 }, (_, index) => `main.log.${index + 1}.gz`),
    ...['orvelle-quorrin.log', 'data.db'],
  ])
  expect(files.get('ps.csv')).toMatch(/^USER,PID,PPID,%CPU,%MEM,VSZ,RSS,TTY,STAT,START,COMMAND\n/)
  // In CSV, quotes inside a field are doubled: `a "b"` becomes `a ""b""`, and the third quote at
  // the end closes the field.
  expect(files.get('ps.csv')).toContain('--password [REDACTED] a ""b"""')
  expect(files.get('orvelle-quorrin.log')).toBe('GET /projects?token=[REDACTED] 200')
  writeFileSync(path.join(data, 'copy.db'), files.get('data.db')!, 'latin1')
  using copy = new DatabaseSync(path.join(data, 'copy.db'))
  expect(copy.prepare('SELECT name FROM projects').get()).toEqual({ name: 'Wedding' })
})

test('nothing is written when no folder is chosen', async () => {
  rmSync(chosen, { recursive: true })
  vi.spyOn(runtime, 'showOpenDialog').mockResolvedValueOnce({ canceled: true, filePaths: [] })
  await downloadSupportPack()
  expect(told.at(-1)).toEqual(['clear-toast', 'support-generation'])
})

test('a folder that cannot be written to is reported', async () => {
  // The folder does not exist, so opening the output file fails.
  vi.spyOn(runtime, 'showOpenDialog').mockResolvedValueOnce({ canceled: false, filePaths: [path.join(data, 'gone')] })
  await downloadSupportPack()
  expect(told.at(-1)).toEqual(['show-toast', 'toast.supportPack.failed', 'error', { id: 'support-generation' }])
})

// Only 200 counts as success, so even 201 is reported as false. A silent upload still sends the
// pack but tells the window nothing.
test.each([
  ['arrives', 200, false, [['support-pack-lite-upload-finished', true, packs]]],
  ['gets another status', 201, false, [['support-pack-lite-upload-finished', false, packs]]],
  ['is silent', 200, true, []],
])('the small pack %s', async (_, status, silent, expected) => {
  const received: Buffer[] = []
  const server = createServer(async (request, response) => {
    received.push(await buffer(request))
    response.writeHead(status).end()
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  await uploadSupportPackLite(`http://127.0.0.1:${(server.address() as AddressInfo).port}/?signature=abc`, silent)
  server.close()
  expect(told).toEqual(expected)
  const files = await unzip(received[0]!)
  expect(files.has('main.log')).toBe(true)
  expect(files.has('data.db')).toBe(false)
  // The log is packed before the request is made, so the later rows check what the earlier uploads
  // logged.
  expect(files.get('main.log')).not.toContain('signature=abc')
})
