import { createHash } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { createConnection, createServer, type Socket } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { text } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'

/**
 * Makes this process the only one on a data folder. The lock is an open transaction on a small database: the system
 * drops it with the process, however that ends. Whoever comes second hands its arguments over and gets false.
 */
export async function takeLock(folder: string, args: string[], onSecond: (args: string[]) => void): Promise<boolean> {
  mkdirSync(folder, { recursive: true })
  const address = socketAddress(folder)
  const deadline = Date.now() + 10_000
  do {
    if (holdDatabase(path.join(folder, 'lock'))) {
      await listen(address, onSecond)
      return true
    }
    if (await handOver(address, args)) return false
    await sleep(20) // the holder is just starting, or just ending
  } while (Date.now() < deadline)
  throw new Error('Another instance is running but does not answer.')
}

let held: DatabaseSync | undefined // kept, or the garbage collector would open the lock

function holdDatabase(file: string): boolean {
  const database = new DatabaseSync(file)
  try {
    database.exec('BEGIN EXCLUSIVE')
    held = database
    return held !== undefined
  } catch {
    database.close()
    return false
  }
}

function listen(address: string, onSecond: (args: string[]) => void): Promise<void> {
  if (process.platform !== 'win32') rmSync(address, { force: true }) // left by a holder that was killed
  const server = createServer({ allowHalfOpen: true }, (socket: Socket) => {
    socket.on('error', () => {})
    text(socket)
      .then(message => {
        const args = JSON.parse(message)
        socket.end('ok')
        onSecond(args)
      })
      .catch(() => socket.destroy())
  })
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(address, resolve)
    server.unref()
  })
}

async function handOver(address: string, args: string[]): Promise<boolean> {
  const socket = createConnection({ path: address, allowHalfOpen: true })
  socket.setTimeout(3000, () => socket.destroy())
  socket.end(JSON.stringify(args))
  return (await text(socket).catch(() => '')) === 'ok'
}

function socketAddress(folder: string): string {
  const name = `orvelle-${createHash('sha256').update(path.resolve(folder)).digest('hex').slice(0, 16)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  const near = path.join(folder, 'lock.socket')
  return near.length < 100 ? near : path.join(os.tmpdir(), `${name}.socket`) // the system's limit is 104 bytes
}
