import { appendFileSync, renameSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { formatWithOptions } from 'node:util'

const LARGEST = 10 * 1024 * 1024
const KEPT = 10

/** Writes everything that goes to the console into the engine's own log too. It never grows beyond eleven files. */
export function keepLog(folder: string): void {
  const file = join(folder, 'orvelle-quorrin.log')
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {}) // nobody listens any more
  for (const level of ['log', 'warn', 'error'] as const) {
    const say = console[level].bind(console)
    console[level] = (...words: unknown[]) => {
      say(...words)
      try {
        if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > LARGEST) rotate(file)
        appendFileSync(file, `${new Date().toISOString()} ${level} ${formatWithOptions({}, ...words)}\n`)
      } catch {} // a full disk must not end the engine
    }
  }
}

function rotate(file: string): void {
  rmSync(`${file}.${KEPT}`, { force: true })
  for (let number = KEPT - 1; number > 0; number--)
    if (statSync(`${file}.${number}`, { throwIfNoEntry: false }))
      renameSync(`${file}.${number}`, `${file}.${number + 1}`)
  renameSync(file, `${file}.1`)
}
