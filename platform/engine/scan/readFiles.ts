import { availableParallelism } from 'node:os'
import { ImageStatus } from '../contract.ts'
import type { Events } from '../events.ts'
import { atRest, isMoving } from '../files/atRest.ts'
import type { Database } from '../records/database.ts'
import { asAsset, filesOf, findImages, type ImageRow, imagesAsShown, LISTED } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import type { ToldShot } from './shots.ts'
import { count, expectFolder, type Scan } from './stage.ts'

const IMAGES_AT_ONCE = 100
/** The other cores show the first pictures meanwhile. */
const RUNS_AT_ONCE = Math.ceil(availableParallelism() / 2)

/** Reads what the files of new and changed images tell: capture time, camera, orientation, earlier ratings. */
export async function readFiles(scan: Scan): Promise<void> {
  const ids = imagesAsShown<{ id: string }>(scan.engine.database, scan.project, 'id').map(({ id }) => id)
  const known = scan.engine.database.get('select 1 from images where project = ? and status > 0', scan.project.id)
  if (!known) await scan.engine.workshop.firstScreen()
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
  const { database, events, previews, workshop } = engine
  await Promise.all(ids.map(atRest))
  const columns = 'images.id, images.path, types, stamp, status, findings is not null as findings'
  const before = new Map(findImages(database, ids, columns).map(image => [image.id, image]))
  const shots = [...before.values()].map(image => ({
    id: image.id,
    files: filesOf(project.attributes.path, image),
    stamp: image.status & ImageStatus.MetadataRead ? image.stamp : null,
  }))
  const told = await workshop.beside('readShots', shots)
  if (!told.length) return
  await expectFolder(project)
  await Promise.all(
    told.map(({ id, isKnown }) => !isKnown && before.get(id)!.findings && previews.forget(project.id, id)),
  )

  const now = new Map(findImages(database, ids, 'images.id, images.path').map(image => [image.id, image]))
  const moved = told.filter(({ id }) => isMoving(id) || now.get(id)?.path !== before.get(id)!.path).map(({ id }) => id)
  database.note(() => {
    database.run('update projects set grouped = 0 where id = ?', project.id)
    for (const shot of told) if (!moved.includes(shot.id)) keep(database, shot)
  })
  const isNew = new Set(told.filter(shot => !shot.isKnown).map(({ id }) => id))
  for (const image of findImages(database, ids, LISTED))
    if (isNew.has(image.id) && !moved.includes(image.id)) tell(events, project, image)
  const left = moved.filter(id => now.has(id)) // renamed while their files were read
  if (left.length) await readImages({ engine, project }, left)
}

function keep(database: Database, told: ToldShot): void {
  const { id, stamp, shot, source, rating, label, capturedAt, decided, isKnown } = told
  if (!isKnown)
    database.run(
      `update images set status = ?, findings = null, hot_point = null, scene = null, score = null,
        capture_time = ?, captured_at = ?, model = ?, serial = ?, lens = ?, rotation = ?, shot = ?, source = ?
        where id = ?`,
      ImageStatus.MetadataRead,
      shot.capture_time ?? null,
      capturedAt ?? null,
      shot.model ?? null,
      shot.serial ?? null,
      shot.lens ?? null,
      shot.rotation ?? 1,
      JSON.stringify(shot),
      JSON.stringify(source),
      id,
    )
  // Cameras write "no stars" into each file: that is no decision, and a side file with one may still come.
  database.run(
    `update images set stamp = ?, rating = coalesce(rating, ?), color = coalesce(color, ?), tagged = coalesce(tagged, ?),
      hide = coalesce(hide, ?), crop = coalesce(crop, ?), turned = coalesce(turned, ?), taken = coalesce(taken, ?)
      where id = ?`,
    stamp,
    rating || null,
    label ?? null,
    decided.pick ? Number(decided.pick === 'tagged') : null,
    decided.pick ? Number(decided.pick === 'rejected') : null,
    decided.crop ? JSON.stringify(decided.crop) : null,
    decided.turned ?? null,
    decided.taken ?? null,
    id,
  )
}

function tell(events: Events, { attributes: { path } }: Project, image: ImageRow): void {
  const { attributes } = asAsset({ ...image, status: ImageStatus.MetadataRead }, path)
  events.send('asset_status_changed', { data: { type: 'asset', id: image.id, attributes } })
}
