// The engine keeps everything in SQLite, written by its main thread alone. `change` returns when the data is on the
// disk: ratings and everything else that people decide are saved before the page gets its answer. `note` does not wait
// for the disk: it is for findings, which a scan would find again.
import { closeSync, existsSync, openSync, rmSync, statfsSync, statSync } from 'node:fs'
import { dirname } from 'node:path'
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite'
import { clearIfMarked, markDamaged, openOrBeginAnew } from '../../damaged.ts'
import { isDiskFull } from '../requests/refusal.ts'
import { copyAfterClearing, keepTableList, rescue, SECOND_COPIES, tableListOf } from './rescue.ts'

/** Times are in milliseconds since 1970. Paths of images are relative to the folder of their project. */
const tables = `
create table projects (
  id text primary key,
  attributes text not null,             -- ProjectAttributes as JSON
  styles text not null default '{}',    -- the presets chosen for the shoot, as JSON
  grouped integer not null default 0,   -- 1: scenes, duplicates and people match the images; 2: they are being found
  growing integer not null default 0    -- 1: photographs may still be on their way into the folder
) strict;

-- ImageRow explains the columns, except style: that is the preset chosen for the image, a StyleRef as JSON.
create table images (
  id text primary key,
  project text not null references projects on delete cascade,
  path text not null, types text not null, gone integer not null default 0, stamp text,
  place integer, status integer not null default 0,
  -- What people decide: null until somebody does.
  rating integer, color text, tagged integer, hide integer, crop text, turned integer, taken text, style text,
  topped real, since text, told text,
  -- What the files tell.
  capture_time text, captured_at real, model text, serial text, lens text, rotation integer, shot text, source text,
  -- What was found in the picture.
  findings text, hot_point text, scene text, score real,
  picture integer not null default 0, to_develop integer not null default 0
) strict;
create index images_by_path on images (project, path);
create index images_by_moment on images (captured_at);
create index images_to_develop on images (project) where to_develop = 1;

-- Images that were moved out of their shoot: see leftImages.ts.
create table left_images (
  id text primary key,
  image text not null,                  -- the former row of images as JSON
  left_at integer not null
) strict;
create index left_images_by_project on left_images (image ->> '$.project');

-- The prints of all files that an image ever had. They are kept while it is in images or left_images.
create table prints (image text not null, print text not null, primary key (image, print)) strict, without rowid;
create index images_by_print on prints (print);
create trigger prints_of_images after delete on images
  when not exists (select 1 from left_images where id = old.id)
  begin delete from prints where image = old.id; end;
create trigger prints_of_left_images after delete on left_images
  when not exists (select 1 from images where id = old.id)
  begin delete from prints where image = old.id; end;

-- Side files that stay behind when another program moves their photograph. They still belong to it, even if another
-- photograph has taken its path.
create table side_files_left (
  project text not null references projects on delete cascade,
  path text not null,
  stamp text not null,                  -- the side file's size and time
  side text not null,                   -- the decisions in it: FileDecisions as JSON
  image text not null,                  -- the image that it belongs to
  primary key (project, path, stamp)
) strict, without rowid;

create table faces (
  id text primary key,
  image text not null references images on delete cascade,
  position integer not null,
  face text not null,                   -- FaceFindings as JSON, without the descriptor
  descriptor blob not null,
  person text                           -- null until people are found
) strict;
create index faces_by_image on faces (image, position);
create index faces_by_person on faces (person) where person is not null;

create table people (
  id text primary key,
  project text not null references projects on delete cascade,
  name text,
  display_face text not null            -- the face that stands for the person
) strict;
create index people_by_project on people (project);

create table duplicate_groups (
  id text primary key,
  project text not null references projects on delete cascade,
  primary_image text not null,
  members text not null                 -- the ids of all its images, as JSON
) strict;
create index duplicate_groups_by_project on duplicate_groups (project);

-- Files that are being renamed, copied or deleted: see Plan. Their project may have left the list.
create table plans (
  id text primary key, kind text not null, project text not null, folder text not null, step text not null
) strict;
create table plan_parts (
  plan text not null references plans on delete cascade, part integer not null, content text not null,
  primary key (plan, part)
) strict;

-- Copies from cards: see Ingest. Their backups go on after the project has left the list.
create table ingests (
  id text primary key, run text not null, project text not null,
  source text not null, destination text not null, options text not null, status text not null, problem text
) strict;
create table ingest_shots (
  ingest text not null references ingests on delete cascade,
  position integer not null,
  path text not null,                   -- on the card
  target text not null,                 -- the path of the copy, relative to the ingest's destination
  files text not null,                  -- a list of PlannedFile as JSON
  state integer not null default 0,     -- one of ShotState
  place text,                           -- the path that the image had when it was copied
  lies text,                            -- its last path, from when it left the shoot or the shoot left the list
  backed integer not null default 0,    -- two bits for each backup folder: see ingest/backups.ts
  primary key (ingest, position)
) strict;
create index ingest_shots_by_state on ingest_shots (ingest, state);
-- noteLastPaths uses these indexes to find the photographs from cards that leave their shoot.
create index ingest_shots_by_print on ingest_shots (files ->> '$[0].print');
create index ingest_shots_by_other_print on ingest_shots (files ->> '$[1].print');
create index ingest_shots_by_place on ingest_shots (place);

-- The photographer's own presets.
create table styles (
  id text primary key,
  style text not null,                  -- EngineStyle as JSON
  model text,                           -- StyleModel as JSON, once it has learned
  training text                         -- Order as JSON: what it learns from
) strict;
-- The settings that photographs were given by these presets. Changes to them are corrections, which the preset learns.
create table given (
  file text not null, style text not null references styles on delete cascade, settings text not null,
  given_at integer not null,
  primary key (file, style)
) strict, without rowid;

create table settings (name text primary key, value text not null) strict;
${SECOND_COPIES}`

/**
 * Reads all files again: HEIC files may lie on their side, colours may be pale, and JPEGs may have no picture. RAW files may be
 * known by the size of their sensor's data, though the photograph is smaller or has another shape. That counts as unknown
 * now: a new size would look as if another program had cropped the photograph, and the crop made here would be dropped.
 */
const unread = `
update images set source = json_remove(source, '$.width', '$.height')
  where types like '%arw%' and shot ->> '$.raw_width' % 512 = 0 and shot ->> '$.raw_height' % 512 = 0
    or abs(1.0 * (findings ->> '$.originalWidth') * (findings ->> '$.height')
      / (findings ->> '$.originalHeight') / (findings ->> '$.width') - 1) > 0.05;
update images set findings = null where findings ->> '$.problem' = 'damaged';
update images set told = json_set(told, '$.beside', 'unread');`

/**
 * Reads all files again, because the engine now finds more in them. JPEGs may have been shown by a map for HDR screens that
 * they hold, and RAW files in colour though the camera was set to black and white. RAW files that seemed to hold no
 * picture, and HEIC files that were analysed lying on their side, are looked at again. Presets with a profile in black and
 * white counted as ones in colour.
 */
const outdated = `
update images set told = json_set(told, '$.isOutdated', json('true'), '$.mayBeMistaken', json('true'));
update images set findings = null, status = 1 where findings ->> '$.problem' = 'no embedded picture'
  or types like '%hei%' and rotation = 1 and findings ->> '$.rotation' > 1;
update styles set style = json_set(style, '$.preset_type', 'bw'), training = json_set(training, '$.kind', 'bw')
  where model ->> '$.settings.further.Look.Parameters.ConvertToGrayscale' = 1;`

/** Looks again at HEIC and DNG files without a picture: some are JPEGs, which were only shown if they were called so. */
const misnamed = `
update images set findings = null, status = 1
  where findings ->> '$.problem' in ('damaged', 'no embedded picture')
    and (types like '%hei%' or types like '%hif%' or types like '%dng%')`

/** Each step runs once, in this order. Never change a step that has been released: add another one. */
const steps = [tables, unread, outdated, misnamed]

/** The engine's database. Only the main thread writes to it. */
export class Database {
  readonly file: string
  /** The number of transactions since `tidy` last ran, or infinity if it should run soon in any case. */
  untidy = Number.POSITIVE_INFINITY
  #connection: DatabaseSync
  #statements = new Map<string, StatementSync>()

  constructor(file: string) {
    this.file = file
    clearIfMarked(file, open, copyAfterClearing)
    this.#connection = openOrBeginAnew(file, open, rescue)
  }

  /** Ends the engine because a part of the database cannot be read. The next start goes on with the rest. */
  giveUp(error: unknown): never {
    console.error('The engine starts anew, as its database is damaged:', error)
    markDamaged(this.file)
    process.exit(1)
  }

  all<Row>(sql: string, ...values: SQLInputValue[]): Row[] {
    return this.#statement(sql).all(...values) as Row[]
  }
  get<Row>(sql: string, ...values: SQLInputValue[]): Row | undefined {
    return this.#statement(sql).get(...values) as Row | undefined
  }
  /** Returns how many rows it changed. */
  run(sql: string, ...values: SQLInputValue[]): number {
    return Number(this.#statement(sql).run(...values).changes)
  }

  /** Makes all of the changes or none. When it returns, they survive a power cut. */
  change<Result>(work: () => Result): Result {
    this.#connection.exec('begin immediate')
    try {
      const result = work()
      this.#connection.exec('commit')
      this.untidy++
      return result
    } catch (error) {
      if (this.#connection.isTransaction) this.#connection.exec('rollback')
      // `tidy` makes space for a later attempt, except on Btrfs: there it must not run while the disk is full.
      if (isDiskFull(error)) this.untidy = isOnBtrfs(this.file) ? 0 : Number.POSITIVE_INFINITY
      throw error
    }
  }

  /**
   * Makes all of the changes or none, without waiting for the disk. It is for findings, which a new scan would find
   * again.
   */
  note<Result>(work: () => Result): Result {
    this.#connection.exec('pragma synchronous = normal')
    try {
      return this.change(work)
    } finally {
      this.#connection.exec('pragma synchronous = full')
    }
  }

  /**
   * SQLite deletes its file of recent changes here, and this leaves an empty one. Otherwise, the photographer's backup
   * could keep an old one, which SQLite would put over the newer database.
   */
  close(): void {
    this.#connection.close()
    try {
      closeSync(openSync(`${this.file}-wal`, 'a'))
    } catch {} // nothing else can be written into this folder either
  }

  #statement(sql: string): StatementSync {
    let statement = this.#statements.get(sql)
    if (!statement) this.#statements.set(sql, (statement = this.#connection.prepare(sql)))
    return statement
  }
}

function open(file: string): DatabaseSync {
  const connection = new DatabaseSync(file, { timeout: 5000 })
  try {
    connection.exec('pragma journal_mode = wal; pragma synchronous = full')
    connection.exec('pragma wal_autocheckpoint = 0; pragma journal_size_limit = 16000000') // see `tidy`
    const { user_version: done } = connection.prepare('pragma user_version').get() as { user_version: number }
    if (done < steps.length) rmSync(tableListOf(file), { force: true })
    for (const [index, step] of steps.entries())
      if (index >= done) connection.exec(`begin; ${step}; pragma user_version = ${index + 1}; commit`)
    if (!existsSync(tableListOf(file))) keepTableList(file, connection)
    // The engine cannot start without these tables.
    for (const table of ['projects', 'plans', 'settings']) connection.prepare(`select * from ${table}`).all()
    return connection
  } catch (error) {
    connection.close()
    throw error
  }
}

/**
 * Moves recent changes into the main file, so that the next ones take their place. Both files also keep some space for
 * decisions, in case another program fills the disk. This waits for the disk, so do not call it on the main thread.
 */
export function tidy(file: string): void {
  using connection = new DatabaseSync(file, { timeout: 5000 })
  const moveChanges = () => connection.exec('pragma wal_checkpoint(passive)')
  moveChanges()
  connection.exec('pragma synchronous = normal; pragma wal_autocheckpoint = 0')
  if (isOnBtrfs(file)) {
    // Otherwise, the next decision would begin the file of recent changes anew, and write into shared memory first.
    connection.exec("insert or replace into settings values ('tidied', ''); select * from settings")
    return
  }
  if (!mayKeepSpace(file, connection)) return
  // The files keep the space of rows that are deleted again. A large row would hold up the main thread.
  const add = connection.prepare("insert or replace into settings values ('space ' || ?, hex(zeroblob(500000)))")
  for (let written = 0; written < SPACE; written += 1_000_000) add.run(written)
  connection.exec("delete from settings where name like 'space %'")
  moveChanges()
}

/**
 * Btrfs needs new space for each change, so a file cannot keep any. The same holds for the memory that SQLite shares
 * between processes (the -shm file): the system ends a program that writes there while the disk is full.
 */
const isOnBtrfs = (file: string) => statfsSync(dirname(file)).type === 0x9123683e

/** How much each file keeps. This is enough for decisions about thousands of photographs. */
const SPACE = 8_000_000

/** Whether a file has less than half of its space left, and the disk has enough for both. */
function mayKeepSpace(file: string, connection: DatabaseSync): boolean {
  const { bavail, bsize } = statfsSync(dirname(file))
  const { free } = connection
    .prepare('select freelist_count * page_size as free from pragma_freelist_count, pragma_page_size')
    .get() as { free: number }
  return Math.min(free, statSync(`${file}-wal`).size) < SPACE / 2 && bavail * bsize > 4 * SPACE
}

/** Yields the rows one by one as they are now, whatever changes meanwhile. Any thread may use it. */
export function* snapshot<Row>(file: string, sql: string, ...values: SQLInputValue[]): Generator<Row> {
  const reader = new DatabaseSync(file, { readOnly: true })
  try {
    yield* reader.prepare(sql).iterate(...values) as Iterable<Row>
  } finally {
    reader.close()
  }
}
