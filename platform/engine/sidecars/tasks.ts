import type { Crop } from '../contract.ts'
import type { DevelopSettings } from '../develop/settings.ts'
import { shifted, type WhiteBalance } from '../develop/whiteBalance.ts'
import { type Balanced, readWhiteBalances } from './balance.ts'
import { cameraRawOf } from './cameraRaw.ts'
import { cropProperties, type Decisions, writeDecisions } from './decisions.ts'
import { writeEdits } from './edits.ts'
import { changeSideFiles, type Outcome } from './files.ts'

export interface DecidedPhotograph {
  image: string
  path: string
  decisions: Decisions
}
export interface EditedPhotograph extends Balanced {
  edits: { name: string; isMain: boolean; settings: DevelopSettings }[]
  /** Makes it level, unless somebody has cropped it. */
  level?: Crop
}
/** How it came out, and the white balance of each edit. */
export type EditOutcome = Outcome & { whites?: (WhiteBalance | undefined)[] }

/** What the process that writes side files can be asked for. */
export const sideFileTasks = {
  /** Outcomes by the image. */
  async writeDecisions(photographs: DecidedPhotograph[], language: string): Promise<Map<string, Outcome>> {
    const outcomes = new Map<string, Outcome>()
    await changeSideFiles(
      photographs,
      (file, { decisions }) => writeDecisions(file, decisions, language),
      ({ image }, outcome) => outcomes.set(image, outcome),
    )
    return outcomes
  },

  /** Outcomes by the path. */
  async writeEdits(photographs: EditedPhotograph[]): Promise<Map<string, EditOutcome>> {
    const outcomes = new Map<string, EditOutcome>()
    const today = new Date().toISOString().slice(0, 10)
    const whites = await readWhiteBalances(photographs)
    const whitesOf = ({ path, edits }: EditedPhotograph) =>
      edits
        .map(({ settings }) => whites.has(path) && shifted(whites.get(path)!, settings))
        .map(white => white || undefined)
    await changeSideFiles(
      photographs,
      (file, photograph) => {
        const own = whitesOf(photograph)
        const edits = photograph.edits.map(({ settings, ...edit }, at) => ({
          ...edit,
          settings: cameraRawOf(settings, own[at]),
        }))
        if (photograph.level && file.text('crs:HasCrop') !== 'True') file.change(cropProperties(photograph.level))
        writeEdits(file, edits, today)
        return true
      },
      (photograph, outcome) => outcomes.set(photograph.path, { ...outcome, whites: whitesOf(photograph) }),
    )
    return outcomes
  },
}
export type SideFileTasks = typeof sideFileTasks
