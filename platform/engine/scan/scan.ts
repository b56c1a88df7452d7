import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import {
  type AssetAttributes,
  ImageStatus,
  PROJECT_COMPLETE_MASK,
  ProjectStatus,
  type ScanStage,
  SIDECAR_EXTENSION,
} from '../contract.ts'
import {
  asAsset,
  cropOf,
  findImage,
  hotPointOf,
  IMAGES_OF_PROJECT,
  type ImageRow,
  rotationOf,
  type Source,
} from '../images.ts'
import { groupImages } from '../pictures/groups.ts'
import { readMetadata } from '../pictures/metadata.ts'
import type { FileMetadata, NoPicture, PictureFindings } from '../pictures/types.ts'
import { newId, type Project } from '../projects.ts'
import { isPhotograph, listShots, shownType } from './folder.ts'
import type { Scanning } from './scans.ts'

interface Options {
  signal: AbortSignal
  /** Told again when the folder cannot be read: nothing of the project is lost then. */
  formerStatus?: number
}

/** From a folder to a complete project, stage by stage; each of them skips what it already knows. */
export async function scanProject(
  engine: Scanning,
  project: Project,
  { signal, formerStatus }: Options,
): Promise<void> {
  const started = Date.now()
  if (!(await discover(engine, project, signal, formerStatus ?? project.attributes.status))) return
  await readAll(engine, project, signal)
  reach(engine, project, ProjectStatus.MetadataRead)
  engine.events.send('project_metadata_read', {
    data: { type: 'project', id: project.id },
    meta: { processing_time_ms: Date.now() - started },
  })
  await analyseAll(engine, project, signal)
  reach(engine, project, ProjectStatus.Assessments)
  await group(engine, project, signal)
}

function reach({ projects }: Scanning, project: Project, status: number, counters = {}): void {
  projects.change(project, { ...counters, status: project.attributes.status | status })
  projects.announce(project)
}

// ---------------------------------------------------------------------------------------------- the folder

async function discover(engine: Scanning, project: Project, signal: AbortSignal, former: number): Promise<boolean> {
  const { database, projects } = engine
  const { shots, unreadable } = await listShots(project.attributes.path, signal)
  for (const folder of unreadable) console.warn('This folder cannot be read:', folder)
  const known = database.all<Pick<ImageRow, 'id' | 'path' | 'types' | 'gone'>>(
    'select id, path, types, gone from images where project = ?',
    project.id,
  )
  if (!shots.length && known.length) {
    projects.change(project, { available: false, status: former })
    projects.announce(project)
    return false
  }
  if (!shots.length) {
    projects.change(project, { status: ProjectStatus.Failed })
    projects.announce(project, [{ title: 'Failed discovery' }])
    return false
  }
  const byPath = new Map(known.map(image => [image.path, image]))
  await inSlices(shots, 1000, signal, slice =>
    database.note(() => {
      for (const { path, types } of slice) {
        const image = byPath.get(path)
        byPath.delete(path)
        const text = JSON.stringify(types)
        if (!image)
          database.run(
            'insert into images (id, project, path, types) values (?, ?, ?, ?)',
            newId(),
            project.id,
            path,
            text,
          )
        else if (image.gone || image.types !== text)
          database.run('update images set gone = 0, types = ? where id = ?', text, image.id)
      }
    }),
  )
  await inSlices([...byPath.values()], 1000, signal, slice =>
    database.note(() => {
      for (const { id } of slice) database.run('update images set gone = 1 where id = ?', id)
    }),
  )
  const count = shots.length
  const totals = Object.fromEntries(
    stages.flatMap(stage => [
      [`${stage}_processed`, 0],
      [`${stage}_total`, count],
    ]),
  )
  projects.change(project, { ...totals, asset_count: count, available: true, status: ProjectStatus.Discovered })
  projects.announce(project)
  return true
}

const stages: ScanStage[] = ['metadata_read', 'assessments', 'scenes', 'pre_edit', 'duplicates', 'people']

// ---------------------------------------------------------------------------------------------- what the files tell

const FILES_AT_ONCE = 50

async function readAll(engine: Scanning, project: Project, signal: AbortSignal): Promise<void> {
  const images = engine.database.all<ImageRow>(IMAGES_OF_PROJECT, project.id)
  const progress = counter(engine, project, 'metadata_read')
  const batches = Array.from({ length: Math.ceil(images.length / FILES_AT_ONCE) }, (_, at) =>
    images.slice(at * FILES_AT_ONCE, (at + 1) * FILES_AT_ONCE),
  )
  await Promise.all(
    Array.from({ length: 8 }, async () => {
      for (let batch = batches.shift(); batch; batch = batches.shift()) {
        signal.throwIfAborted()
        await readImages(engine, project, batch)
        progress.add(batch.length)
      }
    }),
  )
  progress.end()
}

/** Reads the files of images that are new or have changed, and tells the page what it found. */
export async function readImages(engine: Scanning, project: Project, images: ImageRow[]): Promise<void> {
  const stamps = await Promise.all(images.map(image => stampOf(project, image)))
  const changed = images.filter((image, at) => image.stamp !== stamps[at] || !(image.status & ImageStatus.MetadataRead))
  if (!changed.length) return
  const found = await readMetadata(changed.flatMap(image => filesOf(project, image)))
  const former = new Set(changed.filter(image => image.findings).map(image => image.id))
  await Promise.all([...former].map(id => engine.previews.forget(project.id, id)))
  engine.database.note(() => {
    for (const image of changed) {
      const told = understand(project, image, found)
      const { shot } = told
      engine.database.run(
        `update images set stamp = ?, status = 1, findings = null, hot_point = null, scene = null,
          capture_time = ?, captured_at = ?, model = ?, serial = ?, lens = ?, rotation = ?, shot = ?, source = ?,
          rating = coalesce(rating, ?), color = coalesce(color, ?) where id = ?`,
        stamps[images.indexOf(image)]!,
        shot.capture_time ?? null,
        told.capturedAt ?? null,
        shot.model ?? null,
        shot.serial ?? null,
        shot.lens ?? null,
        shot.rotation ?? 1,
        JSON.stringify(shot),
        JSON.stringify(told.source),
        told.rating ?? null,
        told.label ?? null,
        image.id,
      )
    }
  })
  for (const { id } of changed) {
    const image = findImage(engine.database, id)
    if (!image) continue
    const { capture_time, model, serial, lens, rotation, rating, color } = asAsset(image, '').attributes
    sendStatus(engine, image, {
      status: 1,
      capture_time,
      model,
      serial,
      lens,
      rotation,
      rating,
      color,
      crop: cropOf(image),
    })
  }
}

function sendStatus(
  engine: Scanning,
  image: ImageRow,
  attributes: Partial<AssetAttributes> & { status: number },
): void {
  engine.events.send('asset_status_changed', { data: { type: 'asset', id: image.id, attributes } })
}

export function filesOf(project: Project, image: Pick<ImageRow, 'path' | 'types'>): string[] {
  return (JSON.parse(image.types) as string[]).map(type => join(project.attributes.path, `${image.path}.${type}`))
}

/** Changes when one of the image's photographs does; side files don't count, as other programs write into them. */
async function stampOf(project: Project, image: ImageRow): Promise<string> {
  const photographs = filesOf(project, image).filter(file => isPhotograph(file.slice(file.lastIndexOf('.') + 1)))
  const facts = await Promise.all(photographs.map(file => stat(file).catch(() => undefined)))
  return facts.map(fact => (fact ? `${fact.size}:${Math.round(fact.mtimeMs)}` : '-')).join(' ')
}

/** One image from what its files say: the RAW file knows most of the shot, the shown file how to draw it. */
function understand(project: Project, image: ImageRow, found: Map<string, FileMetadata>) {
  const types = JSON.parse(image.types) as string[]
  const read = (type: string) => found.get(join(project.attributes.path, `${image.path}.${type}`))
  const shown = read(shownType(types))
  const photographs = types.filter(isPhotograph).map(read)
  const side = types.filter(type => type.toUpperCase() === SIDECAR_EXTENSION).map(read)
  const shot = Object.assign({}, ...photographs.map(file => clean(file?.shot)), { rotation: shown?.shot.rotation })
  const first = <Key extends 'rating' | 'label' | 'capturedAt'>(key: Key) =>
    [...side, ...photographs].find(file => file?.[key] !== undefined)?.[key]
  const source: Source = {
    orientation: shown?.orientation ?? 1,
    embedded: shown?.embedded ?? [],
    width: shown?.width,
    height: shown?.height,
  }
  return {
    shot: shot as FileMetadata['shot'],
    source,
    rating: first('rating'),
    label: first('label'),
    capturedAt: first('capturedAt'),
  }
}

function clean<T extends object>(value: T | undefined): Partial<T> {
  return Object.fromEntries(Object.entries(value ?? {}).filter(([, field]) => field !== undefined)) as Partial<T>
}

// ---------------------------------------------------------------------------------------------- what the pictures show

async function analyseAll(engine: Scanning, project: Project, signal: AbortSignal): Promise<void> {
  const images = engine.database.all<{ id: string; status: number }>(
    'select id, status from images where project = ? and gone = 0 order by path, id',
    project.id,
  )
  const todo = images.filter(image => !(image.status & ImageStatus.Assessments)).map(image => image.id)
  const progress = counter(engine, project, 'assessments')
  progress.add(images.length - todo.length)
  const callOff = () => engine.workshop.callOff(todo)
  signal.addEventListener('abort', callOff)
  try {
    await Promise.all(
      todo.map(async id => {
        await analyseImage(engine, project, id)
        progress.add(1)
      }),
    )
  } finally {
    signal.removeEventListener('abort', callOff)
  }
  signal.throwIfAborted()
  progress.end()
}

async function analyseImage(engine: Scanning, project: Project, id: string): Promise<void> {
  const started = Date.now()
  const findings = await engine.workshop.analyse(id, () => {
    const image = findImage(engine.database, id)
    if (!image || image.gone) return undefined
    return { ...sourceOf(project, image), ...engine.previews.files(project.id, id) }
  })
  if (findings) keep(engine, id, findings, Date.now() - started)
}

/** The file to draw an image from. */
export function sourceOf(project: Project, image: ImageRow) {
  const type = shownType(JSON.parse(image.types))
  return {
    file: join(project.attributes.path, `${image.path}.${type}`),
    metadata: image.source ? (JSON.parse(image.source) as Source) : undefined,
  }
}

function keep(engine: Scanning, id: string, findings: PictureFindings | NoPicture, milliseconds: number): void {
  const { database, events } = engine
  const assessed = ImageStatus.MetadataRead | ImageStatus.Faces | ImageStatus.Assessments
  database.note(() => {
    const { faces = [], ...rest } = findings.problem === undefined ? findings : { ...findings, faces: [] }
    const hotPoint = findings.problem === undefined ? findings.hotPoint : null
    const kept = database.run(
      'update images set status = ?, findings = ?, hot_point = ? where id = ?',
      assessed,
      JSON.stringify(rest),
      hotPoint && JSON.stringify(hotPoint),
      id,
    )
    if (!kept) return
    database.run('delete from faces where image = ?', id)
    faces.forEach(({ descriptor, ...face }, position) => {
      database.run(
        'insert into faces (id, image, position, face, descriptor) values (?, ?, ?, ?, ?)',
        newId(),
        id,
        position,
        JSON.stringify(face),
        descriptor,
      )
    })
  })
  const image = findImage(database, id)
  if (!image) return
  if (findings.problem === undefined)
    events.send('asset_preview_generated', { data: { type: 'asset', id }, meta: { processing_time_ms: milliseconds } })
  const shown = { hot_point: hotPointOf(image), rotation: rotationOf(image) ?? 1 }
  sendStatus(engine, image, { status: ImageStatus.MetadataRead | ImageStatus.Faces, ...shown })
  sendStatus(engine, image, { status: assessed, ...shown })
}

// ---------------------------------------------------------------------------------------------- what belongs together

async function group(engine: Scanning, project: Project, signal: AbortSignal): Promise<void> {
  const all = (stage: ScanStage) => ({ [`${stage}_processed`]: project.attributes[`${stage}_total`] })
  const images = engine.database.all<ImageRow>(IMAGES_OF_PROJECT, project.id)
  const groups = groupImages(
    images.map(image => {
      const findings = image.findings ? JSON.parse(image.findings) : undefined
      return {
        id: image.id,
        capturedAt: image.captured_at ?? undefined,
        findings: findings && findings.problem === undefined ? { ...findings, faces: [] } : undefined,
      }
    }),
    [],
  )
  await nextTurn()
  signal.throwIfAborted()
  engine.database.note(() => {
    for (const [id, verdict] of groups.scenes)
      engine.database.run(
        'update images set scene = ? where id = ?',
        JSON.stringify({
          scene_id: verdict.scene,
          distill_result: verdict.result,
          distill_rank: verdict.rank,
          focus_score: verdict.focusScore,
          focus_score_calculation: true,
          context_type: verdict.context,
          relative_sharpness_score: verdict.relativeSharpness,
          image_assessment_score_red: verdict.red,
          image_assessment_score_grey: verdict.grey,
          scene_ranking_score: verdict.ranking,
        }),
        id,
      )
  })
  reach(engine, project, ProjectStatus.Scenes, all('scenes'))
  reach(engine, project, ProjectStatus.PreEdit, all('pre_edit'))
  reach(engine, project, ProjectStatus.Duplicates, all('duplicates'))
  reach(engine, project, ProjectStatus.People, all('people'))
}

export function isComplete(project: Project): boolean {
  return (project.attributes.status & PROJECT_COMPLETE_MASK) === PROJECT_COMPLETE_MASK
}

// ---------------------------------------------------------------------------------------------- helpers

/** Tells how far a stage is, at most twice a second. */
function counter({ projects }: Scanning, project: Project, stage: ScanStage) {
  let done = 0
  let timer: NodeJS.Timeout | undefined
  return {
    add(count: number) {
      done += count
      timer ??= setTimeout(() => {
        timer = undefined
        projects.progress(project, { [`${stage}_processed`]: done })
      }, 500)
    },
    end() {
      clearTimeout(timer)
      project.attributes = { ...project.attributes, [`${stage}_processed`]: done }
    },
  }
}

/** Long work in small steps, so that requests are answered in between. */
async function inSlices<Item>(items: Item[], size: number, signal: AbortSignal, work: (slice: Item[]) => void) {
  for (let from = 0; from < items.length; from += size) {
    signal.throwIfAborted()
    work(items.slice(from, from + size))
    await nextTurn()
  }
}
