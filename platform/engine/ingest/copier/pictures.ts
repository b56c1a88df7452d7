import { setTimeout as sleep } from 'node:timers/promises'
import type { ShotInformation } from '../../contract.ts'
import { shownType } from '../../folders/photographs.ts'
import { readable } from '../../folders/readable.ts'
import { quickPicture } from '../../pictures/pictures.ts'
import type { NoPicture, QuickPicture } from '../../pictures/types.ts'
import { readShots, type ShotMetadata, type ShotToRead } from '../../scan/shots.ts'

type Files = ShotToRead['files']

/** Returns a small picture of a photograph on a card. */
export async function thumbOf(files: Files, size: number): Promise<QuickPicture | NoPicture> {
  const type = shownType(files.map(({ type }) => type))
  const { path } = files.find(file => file.type === type)!
  // For some RAW files, only ExifTool finds the pictures inside.
  const metadata = /\.(cr3|raf|rw2)$/i.test(path) ? (await tell(files))?.source : undefined
  return await quickPicture({ file: readable(path), metadata }, size)
}

export async function informationOf(files: Files): Promise<ShotInformation> {
  return (await tell(files))?.shot ?? {}
}

const TOGETHER_MS = 20
let waiting: Files[] = []
let answers: Promise<Map<string, ShotMetadata>> | undefined

/**
 * Reads the metadata of a photograph. A page asks for many thumbnails at once, so one run of ExifTool reads them all.
 */
async function tell(files: Files): Promise<ShotMetadata | undefined> {
  waiting.push(files)
  answers ??= sleep(TOGETHER_MS).then(async () => {
    const together = waiting
    waiting = []
    answers = undefined
    const told = await readShots(together.map(files => ({ id: files[0]!.path, files, notes: null })))
    return new Map(told.map(shot => [shot.id, shot]))
  })
  return (await answers).get(files[0]!.path)
}
