// The process that learns styles: it holds tens of thousands of edits for a moment, and reads catalogs on slow drives.
import { existsSync } from 'node:fs'
import { answerTasks } from '../../taskProcess.ts'
import type { EditedImage } from '../catalogs/questions.ts'
import { countImages, readEdits } from '../catalogs/questions.ts'
import type { EngineStyle, TrainingCatalog } from '../contract.ts'
import { cameraMatrixOf } from '../develop/cameraMatrix.ts'
import type { StyleModel } from '../develop/style.ts'
import { whiteBalanceOf } from '../develop/whiteBalance.ts'
import { type Moved, nowAt } from '../drives/places.ts'
import type { Seen } from '../pictures/find/lightSeen.ts'
import { exposureOf } from '../pictures/find/lightSeen.ts'
import { readMetadata } from '../pictures/metadata.ts'
import type { PictureSource } from '../pictures/types.ts'
import { snapshot } from '../records/database.ts'
import { beliefIn, countsOf, editsOfFiles, findCorrections, type Given } from './corrections.ts'
import { NO_SHIFT, toEdits } from './edits.ts'
import { type Edit, foretell, learnStyle, usualSettings } from './learn.ts'
import { Lights, type Looked } from './lights.ts'
import { findLooks, isOtherLook, lookOf, traitsOf } from './looks.ts'
import type { Order } from './order.ts'

/** As many as anybody can choose; of more some from everywhere. */
const MOST = 30_000

export interface LearnerPlaces {
  /** Where it is kept what was seen of photographs. */
  lights: string
  /** Where it is noted what a catalog holds, by the path of the catalog. */
  indexes: Record<string, string>
  /** Drives that came back under another letter or name since. */
  moved: Moved
}

let lights: Lights | undefined
const lightsAt = (file: string) => (lights ??= new Lights(file))

const learnerTasks = {
  /** The photographs to learn from, and those among them that nobody has looked at yet. */
  choose(order: Order, places: LearnerPlaces): { total: number; unseen: string[] } {
    const files = chosenEdits(order, places).map(({ file }) => file)
    const known = lightsAt(places.lights).of(files)
    return { total: files.length, unseen: files.filter(file => !known.has(file)) }
  },

  /** What their files tell; kept until their pictures have been looked at. */
  async readShots(files: string[], { moved }: LearnerPlaces): Promise<PictureSource[]> {
    const lying = files.map(file => nowAt(file, moved))
    const found = await readMetadata(lying.filter(file => existsSync(file))) // each missing one would take a second
    return await Promise.all(
      lying.map(async (file, at) => {
        const metadata = found.get(file)
        if (!metadata) return { file }
        const { balance, shot } = metadata
        const matrix = balance && shot.model ? await cameraMatrixOf(shot.model, file) : undefined
        const white = matrix && whiteBalanceOf(...balance!, matrix)
        shots.set(files[at]!, { white, exposure: exposureOf(shot, balance) })
        return { file, metadata }
      }),
    )
  },
  /** Of those that cannot be shown nothing was seen. */
  note(seen: readonly (readonly [file: string, seen: Seen | undefined])[], places: LearnerPlaces): void {
    const looked = seen.map(([file, light]): [string, Looked] => {
      const { white, exposure } = shots.get(file) ?? {}
      shots.delete(file)
      return [file, { seen: light && { ...light, ...exposure }, white }]
    })
    lightsAt(places.lights).keep(looked)
  },

  /** Nothing: there is too little to learn from. */
  learn(order: Order, places: LearnerPlaces): Learned | undefined {
    const chosen = chosenEdits(order, places)
    const known = lightsAt(places.lights).of(chosen.map(({ file }) => file))
    const corrected = new Set((order.corrections ?? []).flatMap(({ files }) => files))
    const seen = chosen.filter(({ file }) => known.get(file)?.seen)
    const images = withoutOtherLooks(seen, corrected)
    const { edits: all, isWhiteKnown } = toEdits(images, known)
    const { kept = 0 } = order
    const belief = beliefIn(
      images.filter(({ file }) => corrected.has(file)).length,
      typeof kept === 'number' ? { count: kept, belief: 0 } : kept,
    )
    const counts = countsOf(images, corrected, belief)
    const edits = all.flatMap((edit, at) => {
      return Array<Edit>(counts[at]!).fill({ ...edit, isCorrection: corrected.has(images[at]!.file) })
    })
    if (edits.length < FEWEST) return undefined
    const isGrey = edits.filter(({ settings }) => settings.greyMix).length > edits.length / 2
    return {
      model: learnStyle(edits, belief),
      belief,
      kind: isGrey ? 'bw' : 'colour',
      images: new Set(chosen.map(({ file }) => file)).size,
      score: foretell(edits),
      isWhiteKnown,
    }
  },

  /** Of what the style has given, as the engine's database tells. */
  findCorrections(style: string, database: string, { indexes }: LearnerPlaces) {
    const question = 'select file, settings, given_at as givenAt from given where style = ?'
    const rows = snapshot<{ file: string; settings: string; givenAt: number }>(database, question, style)
    const given = Array.from(rows, (row): Given => ({ ...row, settings: JSON.parse(row.settings) }))
    return findCorrections(given, indexes)
  },

  findLooks(catalogs: TrainingCatalog[], places: LearnerPlaces) {
    return findLooks(allEdits(catalogs, places))
  },
}
export type LearnerTasks = typeof learnerTasks

export interface Learned {
  model: StyleModel
  /** How far it follows corrections. */
  belief: number
  kind: EngineStyle['preset_type']
  images: number
  /** How much nearer it comes to the photographer than their usual settings, on shoots that it did not see: 1 at most. */
  score: number
  /** Else photographs keep the camera's white balance. */
  isWhiteKnown: boolean
}

/** With fewer a style would only repeat single photographs. */
const FEWEST = 20

const shots = new Map<string, { white: Looked['white']; exposure: Partial<Seen> }>()

function allEdits(catalogs: TrainingCatalog[], { indexes, moved }: LearnerPlaces): EditedImage[] {
  const there = catalogs.filter(({ lrcat_path }) => existsSync(lrcat_path)) // others the photographer has deleted
  const asked = there.map(catalog => ({ ...catalog, index: indexes[catalog.lrcat_path]! }))
  const counts = countImages(asked).map(count => count ?? 0)
  const share = Math.min(1, MOST / counts.reduce((sum, count) => sum + count, 0))
  return newest(asked.flatMap((catalog, at) => readEdits({ ...catalog, moved, most: Math.ceil(counts[at]! * share) })))
}

/** A new version of the editing program copies the catalog: the edits of the old one lie there still. Others were corrected twice. */
function newest(edits: readonly EditedImage[]): EditedImage[] {
  const found = new Map<string, EditedImage>()
  for (const image of edits) {
    const kind = `${!!image.edit.settings.greyMix} ${image.file}`
    if (image.editedAt >= (found.get(kind)?.editedAt ?? 0)) found.set(kind, image)
  }
  return [...found.values()]
}

function chosenEdits({ lrcats, kind, look, corrections = [] }: Order, places: LearnerPlaces): EditedImage[] {
  const corrected = corrections.flatMap(({ lrcat_path, files }) =>
    editsOfFiles(lrcat_path, places.indexes[lrcat_path]!, files),
  )
  const edits = newest([...allEdits(lrcats, places), ...corrected])
  const grey = edits.filter(({ edit }) => edit.settings.greyMix)
  const isGrey = kind ? kind === 'bw' : grey.length > edits.length / 2
  const ofKind = isGrey ? grey : edits.filter(({ edit }) => !edit.settings.greyMix)
  return look ? ofKind.filter(({ edit }) => lookOf(traitsOf(edit), look.middles) === look.own) : ofKind
}

/** What was corrected while the style had another look, or has got another one since, says nothing about this one. */
function withoutOtherLooks(images: readonly EditedImage[], corrected: ReadonlySet<string>): readonly EditedImage[] {
  const own = images.filter(({ file }) => !corrected.has(file))
  if (!own.length) return images
  const usual = { settings: usualSettings(own.map(({ edit }) => ({ ...edit.settings, ...NO_SHIFT }))) }
  return images.filter(({ file, edit }) => !corrected.has(file) || !isOtherLook(usual, edit))
}

answerTasks(learnerTasks)
