import { createServer } from 'node:net'

/**
 * Each test process has its own twenty ports, below those that the system gives to programs that ask for any port.
 * Browsers refuse to open port 10080.
 */
const first = 10_100 + (process.pid % 1000) * 20
let given = 0

export async function findFreePort(): Promise<number> {
  for (;;) {
    const port = first + (given++ % 20)
    if (await isFree(port)) return port
  }
}

function isFree(port: number): Promise<boolean> {
  return new Promise(resolve => {
    const server = createServer().once('error', () => resolve(false))
    server.listen(port, '127.0.0.1', () => server.close(() => resolve(true)))
  })
}
