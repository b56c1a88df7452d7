/*
 * Gathers logs, facts about the machine and, for the full pack, databases into a zip, which is
 * either saved in a folder or uploaded. Both ways share `buildSupportPackZip` and hand it a
 * function that consumes the zip as a stream. Sources that are absent are mostly skipped with a
 * warning, so that a pack is still made without them. Temporary copies of databases have to
 * outlive the stream, so they are deleted only after the consumer has finished.
 */
import { execFile } from 'node:child_process'
import { createWriteStream } from 'node:fs'
import { copyFile, mkdtemp, readdir, readFile, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { backup, DatabaseSync } from 'node:sqlite'
import type { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { gunzip, gzip } from 'node:zlib'
import { ZipFile } from 'yazl'
import { findSupportPacks } from '../cloud.ts'
import { checkPathExists } from '../files/files.ts'
import { getHardwareInfo, getProcessList, getSystemText } from '../machine.ts'
import { mainMessages } from '../messages.ts'
import { getAppDataPath, getDatabasePaths, getEditDataPath, getShipItDir } from '../paths.ts'
import { runtime } from '../runtime.ts'
import { store } from '../store.ts'
import { getMainMessage } from '../texts.ts'
import { log, logFile, MAX_ARCHIVED_LOGS } from './log.ts'
import { redactSecrets } from './redact.ts'

/** Handles requests to upload the small pack. */
export function initSupportPack(): void {
  mainMessages.on('do-support-pack-lite-upload', ({ signedS3Url, silent }) =>
    uploadSupportPackLite(signedS3Url, silent),
  )
}

/** Saves the logs, information about the machine and the databases for support, in a folder that the user chooses. */
export async function downloadSupportPack(): Promise<void> {
  if (!store.getMainWindow()) return
  const id = 'support-generation'
  // This toast is persistent, so each way out of the block below sends another message with the
  // same id: cleared, success or failed.
  mainMessages.send('show-toast', 'toast.supportPack.generating', 'info', { id, persistent: true })
  try {
    const { canceled, filePaths } = await runtime.showOpenDialog({
      title: getMainMessage('supportPack.chooseFolder'),
      buttonLabel: getMainMessage('dialog.save'),
      properties: ['openDirectory'],
    })
    const [folder] = filePaths
    if (canceled || !folder) return mainMessages.send('clear-toast', id)
    const time = Date.now()
    await savePack(path.join(folder, `orvelle-tessary-support-pack-${time}.zip`))
    log.info(`Generated support pack -> ${time}`)
    mainMessages.send('show-toast', 'toast.supportPack.success', 'success', { id })
  } catch (error) {
    log.error('Failed to generate support pack', error)
    mainMessages.send('show-toast', 'toast.supportPack.failed', 'error', { id })
  }
}

/**
 * Writes under a temporary name in the same folder and renames at the end, so a file with the
 * final name is complete. After a success the `.part` file is gone already, which `force`
 * tolerates. The mode lets only the user's own account read it.
 */
async function savePack(file: string): Promise<void> {
  const part = `${file}.part`
  try {
    await buildSupportPackZip(true, pack => pipeline(pack, createWriteStream(part, { mode: 0o600 })))
    await rename(part, file)
  } finally {
    await rm(part, { force: true })
  }
}

/** Uploads the small pack. The address grants access, so it is never logged. */
export async function uploadSupportPackLite(address: string, silent: boolean): Promise<void> {
  let success = false
  try {
    // Without databases the pack is held in memory. A buffer also has a known length, which
    // `fetch` sends along, unlike that of a stream.
    const body = await buildSupportPackZip(false, buffer)
    const { status } = await fetch(address, { method: 'PUT', body })
    log.info(`Uploaded support pack lite (status ${status})`)
    success = status === 200
  } catch (error) {
    log.error('Failed to upload support pack lite', error)
  }
  if (!silent) mainMessages.send('support-pack-lite-upload-finished', success, findSupportPacks())
}

// ------------------------------------------------------------------------------------------ the archive

/** Passes the zip to `take` while it is being written, because the databases may be larger than the memory. */
export async function buildSupportPackZip<Taken>(
  withDatabases: boolean,
  take: (pack: Readable) => Promise<Taken>,
): Promise<Taken> {
  const zip = new ZipFile()
  const pack = zip.outputStream as Readable
  // An error of the zip, such as a file that cannot be read, is not passed on to its output by
  // itself. Destroying the stream makes `take` reject instead of waiting for data that never
  // comes.
  zip.on('error', error => pack.destroy(error as Error))
  pack.on('error', () => {}) // the receiver of the pack gets the error, even if it happened before
  // Leaves out missing and empty texts, for instance when `sampleEngine` has nothing to return.
  const addText = (name: string, text: string | undefined) => {
    if (text) zip.addBuffer(Buffer.from(text), name)
  }
  const copies = withDatabases ? await mkdtemp(path.join(getAppDataPath(), 'support-pack-')) : ''
  const addDatabase = async (file: string, name: string) => {
    if (!(await checkPathExists(file))) return
    // Flattens the name so that no subfolders are needed: "style-assets/wedding/assets.db" becomes
    // "style-assets-wedding-assets.db".
    const copy = path.join(copies, name.replaceAll('/', '-'))
    await copyDatabase(file, copy)
    // Only the path is handed over here; the content is read while the zip is being written.
    zip.addFile(copy, name)
  }
  try {
    addText('hardware.txt', redactSecrets(await getHardwareInfo()))
    addText('ps.csv', await getProcessList())
    if (process.platform === 'darwin') addText('quorrin-sample.txt', await sampleEngine())
    addText('system.txt', await getSystemText())
    if (process.platform === 'darwin')
      for (const { name, content } of await readInstallerFiles()) zip.addBuffer(content, name)
    if (withDatabases) {
      const edit = getEditDataPath()
      // The last value is the folder's name in the zip, which can differ from the one on disk:
      // "lrcat-index" becomes "lrcat-indexes". A folder that cannot be listed counts as empty.
      for (const [folder, file, name] of [
        [path.join(edit, 'style-assets'), 'assets.db', 'style-assets'],
        [path.join(edit, 'derived-data', 'lrcat-index'), 'index.db', 'lrcat-indexes'],
      ] as const)
        for (const entry of await readdir(folder).catch(() => []))
          await addDatabase(path.join(folder, entry, file), `${name}/${entry}/${file}`)
    }
    // The check is needed because `listLogs` names some files without knowing whether they exist.
    for (const file of await listLogs())
      if (await checkPathExists(file)) zip.addBuffer(await readLog(file), path.basename(file))
    if (withDatabases) await addDatabase(getDatabasePaths().primary, 'data.db')
    // Tells the zip that no entries follow. Without it the stream would not end, and `take` would
    // wait forever.
    zip.end()
    // The `await` matters: without it the `finally` block would delete the copies while the zip
    // still reads them.
    return await take(pack)
  } finally {
    if (copies) await rm(copies, { recursive: true, force: true })
  }
}

/** Copies all pages in one step. Otherwise, each write of the engine would restart the copy. */
const ALL_PAGES = 2 ** 31 - 1

/** Copies a database with its own backup function, because the engine keeps writing. Copies a damaged one as a file. */
async function copyDatabase(file: string, copy: string): Promise<void> {
  try {
    using source = new DatabaseSync(file, { readOnly: true })
    await backup(source, copy, { rate: ALL_PAGES })
  } catch (error) {
    log.warn(`${path.basename(file)} is copied as it is`, error)
    // Overwrites whatever an interrupted backup has left at that path. If this fails as well, the
    // whole pack fails.
    await copyFile(file, copy)
  }
}

/** Returns the newest logs first, and the application's before the engine's. */
async function listLogs(): Promise<string[]> {
  const folder = path.dirname(logFile)
  const names = await readdir(folder).catch((error): string[] => {
    log.warn('Failed to read log directory for support pack', error)
    return []
  })
  // A name that does not match gives NaN, which fails the comparison and is dropped. Sorting by
  // number puts "main.log.2.gz" before "main.log.10.gz"; sorting by text would do the opposite.
  const archives = (pattern: RegExp) =>
    names
      .map(name => ({ name, number: Number(pattern.exec(name)?.[1]) }))
      .filter(({ number }) => number <= MAX_ARCHIVED_LOGS)
      .sort((a, b) => a.number - b.number)
      .map(({ name }) => name)
  const logs = [
    'main.log',
    ...archives(/^main\.log\.(\d+)\.gz$/),
    'orvelle-quorrin.log',
    ...archives(/^orvelle-quorrin\.log\.(\d+)(?:\.gz)?$/),
  ].map(name => path.join(folder, name))
  return process.platform === 'darwin' ? [...logs, '/var/log/system.log'] : logs
}

/** Removes secrets from logs that other programs write. Our own log never contains any. */
async function readLog(file: string): Promise<Buffer> {
  const content = await readFile(file)
  // This covers the archives too, such as "main.log.3.gz", which therefore go into the pack
  // without being unpacked.
  if (path.basename(file).startsWith('main.log')) return content
  const isPacked = file.endsWith('.gz')
  const clean = cleanText(isPacked ? await promisify(gunzip)(content) : content)
  // Packed again, so that the content still fits the name's ending.
  return isPacked ? promisify(gzip)(clean) : clean
}

/**
 * A zero byte marks binary content, such as a binary plist. It is returned unchanged, because
 * decoding it as UTF-8 would replace invalid bytes and damage it.
 */
const cleanText = (content: Buffer) =>
  content.includes(0) ? content : Buffer.from(redactSecrets(content.toString('utf8')))

/**
 * Returns undefined when the engine is not running or sampling fails, so the pack is built without
 * this entry. Otherwise the pack waits about three seconds for it.
 */
async function sampleEngine(): Promise<string | undefined> {
  const engine = store.getQuorrinManager()
  if (!engine?.running) return void log.info('Quorrin not running, skipping sample')
  const id = engine.process?.pid
  if (!id) return void log.info('Quorrin PID not available, skipping sample')
  log.info(`Sampling quorrin process (PID: ${id}) for 3 seconds...`)
  try {
    // Output beyond 10 MiB makes the call reject, and the sample is then left out.
    const sample = promisify(execFile)('/usr/bin/sample', [String(id), '3'], { maxBuffer: 10_485_760 })
    return redactSecrets((await sample).stdout)
  } catch (error) {
    log.error('Failed to sample quorrin process:', error)
  }
}

/** Reads the files that the system's update installer has written about its work. */
async function readInstallerFiles(): Promise<{ name: string; content: Buffer }[]> {
  const names = await readdir(getShipItDir()).catch((error): string[] => {
    log.warn('Failed to read ShipIt directory for support pack', error)
    return []
  })
  const files = names
    .filter(name => /\.(log|plist)$/i.test(name))
    .map(async name => {
      // Caught for each file, since one rejection would make `Promise.all` lose the others. A
      // failed file gives an empty list, which `flat` removes.
      try {
        return [{ name: `shipit/${name}`, content: cleanText(await readFile(path.join(getShipItDir(), name))) }]
      } catch (error) {
        log.warn(`Failed to read ShipIt entry ${name} for support pack`, error)
        return []
      }
    })
  return (await Promise.all(files)).flat()
}
