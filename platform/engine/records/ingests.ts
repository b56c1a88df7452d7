import { join, relative } from 'node:path'
import type { IngestAttributes, IngestProblem, IngestResource } from '../contract.ts'
import { ProjectStatus } from '../contract.ts'
import type { Place } from '../drives/places.ts'
import { imageOfArrived } from './arrivedImages.ts'
import type { Database } from './database.ts'
import { DELETED, liesIn } from './images.ts'
import type { PlannedFile } from './plannedShots.ts'
import type { Project } from './projects.ts'

/** Copies from one card or folder. Those that were ordered together are one run. */
export interface Ingest {
  id: string
  run: string
  project: string
  source: string
  destination: string
  options: IngestOptions
  /** Forgotten: the page has opened the shoot, but its backups still go on. */
  status: 'Planning' | IngestAttributes['status'] | 'Forgotten'
  problem: IngestProblem | null
}
export interface IngestOptions {
  /** Of the drive that the photographs lie on, and the place of the source on it: cards of one camera bear one name. */
  volume: string
  below: string
  renameFiles: boolean
  copyDuplicates: boolean
  isForExistingProject: boolean
  startedAt: number
  /** Folders that get copies too. */
  backups: string[]
  /** Those of them that miss photographs because their drive was away. */
  awayBackups?: string[]
  /** The photographer has read what they miss. */
  isBackupRead?: boolean
  /** On which drive each folder lies that gets copies. */
  places?: Record<string, Place>
  /** The folder of its shoot, once that has left the list. */
  shoot?: string
  /** The photographer read that some photographs cannot be read, and asked for them once more. */
  isLastTry?: boolean
}

/** Deleted: by the photographer, before it was backed up. */
export const ShotState = { Waiting: 0, Copied: 1, Duplicate: 2, Unreadable: 3, Deleted: 4 } as const
export interface ShotRow {
  position: number
  path: string
  target: string
  /** JSON, a list of `PlannedFile`. */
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
/** What others change meanwhile stays as it is. */
export function changeOptions(database: Database, ingest: string, change: Partial<IngestOptions>): void {
  database.run('update ingests set options = json_patch(options, ?) where id = ?', JSON.stringify(change), ingest)
}
/** `shots` is a JSON list of `PlannedShot`. Gives how many there are. */
export function addShots(database: Database, ingest: string, from: number, shots: string): number {
  const sql = `insert into ingest_shots (ingest, position, path, target, files)
    select ?, ? + key, value ->> '$.path', value ->> '$.target', value -> '$.files' from json_each(?)`
  return database.note(() => database.run(sql, ingest, from, shots))
}

/** Of photographs of an ingest, by a condition on their rows. */
export function bytesOf(database: Database, ingest: string, condition: string): number {
  const size = `select coalesce(sum(file.value ->> '$.size'), 0) as size`
  const sql = `${size} from ingest_shots, json_each(files) as file where ingest = ? and ${condition}`
  return database.get<{ size: number }>(sql, ingest)!.size
}

/** A new project that photographs are still copied into: its folder is no shoot yet. */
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
 * Ids of the images from cards that are to be named by the formula, as long as they have the names that they got when they
 * were copied. What lay in the shoot before keeps its name, and in a new one what somebody has named or sorted: catalogs
 * know it by that.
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
 * What is still to come into a shoot goes to the same place below its new folder, unless that is there already. What came
 * into the former one alone comes once more.
 */
export function followFolder(
  database: Database,
  project: string,
  { former, folder, lying }: { former: string; folder: string; lying: string[] },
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
      JSON.stringify(lying),
    )
  }
}

/** Before images leave their shoot, or all of it the list: where they lie is known from then on only here. */
export function rememberPlaces(database: Database, project: string, images?: string[]): void {
  // Indexes of prints and places find the few rows among tens of thousands. "+" keeps other indexes out of it.
  const leaving = '(select value from json_each(?2))'
  const prints = `(select +print from prints where image in ${leaving})`
  // Two files of each are enough, the JPEG and the RAW file: a third one belongs to the same image.
  const isLeaving = `(files ->> '$[0].print' in ${prints} or files ->> '$[1].print' in ${prints}
    or place in (select path from images where id in ${leaving} and +stamp is null))`
  database.run(
    `update ingest_shots set lies = coalesce(${imageOfArrived('path')}, lies)
      where +ingest in (select id from ingests where project = ?1 and json_array_length(options, '$.backups') > 0)
        ${images ? `and ${isLeaving}` : ''}`,
    ...[project, images && JSON.stringify(images)].filter(value => value !== undefined),
  )
}
