import { join, relative } from 'node:path'
import { type IngestAttributes, type IngestProblem, type IngestResource, ProjectStatus } from '../contract.ts'
import type { Place } from '../drives/places.ts'
import { imageOfArrived } from './arrivedImages.ts'
import type { Database } from './database.ts'
import { DELETED, liesIn } from './images.ts'
import type { PlannedFile } from './plannedShots.ts'
import type { Project } from './projects.ts'

/** Copies from one card or folder. Ingests that were ordered together share a run. */
export interface Ingest {
  id: string
  run: string
  project: string
  source: string
  destination: string
  options: IngestOptions
  /** "Forgotten" means that the page has opened the shoot but its backups still go on. */
  status: 'Planning' | IngestAttributes['status'] | 'Forgotten'
  problem: IngestProblem | null
}
export interface IngestOptions {
  /** The drive's name, and the source's path on that drive. All cards of a camera have the same name. */
  volume: string
  below: string
  renameFiles: boolean
  copyDuplicates: boolean
  isForExistingProject: boolean
  startedAt: number
  /** Folders that get copies too. */
  backups: string[]
  /** The backups that miss photographs because their drive was away. Missing until all backups have been tried. */
  awayBackups?: string[] | null
  /** Whether the photographer has read what the backups miss, or that they miss nothing. */
  isBackupRead?: boolean
  /** The drive that each destination and backup folder is on. */
  places: Record<string, Place>
  /** The folder of the shoot, once that has left the list. */
  shoot?: string
  /** The photographer knows that some photographs cannot be read, and asked for one more try. */
  isLastTry?: boolean
}

/** Deleted: the photographer deleted it before it was backed up. */
export const ShotState = { Waiting: 0, Copied: 1, Duplicate: 2, Unreadable: 3, Deleted: 4 } as const
export interface ShotRow {
  position: number
  path: string
  target: string
  /** A list of `PlannedFile` as JSON. */
  files: string
  state: number
}

type Row = Omit<Ingest, 'options'> & { options: string }
const asIngest = (row: Row): Ingest => ({ ...row, options: JSON.parse(row.options) })

export function allIngests(database: Database): Ingest[] {
  return database.all<Row>('select * from ingests order by rowid').map(asIngest)
}
export function findIngest(database: Database, id: string): Ingest | undefined {
  const row = database.get<Row>('select * from ingests where id = ?', id)
  return row && asIngest(row)
}

export function addIngest(
  database: Database,
  { id, run, project, source, destination, options, status }: Ingest,
): void {
  database.run(
    'insert into ingests (id, run, project, source, destination, options, status) values (?, ?, ?, ?, ?, ?, ?)',
    id,
    run,
    project,
    source,
    destination,
    JSON.stringify(options),
    status,
  )
}
/** Changes some options and leaves the others as they are, even if they have changed meanwhile. */
export function changeOptions(database: Database, ingest: string, change: Partial<IngestOptions>): void {
  database.run('update ingests set options = json_patch(options, ?) where id = ?', JSON.stringify(change), ingest)
}
/** Adds the photographs and returns how many there are. `shots` is a list of `PlannedShot` as JSON. */
export function addShots(database: Database, ingest: string, from: number, shots: string): number {
  const sql = `insert into ingest_shots (ingest, position, path, target, files)
    select ?, ? + key, value ->> '$.path', value ->> '$.target', value -> '$.files' from json_each(?)`
  return database.note(() => database.run(sql, ingest, from, shots))
}

/** Returns the size of an ingest's photographs that meet a condition on `ingest_shots`. */
export function bytesOf(database: Database, ingest: string, condition: string): number {
  const size = `select coalesce(sum(file.value ->> '$.size'), 0) as size`
  const sql = `${size} from ingest_shots, json_each(files) as file where ingest = ? and ${condition}`
  return database.get<{ size: number }>(sql, ingest)!.size
}

/** Whether the project is new and photographs are still being copied into it. Its folder is no shoot yet. */
export function isBeingFilled(database: Database, { id, attributes }: Project): boolean {
  if (attributes.status !== ProjectStatus.None || attributes.asset_count) return false
  return !!database.get("select 1 from ingests where project = ? and status not in ('Complete', 'Forgotten')", id)
}

export function asResource(database: Database, ingest: Ingest): IngestResource {
  const { id, project, options, status, problem } = ingest
  const { processed, total } = database.get<{ processed: number; total: number }>(
    `select count(*) as total, coalesce(sum(state not in (${ShotState.Waiting}, ${ShotState.Unreadable})), 0) as processed
      from ingest_shots where ingest = ?`,
    id,
  )!
  const unreadable = database
    .all<{ path: string }>(`select path from ingest_shots where ingest = ? and state = ${ShotState.Unreadable}`, id)
    .map(({ path }) => path)
  const { there } = database.get<{ there: number }>(
    `select count(*) as there from ingest_shots where ingest = ? and
      (state = ${ShotState.Duplicate} or state = ${ShotState.Copied}
        and files ->> '$[0].wasThere' is not null and files ->> '$[0].isOtherHalf' is null)`,
    status === 'Complete' ? id : '',
  )!
  return {
    type: 'ingest',
    id,
    attributes: {
      status: status === 'Planning' ? 'Copying' : status === 'Forgotten' ? 'Complete' : status,
      assets_processed: processed,
      total_asset_count: total,
      ...(there && { assets_there: there }),
      ...(problem && { problem }),
      ...(unreadable.length && { unreadable }),
      renameFiles: options.renameFiles,
      is_for_existing_project: options.isForExistingProject,
      started_at: options.startedAt,
    },
    relationships: { project: { data: { type: 'project', id: project } } },
  }
}

/**
 * Returns the images from cards that the naming formula applies to, as long as they have the names that they got when
 * they were copied. Photographs that were in the shoot before keep their names. So do those in the folder of a new
 * shoot that somebody has renamed or sorted, because catalogs know them by these names.
 */
export function ingestedImages(database: Database, project: string): string[] {
  const rows = database.all<{ id: string }>(
    `select distinct images.id from images
      join ingest_shots on ingest_shots.place = images.path and ingest_shots.state = ${ShotState.Copied}
      join ingests on ingests.id = ingest_shots.ingest and ingests.project = images.project
      where images.project = ? and ingests.status = 'Complete' and images.gone = 0 and ingests.options ->> '$.renameFiles'
        and coalesce(files ->> '$[0].wasThere', 0) is not 'elsewhere'
        and not (ingests.options ->> '$.isForExistingProject' and coalesce(files ->> '$[0].wasThere', 0))`,
    project,
  )
  return rows.map(({ id }) => id)
}

export function plannedFiles({ files }: Pick<ShotRow, 'files'>): PlannedFile[] {
  return JSON.parse(files)
}

/**
 * Sends unfinished copies to the same place in the shoot's new folder, unless they are going there already. Photographs
 * that were copied only into the former folder are copied once more.
 */
export function redirectIngests(
  database: Database,
  project: string,
  { former, folder, present }: { former: string; folder: string; present: string[] },
): void {
  const unfinished = allIngests(database).filter(
    ({ project: its, status }) => its === project && status !== 'Complete' && status !== 'Forgotten',
  )
  for (const { id, destination } of unfinished) {
    if (liesIn(folder, destination) || !liesIn(former, destination)) continue
    const moved = join(folder, relative(former, destination))
    database.run('update ingests set destination = ? where id = ?', moved, id)
    database.run(
      `update ingest_shots set state = ${ShotState.Waiting} where ingest = ? and state = ${ShotState.Copied}
        and coalesce(${imageOfArrived('path')}, place) not in (select value from json_each(?))
        and ${imageOfArrived('gone')} is not ${DELETED}`,
      id,
      JSON.stringify(present),
    )
  }
}

/**
 * Notes where images are before they leave their shoot, or before the shoot leaves the list. After that, backups can
 * only find them here.
 */
export function noteLastPaths(database: Database, project: string, images?: string[]): void {
  // Indexes of prints and paths find the few rows among tens of thousands. "+" keeps SQLite from using other indexes.
  const leaving = '(select value from json_each(?2))'
  const prints = `(select +print from prints where image in ${leaving})`
  // The first two files are enough, the JPEG and the RAW file: a third one belongs to the same image.
  const isLeaving = `(files ->> '$[0].print' in ${prints} or files ->> '$[1].print' in ${prints}
    or place in (select path from images where id in ${leaving} and id not in (select image from prints)))`
  database.run(
    `update ingest_shots set lies = coalesce(${imageOfArrived('path')}, lies)
      where +ingest in (select id from ingests where project = ?1 and json_array_length(options, '$.backups') > 0)
        ${images ? `and ${isLeaving}` : ''}`,
    ...(images ? [project, JSON.stringify(images)] : [project]),
  )
}
