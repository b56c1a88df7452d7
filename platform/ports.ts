import { once } from 'node:events'
import net, { type AddressInfo } from 'node:net'

/**
 * Keeps a port for processes that follow one another. Windows has nothing of the kind, nor has the last Node for Macs with
 * an Intel processor.
 */
export const BoundSocket: typeof net.BoundSocket | undefined =
  process.platform === 'win32' ? undefined : net.BoundSocket

/** Gives the port, which is free again by then; of 0 the system makes one. Fails where somebody has it. */
export async function tryPort(port: number): Promise<number> {
  const server = net.createServer().listen(port, '127.0.0.1')
  await once(server, 'listening')
  const { port: given } = server.address() as AddressInfo
  await new Promise(closed => server.close(closed))
  return given
}
