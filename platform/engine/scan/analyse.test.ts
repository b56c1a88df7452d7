/*
 * The two tests call functions of the analysis directly, each with a real database in a temporary
 * folder of its own. Rows are inserted by hand, so no scan has to run before. Instead of a whole
 * engine, the first passes only the parts that `analyseImage` touches on its way.
 */
import { mkdtemp, rm, symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { ImageStatus } from '../contract.ts'
import { Database } from '../records/database.ts'
import { analyseImage, keepPreviewSize } from './analyse.ts'
import type { Scan } from './stage.ts'

test('a photograph that was listed but cannot be opened counts as analysed, so that no scan follows', async () => {
  const path = await mkdtemp(join(tmpdir(), 'analyse-'))
  await symlink('closed', join(path, 'closed')) // fails for every user, as a folder without permission does for most
  const database = new Database(join(path, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  database.run(`insert into images (id, project, path, types) values ('1', 'shoot', 'closed/A', '["JPG"]')`)
  // `hasRoom` must say yes, or the analysis is interrupted before it tries the file.
  const previews = { hasRoom: () => true, files: () => ({}), forget() {} }
  const scan = { engine: { database, events: { send() {} }, previews }, project: { id: 'shoot', attributes: { path } } }
  // A picture reported as missing would lead to `miss` and return false; true means that the
  // problem was kept as a result.
  expect(await analyseImage(scan as unknown as Scan, '1')).toBe(true)
  const image = database.get<{ status: number }>('select status from images')!
  // `keep` sets this status even for a problem that may pass, whose findings it leaves null.
  expect(image.status & ImageStatus.Assessments).toBeTruthy()
  database.close()
  await rm(path, { recursive: true })
})

test('a long panorama, whose preview is a little higher, keeps its size when its pictures are made again', async () => {
  const path = await mkdtemp(join(tmpdir(), 'analyse-'))
  const before = new Database(join(path, 'data.db'))
  // In proportion, 9000 × 400 at a width of 6144 would be about 273 high, not 280. Working out the
  // photograph's size from the preview would therefore give a wrong height.
  const sizes = { width: 6144, height: 280, originalWidth: 9000, originalHeight: 400 }
  before.run("insert into projects (id, attributes) values ('shoot', '{}')")
  before.run(
    `insert into images (id, project, path, types, source, findings)
      values ('1', 'shoot', 'A', '["JPG"]', '{"width":9000,"height":400}', ?)`,
    JSON.stringify(sizes),
  )
  before.run('pragma user_version = 1') // a former version's
  before.close()
  const database = new Database(join(path, 'data.db'))
  // The new preview is as large as the known one, so the shape is the same and the original size
  // is taken over.
  keepPreviewSize(database, '1', { width: 6144, height: 280, isCoarse: false })
  const image = database.get<{ source: string; findings: string }>('select source, findings from images')!
  expect([image.source, image.findings].map(told => JSON.parse(told))).toEqual([{ width: 9000, height: 400 }, sizes])
  database.close()
  await rm(path, { recursive: true })
})
