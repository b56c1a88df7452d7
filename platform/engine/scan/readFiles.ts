import { stat } from 'node:fs/promises'
import { ImageStatus, type ShotInformation } from '../contract.ts'
import type { Database } from '../database.ts'
import type { Events } from '../events.ts'
import { asAsset, filesOf, findImage, type ImageRow, imageIds, type Source } from '../images.ts'
import { readMetadata } from '../pictures/metadata.ts'
import type { FileMetadata } from '../pictures/types.ts'
import { isPhotograph, shownType } from './folder.ts'
import { count, expectFolder, type Scan } from './stage.ts'

const IMAGES_AT_ONCE = 50
const RUNS_AT_ONCE = 8

/** Reads what the files of new and changed images tell: capture time, camera, orientation, earlier ratings. */
export async function readFiles(scan: Scan): Promise<void> {
  const ids = imageIds(scan.engine.database, scan.project.id)
  const progress = count(scan, 'metadata_read')
  const run = async () => {
    while (ids.length) {
      scan.signal.throwIfAborted()
      const batch = ids.splice(0, IMAGES_AT_ONCE)
      await readImages(scan, batch)
      progress.add(batch.length)
    }
  }
  try {
    await Promise.all(Array.from({ length: RUNS_AT_ONCE }, run))
  } finally {
    progress.end()
  }
}

export async function readImages({ engine, project }: Omit<Scan, 'signal'>, ids: string[]): Promise<void> {
  const { database, events, previews } = engine
  const folder = project.attributes.path
  const images = ids.flatMap(id => findImage(database, id) ?? [])
  const stamps = await Promise.all(images.map(image => stampOf(folder, image)))
  const changed = images
    .map((image, at) => ({ image, stamp: stamps[at]! }))
    .filter(({ image, stamp }) => image.stamp !== stamp || !(image.status & ImageStatus.MetadataRead))
  if (!changed.length) return
  const files = changed.flatMap(({ image }) => filesOf(folder, image).map(file => file.path))
  const found = await readMetadata(files)
  await expectFolder(project)
  await Promise.all(changed.map(({ image }) => image.findings && previews.forget(project.id, image.id)))

  const moved: string[] = []
  database.note(() => {
    database.run('update projects set grouped = 0 where id = ?', project.id)
    for (const { image, stamp } of changed) {
      if (findImage(database, image.id)?.path !== image.path) moved.push(image.id)
      else keep(database, image, stamp, understand(folder, image, found))
    }
  })
  for (const { image } of changed) tell(events, findImage(database, image.id))
  if (moved.length) await readImages({ engine, project }, moved) // renamed while their files were read
}

function keep(database: Database, image: ImageRow, stamp: string, told: ReturnType<typeof understand>): void {
  const { shot, source, capturedAt, rating, label } = told
  database.run(
    `update images set stamp = ?, status = ?, findings = null, hot_point = null, scene = null,
      capture_time = ?, captured_at = ?, model = ?, serial = ?, lens = ?, rotation = ?, shot = ?, source = ?,
      rating = coalesce(rating, ?), color = coalesce(color, ?) where id = ?`,
    stamp,
    ImageStatus.MetadataRead,
    shot.capture_time ?? null,
    capturedAt ?? null,
    shot.model ?? null,
    shot.serial ?? null,
    shot.lens ?? null,
    shot.rotation ?? 1,
    JSON.stringify(shot),
    JSON.stringify(source),
    rating ?? null,
    label ?? null,
    image.id,
  )
}

function tell(events: Events, image: ImageRow | undefined): void {
  if (!image || !(image.status & ImageStatus.MetadataRead)) return
  const { capture_time, model, serial, lens, rotation, rating, color, crop } = asAsset(image, '').attributes
  const told = { capture_time, model, serial, lens, rotation, rating, color, crop }
  events.send('asset_status_changed', {
    data: { type: 'asset', id: image.id, attributes: { status: ImageStatus.MetadataRead, ...told } },
  })
}

/** Changes when one of the image's photographs does; side files don't count, as other programs write into them. */
async function stampOf(folder: string, image: ImageRow): Promise<string> {
  const photographs = filesOf(folder, image).filter(file => isPhotograph(file.type))
  const facts = await Promise.all(photographs.map(file => stat(file.path).catch(() => undefined)))
  return facts.map(fact => (fact ? `${fact.size}:${Math.round(fact.mtimeMs)}` : '-')).join(' ')
}

/** One image from what its files say: the RAW file knows most of the shot, the shown file how to draw it. */
function understand(folder: string, image: ImageRow, found: Map<string, FileMetadata>) {
  const files = filesOf(folder, image).map(file => ({ type: file.type, told: found.get(file.path) }))
  const shown = files.find(file => file.type === shownType(files.map(({ type }) => type)))?.told
  const photographs = files.filter(file => isPhotograph(file.type)).map(file => file.told)
  const side = files.filter(file => !isPhotograph(file.type)).map(file => file.told)
  const first = <Key extends 'rating' | 'label' | 'capturedAt'>(key: Key) =>
    [...side, ...photographs].find(told => told?.[key] !== undefined)?.[key]

  const shot: ShotInformation = {}
  for (const told of [shown, ...photographs.filter(told => told !== shown)])
    for (const [name, value] of Object.entries(told?.shot ?? {}))
      if (value !== undefined) Object.assign(shot, { [name]: value })
  if (shown) shot.rotation = shown.shot.rotation
  const source: Source = {
    orientation: shown?.orientation ?? 1,
    embedded: shown?.embedded ?? [],
    width: shown?.width,
    height: shown?.height,
  }
  return { shot, source, rating: first('rating'), label: first('label'), capturedAt: first('capturedAt') }
}
