import { extname } from 'node:path'
import { FORMERLY, stateOf } from '../../copies.ts'
import { isToldInside } from '../contract.ts'
import { levelCropOf } from '../develop/level.ts'
import type { DevelopSettings } from '../develop/settings.ts'
import { shifted, type WhiteBalance } from '../develop/whiteBalance.ts'
import { asFailure } from '../files/problems.ts'
import { beyond, DECISIONS, type Decision, isSame } from '../records/told.ts'
import { type Balanced, readWhiteBalances } from './balance.ts'
import { cameraRawOf } from './cameraRaw.ts'
import { cropProperties, type Decisions, writeDecisions } from './decisions.ts'
import { writeEdits } from './edits.ts'
import { type Beside, changeSideFiles, type Outcome, type Written } from './files.ts'
import { changeInside, tellInside } from './inside.ts'
import type { SideFile } from './xmp.ts'

export interface DecidedPhotograph extends Decisions, Beside {
  image: string
  /** Its other files that were copied with it. */
  others?: string[]
}
export interface EditedPhotograph extends Balanced, Beside {
  edits: { style: string; name: string; isMain: boolean; settings: DevelopSettings }[]
  /** Shows whether it is tilted: then it is made level, unless somebody has cropped it. */
  picture?: Uint8Array
  /** It is a copy for another program. */
  isForOthers?: boolean
}
/** How it came out: the white balance of each edit, and by how many degrees it was levelled. */
export type EditOutcome = Outcome & { whites?: (WhiteBalance | undefined)[]; levelled?: number }

/** What the process that writes side files can be asked for. */
export const sideFileTasks = {
  /** Outcomes by the image. */
  async writeDecisions(
    photographs: DecidedPhotograph[],
    language: string,
    isForOthers = false,
  ): Promise<Map<string, Outcome>> {
    const outcomes = new Map<string, Outcome>()
    /** Those that should tell it themselves. */
    const tellingOf = ({ path, others = [], told, since, reading }: DecidedPhotograph) => {
      const own = reading?.own ?? {}
      const isTold = DECISIONS.every(what => isSame(what, beyond(own, told), beyond(own, own)))
      const mayDiffer = isForOthers && DECISIONS.some(what => since[what] !== undefined) // a copy may tell what was taken back
      return isTold && !mayDiffer ? [] : [path, ...others].filter(isWrittenInto)
    }
    await changeSideFiles(
      photographs,
      async (file, photograph, writtenAt) => {
        const isChanged = writeDecisions(file, photograph, language, writtenAt)
        const isThere = isChanged || writtenAt !== undefined
        return (isForOthers && isThere && (await noteStates(file, tellingOf(photograph)))) || isChanged
      },
      ({ image }, outcome) => outcomes.set(image, outcome),
    )
    const inside = photographs.flatMap(photograph => {
      const { image, told, since, reading } = photograph
      const outcome = outcomes.get(image)!
      if ('problem' in outcome || !outcome.type) return []
      const isOwn = (what: Decision) => since[what] !== undefined || !!reading?.own[what]
      const without = DECISIONS.filter(what => isSame(what, told) && isOwn(what))
      return tellingOf(photograph).map(path => ({ image, path, type: outcome.type, without }))
    })
    const left = new Set(isForOthers ? await tellInside(inside) : inside.map(({ path }) => path))
    for (const { image, path } of inside)
      if (left.has(path)) outcomes.set(image, { ...(outcomes.get(image) as Written), isBesideOnly: true })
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
    const levelled = new Map<string, number>()
    const change = async (file: SideFile, photograph: EditedPhotograph) => {
      const { picture, path } = photograph
      const isCropped = file.text('crs:HasCrop') === 'True'
      const level = picture && !isCropped ? await levelCropOf(picture).catch(() => undefined) : undefined
      if (level) {
        file.change(cropProperties(level))
        levelled.set(path, level.angle)
      }
      const own = whitesOf(photograph)
      const edits = photograph.edits.map(({ settings, style: _, ...edit }, at) => ({
        ...edit,
        settings: cameraRawOf(settings, own[at]),
      }))
      return writeEdits(file, edits, today) || !!level
    }
    // Editing programs look for the settings of DNG files in these themselves.
    const inside = photographs.filter(({ path, isForOthers }) => isForOthers && isWrittenInto(path))
    await changeSideFiles(
      photographs,
      async (file, photograph) => {
        const isChanged = await change(file, photograph)
        return (inside.includes(photograph) && (await noteStates(file, [photograph.path]))) || isChanged
      },
      (photograph, outcome) => {
        const { path } = photograph
        outcomes.set(path, { ...outcome, whites: whitesOf(photograph), levelled: levelled.get(path) })
      },
    )
    const written = inside.filter(({ path }) => !('problem' in outcomes.get(path)!))
    for (const path of await changeInside(written, change))
      outcomes.set(path, asFailure(new Error('The copy cannot be written into')))
    return outcomes
  },
}
export type SideFileTasks = typeof sideFileTasks

const isWrittenInto = (path: string) => isToldInside(extname(path).slice(1))

/** Of copies that are written into next: else they would not be known as copies any more. */
async function noteStates(file: SideFile, copies: string[]): Promise<boolean> {
  if (!copies.length) return false
  const states = new Set(file.text(FORMERLY)?.split(' '))
  for (const copy of copies) states.add(await stateOf(copy))
  return file.change({ [FORMERLY]: [...states].join(' ') })
}
