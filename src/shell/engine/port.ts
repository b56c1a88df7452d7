import { execFile, spawn } from 'node:child_process'
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { readdir, readFile, readlink } from 'node:fs/promises'
import { promisify } from 'node:util'
import { BoundSocket, tryPort } from '../../../platform/ports.ts'

const run = promisify(execFile)

interface SettledPort {
  port: number
  /** The socket on which its engines listen, one after another: the number of an open file of this process. */
  socket?: number
}

/**
 * Returns a port for this program's engine alone. It is the wanted one, unless another program uses it. That could be
 * another copy of this program, whose engine would show its photographs here.
 */
export async function settlePort(wanted: number): Promise<SettledPort> {
  for (let port = wanted; ; port = await tryPort(0)) {
    if (BoundSocket) {
      const socket = await holdPort(port, BoundSocket)
      if (socket !== undefined) return { port, socket }
    } else if ((await claimUdpPort(port)) && (await isFree(port))) return { port }
  }
}

/**
 * Keeps the port for as long as this process runs. While no engine is running, requests wait for the next one, and no
 * other user can answer in its place. Other programs could still take a port on which nobody has listened, so a
 * separate program listens at once and does nothing else. If this process listened, it would take connections away from
 * the engine.
 */
async function holdPort(port: number, Bound: NonNullable<typeof BoundSocket>): Promise<number | undefined> {
  let bound: InstanceType<typeof Bound>
  try {
    bound = new Bound({ host: '127.0.0.1', port })
  } catch {
    return
  }
  const listenOnce = "require('node:net').createServer().listen({ fd: 3 }, () => process.exit())"
  const stdio = ['ignore', 'ignore', 'ignore', bound.fd()] as const
  const [code] = await once(spawn(process.execPath, ['-e', listenOnce], { stdio: [...stdio] }), 'exit')
  if (code === 0) return bound.fd()
  bound.close()
}

/**
 * Holds the UDP port of the same number for as long as this process runs. This way, two programs that start at the same
 * moment do not choose the same port.
 */
function claimUdpPort(port: number): Promise<boolean> {
  const socket = createSocket('udp4').unref()
  return new Promise(done => {
    socket.once('error', () => done(false))
    socket.bind({ port, address: '127.0.0.1', exclusive: true }, () => done(true))
  })
}

export const isFree = (port: number): Promise<boolean> =>
  tryPort(port).then(
    () => true,
    () => false,
  )

/** Kills a process group: its leader and all the processes it has started. */
export function endGroup(leader: number): void {
  if (process.platform === 'win32') {
    execFile('taskkill', ['/pid', String(leader), '/T', '/F'], { windowsHide: true }, () => {})
    return
  }
  try {
    process.kill(-leader, 'SIGKILL')
  } catch {} // all have ended
}

/** Returns the ids of the processes that listen on the port. */
export async function findListeners(port: number): Promise<number[]> {
  if (process.platform === 'win32')
    return readNetstat((await run('netstat', ['-nao'], { windowsHide: true })).stdout, port)
  if (process.platform === 'darwin') {
    const { stdout } = await run('lsof', ['-nP', `-iTCP:${port}`, '-sTCP:LISTEN', '-t']).catch(error => {
      if (error.code === 1) return { stdout: '' } // nothing listens
      throw error
    })
    return stdout.split('\n').filter(Boolean).map(Number)
  }
  return findLinuxListeners(port)
}

/** Returns the ids of the processes whose local address has this port. */
export function readNetstat(output: string, port: number): number[] {
  const ids = output.split('\n').flatMap(line => {
    const [protocol, local = '', , ...rest] = line.trim().split(/\s+/)
    return protocol === 'TCP' && local.endsWith(`:${port}`) ? [Number(rest.at(-1))] : []
  })
  return [...new Set(ids)].filter(id => id > 0)
}

async function findLinuxListeners(port: number): Promise<number[]> {
  const tables = await Promise.all(['tcp', 'tcp6'].map(name => readFile(`/proc/net/${name}`, 'utf8').catch(() => '')))
  const sockets = new Set(readSocketTable(tables.join('\n'), port))
  if (!sockets.size) return []
  const ids = (await readdir('/proc')).filter(name => /^\d+$/.test(name))
  const holds = await Promise.all(
    ids.map(async id => {
      const files = await readdir(`/proc/${id}/fd`).catch(() => [])
      const links = await Promise.all(files.map(file => readlink(`/proc/${id}/fd/${file}`).catch(() => '')))
      return links.some(link => sockets.has(link))
    }),
  )
  return ids.filter((_, at) => holds[at]).map(Number)
}

const LISTENING = '0A'

export function readSocketTable(table: string, port: number): string[] {
  const wanted = `:${port.toString(16).toUpperCase().padStart(4, '0')}`
  return table.split('\n').flatMap(line => {
    const fields = line.trim().split(/\s+/)
    return fields[1]?.endsWith(wanted) && fields[3] === LISTENING ? [`socket:[${fields[9]}]`] : []
  })
}
