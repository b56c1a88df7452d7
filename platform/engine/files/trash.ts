import { lstat, rm } from 'node:fs/promises'
import { atOnce } from './atOnce.ts'
import { asFailure, type Failure } from './problems.ts'

/** Deletes files; gives those that could not be. For a thread of its own. */
export async function deleteFiles({ files, forGood }: { files: string[]; forGood: boolean }) {
  const failed = new Map<string, Failure>()
  const each = async (some: string[], remove: (file: string) => Promise<void>) => {
    await atOnce(some, file => remove(file).catch(error => failed.set(file, asFailure(error))))
  }
  if (forGood) await each(files, file => rm(file, { force: true }))
  else {
    const { default: trash } = await import('trash') // large, and seldom needed
    for (let at = 0; at < files.length; at += FILES_IN_CALL) {
      const some = files.slice(at, at + FILES_IN_CALL)
      // One that fails holds up those beside it.
      await trash(some, { glob: false }).catch(() => each(some, file => trash(file, { glob: false })))
    }
    await each(files, async file => {
      if (!failed.has(file) && (await isThere(file))) throw new Error('It did not go to the trash')
    })
  }
  return failed
}

/** On some systems each call starts a program, and the longer its list, the longer each file takes. */
const FILES_IN_CALL = 100

const isThere = (file: string) =>
  lstat(file).then(
    () => true,
    () => false,
  )
