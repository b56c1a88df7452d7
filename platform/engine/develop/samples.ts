import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { ProjectStatus } from '../contract.ts'
import { lightOf } from '../pictures/find/lightSeen.ts'
import type { ImageRow } from '../records/images.ts'
import { findingsOf, readStored } from '../scan/pictureOf.ts'
import type { Tools } from '../scan/stage.ts'
import { applySettings } from './development.ts'
import { settingsFor } from './style.ts'
import { modelOf } from './styles.ts'

/** These landscapes show styles until the photographer has photographs here. LICENCES.md names who took them. */
const LANDSCAPES = ['hills', 'stream', 'mountains', 'sunset'].map(name =>
  join(import.meta.dirname, 'samples', `${name}.jpg`),
)
const COVER = 800
const PAIR = 1440
const PAIRS = 8
/** In a large shoot, only the first images are considered, so that no request has to wait. */
const LOOKED_THROUGH = 2000
const PICTURES_KEPT = 24

/**
 * Returns a photograph before and after. It is the same one for all styles, because people compare them. Without a
 * model there is none.
 */
export const coverPictures = async (engine: Tools, styleId: string): Promise<Uint8Array[]> =>
  await pairOf(engine, styleId, await coverOf(samplesOf(engine).slice(0, PAIRS)), COVER)

/** Returns the first photograph that is colourful, and neither dark nor bright. */
async function coverOf([sample, ...others]: readonly Sample[]): Promise<Sample> {
  if (!sample) return { file: LANDSCAPES[0]! }
  const picture = await pictureOf(sample, COVER)
  const { brightness, colourfulness } = picture ? await lightOf(picture) : {}
  return Math.abs(brightness ?? 9) < 1 && colourfulness! > 0.15 ? sample : await coverOf(others)
}

/** Returns pairs of before and after, with the same photographs for each style. */
export async function previewPictures(engine: Tools, styleId: string): Promise<Uint8Array[]> {
  const samples = samplesOf(engine).slice(0, PAIRS)
  return (await Promise.all(samples.map(sample => pairOf(engine, styleId, sample, PAIR)))).flat()
}

async function pairOf(engine: Tools, styleId: string, sample: Sample, size: number): Promise<Uint8Array[]> {
  const model = modelOf(engine.database, styleId)
  const picture = model && (await pictureOf(sample, size))
  return picture ? [picture, applySettings(picture, settingsFor(model, await lightOf(picture)))] : []
}

interface Sample {
  file: string
  rotation?: number
}

/** Returns the best photographs of the shoots that were opened last, each from another scene. Copies count once. */
function samplesOf({ database, previews, projects }: Tools): Sample[] {
  const latest = projects
    .list()
    .filter(({ attributes }) => !(attributes.status & ProjectStatus.Archived))
    .toSorted((a, b) => (a.attributes.last_accessed < b.attributes.last_accessed ? 1 : -1))
    .slice(0, 4)
  const best = latest.flatMap(({ id }) => {
    const images = database.all<ImageRow & { score: number }>(
      `select * from (select * from images where project = ? and gone = 0 and score is not null limit ${LOOKED_THROUGH})
        order by score desc limit 40`,
      id,
    )
    const scenes = Map.groupBy(images, ({ scene }) => JSON.parse(scene!).scene_id)
    return [...scenes.values()].slice(0, PAIRS).map(([image]) => image!)
  })
  const made = best
    .toSorted((a, b) => b.score - a.score)
    .map(image => {
      const found = findingsOf(image)
      const file = previews.files(image.project, image.id).preview
      return { file, rotation: image.turned ?? found?.rotation, hash: found?.hash }
    })
    .filter(({ file }) => existsSync(file)) // a shoot that has just left the archive has no pictures yet
  const own = Array.from(Map.groupBy(made, ({ hash }) => hash).values(), ([first]) => first!)
  return own.length >= LANDSCAPES.length ? own : [...own, ...LANDSCAPES.map(file => ({ file }))]
}

/** Returns the picture upright, or undefined if the preview was deleted. */
async function pictureOf({ file, rotation = 1 }: Sample, size: number): Promise<Buffer | undefined> {
  const key = `${file} ${rotation} ${size}`
  const known = pictures.get(key)
  if (known) return known
  const stored = await readStored(file).catch(() => undefined)
  if (!stored) return undefined
  const picture = await sharp(stored)
    .rotate({ 3: 180, 6: 90, 8: 270 }[rotation] ?? 0)
    .resize({ width: size, height: size, fit: 'inside', withoutEnlargement: true })
    .jpeg({ quality: 82 })
    .toBuffer()
  pictures.set(key, picture)
  if (pictures.size > PICTURES_KEPT) pictures.delete(pictures.keys().next().value!)
  return picture
}
const pictures = new Map<string, Buffer>()

/** Returns the maker's logo, which all of its styles share. */
export const authorPicture = (): Promise<Buffer> => readFile(join(import.meta.dirname, 'samples', 'orvelle.jpg'))
