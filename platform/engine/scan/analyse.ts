import { ImageStatus } from '../contract.ts'
import { findImage, fullPath, hotPointOf, type ImageRow, rotationOf, type Source } from '../images.ts'
import type { NoPicture, PictureFindings, PictureSource } from '../pictures/types.ts'
import { newId, type Project } from '../projects.ts'
import { shownType } from './folder.ts'
import { count, expectFolder, Interruption, type Scan } from './stage.ts'

const ASSESSED = ImageStatus.MetadataRead | ImageStatus.Faces | ImageStatus.Assessments

/** Makes the pictures of all images that have none, and keeps what they show. */
export async function analyse(scan: Scan): Promise<void> {
  const { engine, project, signal } = scan
  const images = engine.database.all<{ id: string; done: number }>(
    `select id, status & ${ImageStatus.Assessments} and findings is not null as done
      from images where project = ? and gone = 0 order by path, id`,
    project.id,
  )
  const todo = images.filter(image => !image.done).map(image => image.id)
  const progress = count(scan, 'assessments')
  progress.add(images.length - todo.length)
  const callOff = () => engine.workshop.callOff(todo)
  signal.addEventListener('abort', callOff)
  try {
    await Promise.all(
      todo.map(async id => {
        await analyseImage(scan, id)
        progress.add(1)
      }),
    )
    signal.throwIfAborted()
  } finally {
    callOff() // after a failure the others wait for the next scan
    signal.removeEventListener('abort', callOff)
    progress.end()
  }
}

export async function analyseImage({ engine, project }: Omit<Scan, 'signal'>, id: string): Promise<void> {
  const { database, previews, workshop } = engine
  let source: PictureSource | undefined
  let started = 0
  let hasRoom = true
  const findings = await workshop.analyse(id, () => {
    const image = findImage(database, id)
    hasRoom = previews.hasRoom()
    if (!image || image.gone || !hasRoom) return undefined
    started = Date.now()
    source = sourceOf(project, image)
    return { ...source, ...previews.files(project.id, id) }
  })
  if (!hasRoom || findings?.problem === 'disk full') throw new Interruption('The disk is full')
  if (!findings || !source) return
  if (findings.problem === 'missing') {
    await expectFolder(project)
    const image = findImage(database, id)
    if (image && sourceOf(project, image).file !== source.file) return analyseImage({ engine, project }, id) // renamed
  }
  keep(engine, id, findings, Date.now() - started)
}

/** The file to draw an image from. */
export function sourceOf(project: Project, image: ImageRow): PictureSource {
  const path = fullPath(project.attributes.path, image.path)
  return {
    file: `${path}.${shownType(JSON.parse(image.types))}`,
    metadata: image.source ? (JSON.parse(image.source) as Source) : undefined,
  }
}

/** Problems that may have gone by the next scan, which then tries the image again. */
const passing: NoPicture['problem'][] = ['missing', 'forbidden', 'failed']

function keep(
  { database, events }: Scan['engine'],
  id: string,
  found: PictureFindings | NoPicture,
  time: number,
): void {
  const { faces, hotPoint, ...findings } = found.problem === undefined ? found : { ...found, faces: [], hotPoint: null }
  if (found.problem !== undefined) console.warn(`The image ${id} has no picture: ${found.problem}, ${found.detail}`)
  database.note(() => {
    const kept = database.run(
      'update images set status = ?, findings = ?, hot_point = ? where id = ?',
      ASSESSED,
      found.problem && passing.includes(found.problem) ? null : JSON.stringify(findings),
      hotPoint && JSON.stringify(hotPoint),
      id,
    )
    if (!kept) return
    database.run('delete from faces where image = ?', id)
    faces.forEach(({ descriptor, ...face }, position) => {
      const values = [newId(), id, position, JSON.stringify(face), descriptor]
      database.run('insert into faces (id, image, position, face, descriptor) values (?, ?, ?, ?, ?)', ...values)
    })
  })
  const image = findImage(database, id)
  if (!image) return
  if (found.problem === undefined)
    events.send('asset_preview_generated', { data: { type: 'asset', id }, meta: { processing_time_ms: time } })
  for (const status of [ImageStatus.MetadataRead | ImageStatus.Faces, ASSESSED]) {
    const attributes = { status, hot_point: hotPointOf(image), rotation: rotationOf(image) ?? 1 }
    events.send('asset_status_changed', { data: { type: 'asset', id, attributes } })
  }
}
