import { exists } from '../../files.ts'
import { ImageStatus, SCAN_PROBLEMS } from '../contract.ts'
import type { Events } from '../events.ts'
import { untilRenamed } from '../files/beingRenamed.ts'
import { shownType } from '../folders/photographs.ts'
import { readable } from '../folders/readable.ts'
import { analysePicture } from '../pictures/pictures.ts'
import { haveSameShape, photographSize } from '../pictures/read/shape.ts'
import type { Box, NoPicture, PictureFindings, PictureJob, PictureSource } from '../pictures/types.ts'
import { isSamePhotograph, noteAt, notesOf } from '../prints/notes.ts'
import type { Database } from '../records/database.ts'
import { filesOf, findImage, fullPath, type ImageRow, imagesAsShown, type Source } from '../records/images.ts'
import { newId, type Project } from '../records/projects.ts'
import { findsFaces } from '../records/settings.ts'
import { rankAhead } from './scenes.ts'
import { count, expectFolder, Interruption, type Scan, type Tools, tellStatus } from './stage.ts'

const ASSESSED = ImageStatus.MetadataRead | ImageStatus.Faces | ImageStatus.Assessments

/**
 * The version of the findings. Raise it when the program finds more in pictures, or finds it better. Findings of an
 * earlier version stay until the photographer refreshes the shoot: nobody would trust verdicts that change by
 * themselves.
 */
const VERSION = 8
/**
 * Returns the SQL condition for images whose findings are up to date. Searching the text is quicker than parsing the
 * JSON of 50,000 images. Images that were analysed without the face models are only up to date as long as these still
 * don't run.
 */
const isCurrent = (findsFaces: boolean) =>
  `(instr(findings, '"problem":') or
    instr(findings, '"version":${VERSION}') and not (${findsFaces} and instr(findings, '"withoutModels":')))`

/**
 * Analyses all images that have no findings yet, and makes their pictures. `renews` includes those with old findings.
 * If another program is moving photographs, it ends `patience` milliseconds after the first one that it could not
 * analyse, so that the folder can be listed again. Returns whether it came to its end before.
 */
export async function analyse(
  scan: Scan,
  { renews = false, patience = Number.POSITIVE_INFINITY } = {},
): Promise<boolean> {
  const { engine, project, signal } = scan
  const images = imagesAsShown<{ id: string; done: number }>(
    engine.database,
    project,
    `id, status & ${ImageStatus.Assessments} and findings is not null ${renews ? `and ${isCurrent(findsFaces(engine.settings))}` : ''} as done`,
  )
  const todo = images.filter(image => !image.done).map(image => image.id)
  const progress = count(scan, 'assessments')
  progress.add(images.length - todo.length)
  // While the photographs of a new shoot are still being copied, no scene is sure to be complete.
  const scenes = project.attributes.status && todo.length ? await rankAhead(scan, new Set(todo)) : undefined
  let end = Number.POSITIVE_INFINITY
  const isInTime = () => performance.now() < end
  const work = async (id: string) => {
    if (!(await analyseImage(scan, id, { renews }))) end = Math.min(end, performance.now() + patience)
    scenes?.see(id)
    progress.add(1)
    return isInTime()
  }
  try {
    await engine.workshop.forEach(todo, work, { project: project.id, signal, unseenBeside: scenes?.unseenBeside })
    return isInTime()
  } finally {
    progress.end()
    await scenes?.end()
  }
}

/**
 * Analyses an image. Returns false if its files were changed or moved meanwhile: then nobody knows which photograph was
 * analysed, and the next scan does it again.
 */
export async function analyseImage(
  { engine, project }: Omit<Scan, 'signal'>,
  id: string,
  { renews = false } = {},
): Promise<boolean> {
  const { database, previews } = engine
  await untilRenamed(id)
  const image = findImage(database, id)
  if (!image || image.gone) return true
  const job = jobOf(engine, project, image)
  if (!image.source && (await exists(job.file))) return false // its metadata could not be read yet
  if (!previews.hasRoom()) throw new Interruption(SCAN_PROBLEMS.diskFull)
  const started = Date.now()
  const findings = await analysePicture(job)
  if (findings.problem === 'disk full') throw new Interruption(SCAN_PROBLEMS.diskFull)
  const isInPlace = findings.problem !== 'missing' && (await areFilesInPlace(project, image))
  if (!isInPlace || findImage(database, id)?.stamp !== image.stamp) {
    await previews.forget(project.id, id)
    return await miss(engine, project, id)
  }
  if (findings.problem === undefined) tellPicture(engine, id, started)
  else console.warn(`The image ${id} has no picture: ${findings.problem}, ${findings.detail}`)
  if (image.findings && (!renews || findings.problem)) {
    // The findings are known, only the pictures had to be made again.
    if (findings.problem === undefined) keepPreviewSize(database, id, findings)
    return true
  }
  keep(database, image, findings)
  tell(engine.events, findImage(database, id)!)
  return true
}

/** Ends the analysis of an image whose photograph has gone: pages must not wait for its faces. Returns false. */
async function miss({ database, events }: Tools, project: Project, id: string): Promise<false> {
  await expectFolder(project)
  await untilRenamed(id)
  const image = findImage(database, id)
  if (!image || image.gone || image.status & ImageStatus.Assessments) return false
  if (await exists(sourceOf(project, image).file)) return false // the next scan reads it
  keep(database, image, { problem: 'missing', detail: 'It has gone before it was analysed' })
  tell(events, image)
  return false
}

/** Whether all files of an image are where they were listed, and no other photograph has got their names. */
export async function areFilesInPlace({ attributes }: Project, image: ImageRow): Promise<boolean> {
  const notes = notesOf(image)
  for (const { type, path } of filesOf(attributes.path, image)) {
    const before = notes[type]
    if (before?.print === undefined) continue // a side file, or nobody could read it yet
    const now = await noteAt(path, before, true)
    if (!now || !isSamePhotograph(before, now)) return false
  }
  return true
}

export function jobOf({ previews }: Pick<Tools, 'previews'>, project: Project, image: ImageRow): PictureJob {
  const develops = project.attributes.generate_previews
  return { ...sourceOf(project, image), ...previews.files(project.id, image.id), develops }
}

/** Returns the file from which the pictures of an image are made. */
export function sourceOf(project: Project, image: ImageRow): PictureSource {
  const path = fullPath(project.attributes.path, image.path)
  const metadata: Source | undefined = image.source ? JSON.parse(image.source) : undefined
  const types: string[] = JSON.parse(image.types)
  const isShown = (type: string) => type.toUpperCase() === metadata?.type?.toUpperCase()
  const type = types.find(isShown) ?? shownType(types) // the former one may have gone
  return { file: readable(`${path}.${type}`), metadata }
}

/** Problems that may pass. The next scan tries these images again. */
const passing: NoPicture['problem'][] = ['missing', 'forbidden', 'failed']

function keep(database: Database, { id, project }: ImageRow, found: PictureFindings | NoPicture): void {
  const nothing = { faces: [], hotPoint: null, isCoarse: false }
  const { faces, hotPoint, isCoarse, ...findings } = found.problem === undefined ? found : { ...found, ...nothing }
  database.note(() => {
    database.run(
      'update images set status = ?, findings = ?, hot_point = ?, to_develop = ? where id = ?',
      ASSESSED,
      found.problem && passing.includes(found.problem) ? null : JSON.stringify({ ...findings, version: VERSION }),
      hotPoint && JSON.stringify(hotPoint),
      Number(isCoarse),
      id,
    )
    database.run('update projects set grouped = 0 where id = ?', project)
    const known = database.all<KnownFace>('select id, face, person from faces where image = ?', id)
    database.run('delete from faces where image = ?', id)
    for (const [position, { descriptor, ...face }] of faces.entries()) {
      // A face that is found again keeps its id and its person, who may have a name.
      const at = known.findIndex(other => isSameFace(JSON.parse(other.face), face))
      const [{ id: faceId, person } = { id: newId(), person: null }] = at < 0 ? [] : known.splice(at, 1)
      database.run(
        'insert into faces (id, image, position, face, descriptor, person) values (?, ?, ?, ?, ?, ?)',
        ...[faceId, id, position, JSON.stringify(face), descriptor, person],
      )
    }
  })
}

interface KnownFace {
  id: string
  face: string
  person: string | null
}
/** Whether the middle of each box is inside the other. */
function isSameFace(one: Box, other: Box): boolean {
  const holds = (box: Box, { left, top, right, bottom }: Box) => {
    const [x, y] = [(left + right) / 2, (top + bottom) / 2]
    return box.left < x && x < box.right && box.top < y && y < box.bottom
  }
  return holds(one, other) && holds(other, one)
}

/** Saves the size of new pictures. If these have another shape than the former ones, so has the photograph. */
export function keepPreviewSize(
  database: Database,
  id: string,
  { width, height, isCoarse }: Pick<PictureFindings, 'width' | 'height' | 'isCoarse'>,
): void {
  const found: PictureFindings = JSON.parse(findImage(database, id)?.findings ?? '{}')
  const known = { width: found.originalWidth, height: found.originalHeight }
  const original = haveSameShape(found, { width, height }) ? known : photographSize(known, { width, height })
  const sizes = { width, height, originalWidth: original.width, originalHeight: original.height }
  const sql = 'update images set to_develop = ?, findings = json_patch(findings, ?) where id = ?'
  database.note(() => database.run(sql, Number(isCoarse), JSON.stringify(sizes), id))
}

/** Tells pages that an image has new pictures. */
export function tellPicture(
  { database, events }: Pick<Tools, 'database' | 'events'>,
  id: string,
  started: number,
): void {
  const count = 'update images set picture = picture + 1 where id = ? returning picture'
  const attributes = database.note(() => database.get<{ picture: number }>(count, id))
  if (!attributes) return // deleted meanwhile
  const meta = { processing_time_ms: Date.now() - started }
  events.send('asset_preview_generated', { data: { type: 'asset', id, attributes }, meta })
}

function tell(events: Events, image: ImageRow): void {
  for (const status of [ImageStatus.MetadataRead | ImageStatus.Faces, ASSESSED]) tellStatus(events, image, status)
}
