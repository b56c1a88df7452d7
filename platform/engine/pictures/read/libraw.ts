import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'

/** What the library complained about while it read the last files. */
export const complaints: string[] = []

/**
 * Loads the library that develops RAW files. It has to believe that it runs in a browser's thread, so this is only for
 * threads and processes that do nothing else.
 */
export async function loadLibRaw() {
  Object.assign(globalThis, { WorkerGlobalScope: Object })
  const { default: start } = await import('libraw-wasm/dist/libraw.js')
  const wasmBinary = await readFile(createRequire(import.meta.url).resolve('libraw-wasm/dist/libraw.wasm'))
  return await start({ wasmBinary, printErr: text => complaints.push(text) })
}
