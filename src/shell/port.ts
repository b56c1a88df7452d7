import { execFile } from 'node:child_process'
import { readdir, readFile, readlink } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'

const run = promisify(execFile)

/**
 * The wanted port, freed if need be. Another one when it stays taken: the program of another user of this machine has it
 * then, and its engine would show that user's photographs here.
 */
export async function settlePort(wanted: number): Promise<number> {
  if (await tryPort(wanted)) return wanted
  await freePort(wanted).catch(() => {})
  for (let tries = 0; tries < 10; tries++) {
    if (await tryPort(wanted)) return wanted
    await sleep(50)
  }
  return (await tryPort(0)) ?? wanted
}

/** The port that one can listen at, if any; 0 asks for any. */
function tryPort(port: number): Promise<number | undefined> {
  const server = createServer()
  return new Promise(done => {
    server.once('error', () => done(undefined))
    server.listen(port, '127.0.0.1', () => {
      const { port } = server.address() as AddressInfo
      server.close(() => done(port))
    })
  })
}

/** Ends by force whatever listens on the port. Rejects when that cannot be found out. */
export async function freePort(port: number): Promise<void> {
  for (const id of await findListeners(port)) {
    if (id === process.pid) continue
    try {
      process.kill(id, 'SIGKILL')
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ESRCH') throw error
    }
  }
}

async function findListeners(port: number): Promise<number[]> {
  if (process.platform === 'win32') return readNetstat((await run('netstat', ['-nao'])).stdout, port)
  if (process.platform === 'darwin') {
    const { stdout } = await run('lsof', ['-nP', `-iTCP:${port}`, '-sTCP:LISTEN', '-t']).catch(error => {
      if (error.code === 1) return { stdout: '' } // nobody listens
      throw error
    })
    return stdout.split('\n').filter(Boolean).map(Number)
  }
  return findLinuxListeners(port)
}

/** The ids of the processes whose local address has the port. */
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
