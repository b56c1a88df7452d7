import { once } from 'node:events'
import { fstatSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { isRunning } from '../files.ts'
import { createEngine } from './engine.ts'
import { keepLog } from './log.ts'
import { readOptions } from './options.ts'
import type { Database } from './records/database.ts'
import { createEngineServer } from './server/server.ts'

let database: Database | undefined
const options = readOptions(process.argv.slice(2))
keepLog(options.logPath)
endWithParent()
process.on('SIGINT', end)
process.on('SIGTERM', end)
process.on('unhandledRejection', error => console.error('Something was given up:', error))
// This may have left work half done, so a new process starts afresh.
process.on('uncaughtException', error => {
  console.error('The engine ends:', error)
  process.exit(1)
})

const engine = await createEngine(options)
database = engine.database
const server = createEngineServer(engine, options.secret).listen(options.listen)
await once(server, 'listening')
engine.scans.watch()
engine.drives.watch()
const { address, port } = server.address() as AddressInfo
console.log(`The engine listens on ${address}:${port}`)

/**
 * Ends the engine at once. A normal exit would wait for a drive that hangs, and leave other programs waiting for it
 * too.
 */
function end(): void {
  database?.close()
  for (const target of [-process.pid, process.pid]) // the whole group, if it is ours
    try {
      process.kill(target, 'SIGKILL')
    } catch {}
}

/** Ends the engine when its application is killed, because nobody else would. */
function endWithParent(): void {
  const parent = process.ppid
  if (parent === 1) {
    // The engine was started without an application, or that was killed a moment ago. Our standard input, which it
    // held, then ends.
    if (fstatSync(0).isSocket()) process.stdin.resume().once('end', end)
    return
  }
  setInterval(() => {
    if (process.ppid !== parent || !isRunning(parent)) end()
  }, 500).unref()
}
