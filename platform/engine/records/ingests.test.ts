/*
 * Fills a database with 20,000 shots and as many images, then checks that `noteLastPaths` records
 * where the given images lie now, and that it does so quickly. Each of the images asked for can be
 * matched in a different way.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Database } from './database.ts'
import { noteLastPaths } from './ingests.ts'

test('backups quickly find photographs that leave a large shoot, by RAW file, JPEG or path', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ingests-'))
  const database = new Database(join(folder, 'data.db'))
  const count = 20_000
  // Counts from 0 to 19,999, so that shot n and image n belong together.
  const numbers = `with recursive numbers (n) as (select 0 union all select n + 1 from numbers where n < ${count - 1})`
  database.note(() => {
    database.run("insert into projects (id, attributes) values ('shoot', '{}')")
    const columns = 'id, run, project, source, destination, options, status'
    database.run(`insert into ingests (${columns}) values ('i', '', 'shoot', '', '', '{"backups":["/b"]}', 'Complete')`)
    const files = `json_array(json_object('type', 'JPG', 'print', 'jpeg ' || n), json_object('type', 'NEF', 'print', 'raw ' || n))`
    database.run(
      `${numbers} insert into ingest_shots (ingest, position, path, target, files, place)
        select 'i', n, '', '', ${files}, 'IMG_' || n from numbers`,
    )
    database.run(
      `${numbers} insert into images (id, project, path, types, stamp) select n, 'shoot', 'Wedding_' || n, '[]', '{}' from numbers`,
    )
    // Odd images carry the print of the RAW file and even ones that of the JPEG: 5 is found by
    // "raw 5", 4 by "jpeg 4".
    database.run(`${numbers} insert into prints (image, print) select n, iif(n % 2, 'raw ', 'jpeg ') || n from numbers`)
    // Without a print, only the path can match, so it must equal the shot's `place`.
    database.run("update images set path = 'IMG_2', stamp = null where id = '2'") // nobody has looked at it yet
    database.run("delete from prints where image = '2'")
  })
  // Runs before the clock starts, so that the costs of a first call are not measured.
  noteLastPaths(database, 'shoot', ['9'])
  const start = process.threadCpuUsage()
  noteLastPaths(database, 'shoot', ['2', '4', '5'])
  // Microseconds, so 20 ms of this thread's own time.
  expect(process.threadCpuUsage(start).user).toBeLessThan(20_000)
  expect(database.all('select position, lies from ingest_shots where lies is not null')).toEqual([
    { position: 2, lies: 'IMG_2' },
    { position: 4, lies: 'Wedding_4' },
    { position: 5, lies: 'Wedding_5' },
    { position: 9, lies: 'Wedding_9' },
  ])
  database.close()
  rmSync(folder, { recursive: true })
})
