import { createHash } from 'node:crypto'
import { accessSync, constants, mkdirSync, rmSync } from 'node:fs'
import { createConnection, createServer, type Socket } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { setTimeout as sleep } from 'node:timers/promises'

/** Receives the arguments of a second process. Returns false if this process is ending and cannot use them. */
type OnSecond = (args: string[]) => boolean

/**
 * Makes this process the only one that uses a data folder. The lock is an open transaction on a small database, which
 * the system ends with the process, however that happens. A second process passes on its arguments and gets false, or
 * waits for the end of the first.
 */
export async function takeLock(folder: string, args: string[], onSecond: OnSecond): Promise<boolean> {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    accessSync(folder, constants.W_OK)
  } catch (error) {
    const message = `Nothing can be written into ${folder}, where projects, ratings and settings are kept.`
    throw new Error(`${message} Change that, then start again.`, { cause: error })
  }
  const address = socketAddress(folder)
  const deadline = Date.now() + 10_000
  do {
    if (holdDatabase(path.join(folder, 'lock'))) {
      await listen(address, onSecond)
      return true
    }
    if (await handOver(address, args)) return false
    await sleep(20) // the other process is just starting or ending
  } while (Date.now() < deadline)
  throw new Error('Another instance is running but does not answer.')
}

let held: DatabaseSync | undefined // this reference keeps the garbage collector from releasing the lock

/** SQLite's error codes: locked by another process, disk full, damaged, not a database. */
const [BUSY, FULL, DAMAGED, FOREIGN] = [5, 13, 11, 26]

function holdDatabase(file: string): boolean {
  const database = new DatabaseSync(file)
  try {
    database.exec('BEGIN EXCLUSIVE')
    held = database
    return held !== undefined
  } catch (error) {
    database.close()
    const { errcode } = error as { errcode?: number }
    if (errcode === BUSY) return false
    if (errcode === FULL)
      throw Object.assign(new Error('Your disk is full. Free up some space, then start again.'), { code: 'ENOSPC' })
    if (errcode !== DAMAGED && errcode !== FOREIGN) throw error
    rmSync(file) // nobody holds it, and it contains nothing
    return holdDatabase(file)
  }
}

function listen(address: string, onSecond: OnSecond): Promise<void> {
  if (process.platform !== 'win32') rmSync(address, { force: true }) // left behind by a process that was killed
  const server = createServer(socket => {
    readLine(socket).then(
      message => socket.end(onSecond(JSON.parse(message)) ? 'ok\n' : 'ending\n'),
      () => socket.destroy(),
    )
  })
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(address, resolve)
    server.unref()
    // This deletes the socket while the lock is still held. File managers that copy the folder would stop at it.
    process.once('exit', () => server.close())
  })
}

async function handOver(address: string, args: string[]): Promise<boolean> {
  const socket = createConnection(address)
  socket.setTimeout(3000, () => socket.destroy())
  socket.write(`${JSON.stringify(args)}\n`)
  const answer = await readLine(socket).catch(() => '')
  socket.destroy()
  return answer === 'ok'
}

/** Reads one line. On Windows, a side that closes its end can receive nothing more, so a line break ends a message. */
function readLine(socket: Socket): Promise<string> {
  return new Promise((resolve, reject) => {
    let all = ''
    socket.setEncoding('utf8')
    socket.on('data', text => {
      all += text
      if (all.endsWith('\n')) resolve(all.trimEnd())
    })
    socket.once('close', () => reject(new Error('The other instance has gone')))
    socket.on('error', reject)
  })
}

function socketAddress(folder: string): string {
  const name = `orvelle-${createHash('sha256').update(path.resolve(folder)).digest('hex').slice(0, 16)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  const near = path.join(folder, 'lock.socket')
  return near.length < 100 ? near : path.join(os.tmpdir(), `${name}.socket`) // the system's limit is 104 bytes
}
