import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { developFull } from '../pictures/pictures.ts'
import type { QuickPicture } from '../pictures/types.ts'
import { Database } from '../records/database.ts'
import type { Project } from '../records/projects.ts'
import { developInFull, developProject } from './develop.ts'
import type { Tools } from './stage.ts'

vi.mock('../pictures/pictures.ts', { spy: true })

test.each([
  ['its photograph was deleted first', { gone: 1, hasRoom: true }],
  ['the disk is full', { gone: 0, hasRoom: false }],
])('a shoot keeps its cover if nothing could be developed: %s', async (_, { gone, hasRoom }) => {
  const folder = await mkdtemp(join(tmpdir(), 'develop-'))
  const database = new Database(join(folder, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  const add = "insert into images (id, project, path, types, to_develop, gone) values ('A', 'shoot', 'A', '[]', 1, ?)"
  database.run(add, gone)
  const forgetCover = vi.fn()
  const projects = { change: vi.fn(), announce: vi.fn() }
  const tools = { database, projects, previews: { forgetCover, hasRoom: () => hasRoom }, workshop: { looksAt: [] } }
  const project = { id: 'shoot', attributes: {} } as Project
  await developProject(tools as unknown as Tools, project, () => true)
  expect(forgetCover).not.toHaveBeenCalled()
  database.close()
  await rm(folder, { recursive: true })
})

test('a photograph that is renamed while it is developed for a close look still gets its picture', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'develop-'))
  const database = new Database(join(folder, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  database.run(`insert into images (id, project, path, types) values ('A', 'shoot', 'A', '["ARW"]')`)
  vi.mocked(developFull).mockImplementation(async ({ file }) => {
    database.run("update images set path = 'B'")
    return { jpeg: Buffer.from(file), rotation: 1, originalWidth: 6000, originalHeight: 4000 }
  })
  const projects = { get: () => ({ id: 'shoot', attributes: { path: folder } }) }
  const { jpeg } = (await developInFull({ database, projects } as unknown as Tools, 'A')) as QuickPicture
  expect(String(jpeg)).toBe(join(folder, 'B.ARW'))
  database.close()
  await rm(folder, { recursive: true })
})
