import { once } from 'node:events'
import { createEngine } from './engine.ts'
import { readOptions } from './options.ts'
import { createEngineServer } from './server.ts'

const options = readOptions(process.argv.slice(2))
const engine = createEngine(options)
const server = createEngineServer(engine).listen(options.port, options.host)
await once(server, 'listening')
const address = server.address()
console.log(`The engine listens on ${options.host}:${typeof address === 'object' && address ? address.port : ''}`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => process.exit(0))
