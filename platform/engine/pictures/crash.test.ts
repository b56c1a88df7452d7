import { copyFile, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { analysePicture } from './pictures.ts'

/** Makes each process that opens a file of this name end at once, as a fault in a decoder does. */
const CRASHES = `import fs from 'node:fs'
  import { syncBuiltinESMExports } from 'node:module'
  const { open } = fs.promises
  fs.promises.open = (path, ...rest) =>
    String(path).endsWith('crashes.jpg') ? process.kill(process.pid, 'SIGKILL') : open(path, ...rest)
  syncBuiltinESMExports()`

test('a file that crashes its decoder costs no other photograph its findings', async () => {
  vi.stubEnv('NODE_OPTIONS', `--import=data:text/javascript,${encodeURIComponent(CRASHES)}`)
  const folder = await mkdtemp(join(tmpdir(), 'crash-'))
  const photograph = join(import.meta.dirname, '../../../test/photographs/people-1.jpg')
  const analyse = async (name: string) => {
    const file = join(folder, name)
    await copyFile(photograph, file)
    return (await analysePicture({ file, preview: `${file}.preview`, thumb: `${file}.thumb` })).problem
  }
  const found = await Promise.all(['1.jpg', 'crashes.jpg', '2.jpg', 'also-crashes.jpg', '3.jpg'].map(analyse))
  expect(found).toEqual([undefined, 'failed', undefined, 'failed', undefined])
  await rm(folder, { recursive: true })
})
