// The engine keeps everything in SQLite, written by its main thread alone. `change` returns when the data is on the
// disk: ratings and everything else that people decide are saved before the page gets its answer. `note` does not wait
// for the disk: it is for findings, which a scan would find again.
import { existsSync, rmSync } from 'node:fs'
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite'
import { clearIfMarked, markDamaged, openOrBeginAnew } from '../../damaged.ts'
import { copyAfterClearing, keepTableList, rescue, SECOND_COPIES, STACKS_AGAIN, tableListOf } from './rescue.ts'

/**
 * Decisions about an image are null until somebody makes them: see `decisionsInFiles.ts`. `grouped` is 1 when scenes,
 * duplicates and people match the images, and 2 while they are being found. `growing` is 1 while photographs may still
 * be on their way into the folder. `path` is relative to the project's folder. `topped` is the time at which the image
 * was chosen as the top of its stack, or 0 when its stack was dissolved.
 */
const tables = `
create table if not exists projects (
  id text primary key,
  attributes text not null,
  styles text not null default '{}',
  grouped integer not null default 0
) strict;

create table if not exists images (
  id text primary key,
  project text not null references projects on delete cascade,
  path text not null,
  types text not null,
  gone integer not null default 0,
  status integer not null default 0,

  rating integer, color text, tagged integer, hide integer, crop text, turned integer, taken text, style text,

  stamp text,
  capture_time text, captured_at real, model text, serial text, lens text, rotation integer,
  shot text, source text,

  findings text, hot_point text, scene text
) strict;
create index if not exists images_by_path on images (project, path);

create table if not exists faces (
  id text primary key,
  image text not null references images on delete cascade,
  position integer not null,
  face text not null,
  descriptor blob not null,
  person text
) strict;
create index if not exists faces_by_image on faces (image, position);
create index if not exists faces_by_person on faces (person) where person is not null;

create table if not exists people (
  id text primary key,
  project text not null references projects on delete cascade,
  name text,
  display_face text not null
) strict;
create index if not exists people_by_project on people (project);

create table if not exists duplicate_groups (
  id text primary key,
  project text not null references projects on delete cascade,
  primary_image text not null,
  members text not null
) strict;
create index if not exists duplicate_groups_by_project on duplicate_groups (project);

create table if not exists moves (id text primary key, plan text not null) strict;
create table if not exists settings (name text primary key, value text not null) strict;
`

/** Each step runs once, in this order. Never change a step that has been released: add another one. */
const steps = [
  tables,
  'alter table images add column score real',
  'alter table images add column place integer',
  'alter table projects add column growing integer not null default 0',
  'create table styles (id text primary key, style text not null) strict',
  `alter table images add column to_develop integer not null default 0;
    create index images_to_develop on images (project) where to_develop = 1`,
  `create table plans (
      id text primary key, kind text not null, project text not null, folder text not null, step text not null
    ) strict;
    create table plan_parts (
      plan text not null references plans on delete cascade, part integer not null, content text not null,
      primary key (plan, part)
    ) strict;
    insert into plans
      select moves.id, 'rename', coalesce(project, ''), coalesce(plan ->> '$.folder', ''), plan ->> '$.step'
        from moves left join images on images.id = plan ->> '$.images[0].id';
    insert into plan_parts select id, 0, plan from moves;
    drop table moves`,
  'create index images_by_stamp on images (stamp)',
  `create table ingests (
      id text primary key, run text not null, project text not null references projects on delete cascade,
      source text not null, destination text not null, options text not null, status text not null, problem text
    ) strict;
    create table ingest_shots (
      ingest text not null references ingests on delete cascade, position integer not null,
      path text not null, target text not null, files text not null, state integer not null default 0,
      primary key (ingest, position)
    ) strict;
    create index ingest_shots_by_state on ingest_shots (ingest, state)`,
  SECOND_COPIES,
  `alter table ingest_shots add column place text;
    alter table ingest_shots add column image text;
    alter table ingest_shots add column backed integer not null default 0`,
  `alter table images add column topped real;
    create index images_topped on images (project) where topped is not null`,
  'alter table styles add column model text',
  'alter table styles add column training text',
  `create table given (
      file text not null, style text not null references styles on delete cascade, settings text not null,
      primary key (file, style)
    ) strict, without rowid`,
  STACKS_AGAIN,
  `create table left_images (id text primary key, stamp text, image text not null, left_at integer not null) strict;
    create index left_images_by_stamp on left_images (stamp)`,
  // Edits from before a style was tried had counted as corrections, and nobody can tell them apart any more. Most of
  // what was given so far is assumed to be still on its way.
  `alter table given add column given_at integer not null default 0;
    update given set given_at = unixepoch('now', '-1 month') * 1000;
    update styles set training = json_remove(training, '$.corrections') where training is not null`,
  // Backups go on after their shoot has left the list.
  `create table ingests_again (
      id text primary key, run text not null, project text not null,
      source text not null, destination text not null, options text not null, status text not null, problem text
    ) strict;
    insert into ingests_again select * from ingests;
    create table ingest_shots_again (
      ingest text not null references ingests_again on delete cascade, position integer not null,
      path text not null, target text not null, files text not null, state integer not null default 0,
      place text, image text, backed integer not null default 0, lies text,
      primary key (ingest, position)
    ) strict;
    insert into ingest_shots_again select *, null from ingest_shots;
    drop table ingest_shots;
    drop table ingests;
    alter table ingests_again rename to ingests;
    alter table ingest_shots_again rename to ingest_shots;
    create index ingest_shots_by_state on ingest_shots (ingest, state)`,
  'alter table images add column picture integer not null default 0',
  'alter table images add column since text; alter table images add column told text',
  // Decisions had no time until now. Only the time at which the shoot was opened tells whether a side file is later.
  `alter table projects add column opened_before integer;
    update projects set opened_before = unixepoch(attributes ->> '$.last_accessed') * 1000`,
  // Prints are kept as long as their image, also after it was moved out of its shoot.
  `create table prints (image text not null, print text not null, primary key (image, print)) strict, without rowid;
    create index images_by_print on prints (print);
    create trigger prints_of_images after delete on images
      when not exists (select 1 from left_images where id = old.id)
      begin delete from prints where image = old.id; end;
    create trigger prints_of_left_images after delete on left_images
      when not exists (select 1 from images where id = old.id)
      begin delete from prints where image = old.id; end`,
  // Photographs that were copied from cards so far have no print there. Their images are the ones at the paths of the
  // copies.
  `update ingest_shots set image =
      (select images.id from ingests cross join images on images.project = ingests.project and images.path = ingest_shots.place
        where ingests.id = ingest and images.gone = 0)
    where image is null and place is not null`,
  // Side files that stay behind when another program moves their photograph. They still belong to it, even if another
  // photograph has taken its path.
  `create table side_files_left (
      project text not null references projects on delete cascade, path text not null, stamp text not null,
      side text not null, image text not null, primary key (project, path, stamp)
    ) strict, without rowid`,
  // `noteLastPaths` uses these indexes to find the photographs from cards that leave their shoot.
  `create index ingest_shots_by_print on ingest_shots (files ->> '$[0].print');
    create index ingest_shots_by_other_print on ingest_shots (files ->> '$[1].print');
    create index ingest_shots_by_place on ingest_shots (place)`,
  // Prints now cover more of a picture than before, so they are read anew.
  `delete from prints;
    update images set stamp = null;
    create index images_by_moment on images (captured_at)`,
]

/** The engine's database. Only the main thread writes to it. */
export class Database {
  readonly file: string
  /** The number of transactions since `tidy` last ran. */
  untidy = 0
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

  close(): void {
    this.#connection.close()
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

/** Moves recent changes into the main file. It waits for the disk, so do not call it on the main thread. */
export function tidy(file: string): void {
  const connection = new DatabaseSync(file, { timeout: 5000 })
  connection.exec('pragma wal_checkpoint(passive)')
  connection.close()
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
