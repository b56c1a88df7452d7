import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { Database } from '../records/database.ts'
import type { Project } from '../records/projects.ts'
import { developProject } from './develop.ts'
import type { Tools } from './stage.ts'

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
