import type { Answer, Display, XClient } from 'x11'
import { within } from '../within.ts'

const ANSWERS_WITHIN_MS = 1000

/** Names for which the server uses numbers. */
const names = [
  ...(['XdndAware', 'XdndProxy', 'XdndSelection', 'XdndActionCopy', 'XdndActionMove'] as const),
  ...(['XdndEnter', 'XdndPosition', 'XdndStatus', 'XdndLeave', 'XdndDrop', 'XdndFinished'] as const),
  ...(['text/uri-list', 'TARGETS', 'ATOM', '_NET_WM_PID', 'WM_CLASS'] as const),
  ...(['_NET_WM_WINDOW_TYPE', '_NET_WM_WINDOW_TYPE_DND'] as const),
]
type Name = (typeof names)[number]

/** A connection to the server that draws the windows on Linux. */
export interface XServer {
  client: XClient
  root: number
  atoms: Record<Name, number>
}

/** Rejects when there is no server or it refuses the connection. */
export async function connect(stream?: object): Promise<XServer> {
  if (!stream && !process.env.DISPLAY) throw new Error('There is no X server')
  const { default: x11 } = await import('x11')
  const connected = ask<Display>(answer => {
    // Errors are ignored, because a window can disappear while it is being asked about.
    x11.createClient({ shm: 'off', stream }, answer).on('error', () => {})
  })
  const { client, screen } = await within(ANSWERS_WITHIN_MS, connected, 'The X server does not answer')
  const ids = await Promise.all(names.map(name => ask<number>(answer => client.InternAtom(false, name, answer))))
  const atoms = Object.fromEntries(names.map((name, at) => [name, ids[at]])) as XServer['atoms']
  return { client, root: screen[0]!.root, atoms }
}

export function ask<Value>(request: (answer: Answer<Value>) => void): Promise<Value> {
  return new Promise((resolve, reject) => request((error, value) => (error ? reject(error) : resolve(value))))
}

/** Returns the number that a window stores under a name, or 0. */
export async function readNumber(server: XServer, window: number, name: Name): Promise<number> {
  const data = await read(server, window, name, 1)
  return data.length < 4 ? 0 : data.readUInt32LE()
}

/** Returns the name of the program that shows a window, in small letters, or an empty text. */
export async function readProgram(server: XServer, window: number): Promise<string> {
  const data = await read(server, window, 'WM_CLASS', 64)
  return data.toString('latin1').split('\0')[0]!.toLowerCase()
}

/** Returns what a window stores under a name. `length` counts portions of four bytes. */
async function read({ client, atoms }: XServer, window: number, name: Name, length: number): Promise<Buffer> {
  const found = ask<{ data: Buffer }>(answer => client.GetProperty(0, window, atoms[name], 0, 0, length, answer))
  return await found.then(({ data }) => data).catch(() => Buffer.alloc(0))
}
