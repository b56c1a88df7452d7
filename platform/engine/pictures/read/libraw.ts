import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'

/** What it said while it read the last files. */
export const complaints: string[] = []

/** It wants to be told that it is in a thread of a browser: for threads and processes that do nothing else. */
export async function loadLibRaw() {
  Object.assign(globalThis, { WorkerGlobalScope: Object })
  const { default: start } = await import('libraw-wasm/dist/libraw.js')
  const wasmBinary = await readFile(createRequire(import.meta.url).resolve('libraw-wasm/dist/libraw.wasm'))
  return await start({ wasmBinary, printErr: text => complaints.push(text) })
}
