import { once } from 'node:events'
import net, { type AddressInfo } from 'node:net'

/**
 * Holds a port for several processes, one after another. It does not exist on Windows, nor in the last Node for Macs
 * with an Intel processor.
 */
export const BoundSocket: typeof net.BoundSocket | undefined =
  process.platform === 'win32' ? undefined : net.BoundSocket

/** Checks that a port is free and returns it. With 0, the system chooses one. Rejects when the port is in use. */
export async function tryPort(port: number): Promise<number> {
  const server = net.createServer().listen(port, '127.0.0.1')
  await once(server, 'listening')
  const { port: given } = server.address() as AddressInfo
  await new Promise(closed => server.close(closed))
  return given
}
