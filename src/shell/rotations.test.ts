import { once } from 'node:events'
import { createServer } from 'node:http'
import { expect, test } from 'vitest'
import { findFreePort } from '../../test/freePort.ts'

const port = await findFreePort()
process.env.QUORRIN_PORT = String(port)
process.env.QUORRIN_SECRET = 'secret'
const { getImageRotation } = await import('./rotations.ts')

test("a picture has the engine's current rotation, or its last one while the engine is away", async () => {
  let rotation = '6'
  const engine = createServer(({ url }, response) => {
    if (url === '/secret/assets/1/thumb?size=2') response.setHeader('Rotation', rotation)
    response.end('picture')
  }).listen(port, '127.0.0.1')
  await once(engine, 'listening')
  expect(await getImageRotation(`http://localhost:${port}/secret/assets/1/thumb?size=2`)).toBe(6)
  rotation = '8'
  expect(await getImageRotation('/assets/1/thumb?size=2')).toBe(8)
  expect(await getImageRotation('/assets/2/thumb')).toBeUndefined()
  engine.close().closeAllConnections()
  expect(await getImageRotation('/assets/1/thumb?size=2')).toBe(8)
})
