import { once } from 'node:events'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { type RunningEngine, startEngine } from '../../test/engine.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('a folder becomes a project, stage by stage', async () => {
  await engine.write({
    'a/IMG_1.JPG': {},
    'a/IMG_1.xmp': '<x/>',
    'IMG_2.jpg': {},
    'notes.txt': 'x',
    'lone.xmp': '<x/>',
  })
  const { id } = await engine.openProject()
  const { attributes } = await engine.scanned(id)
  expect(attributes).toMatchObject({ asset_count: 2, available: true, people_processed: 2 })
  expect(await engine.images(id)).toMatchObject([
    { attributes: { path: `${engine.photographs}/IMG_2`, file_types: ['jpg'], status: 7, rating: 0 } },
    { attributes: { path: `${engine.photographs}/a/IMG_1`, file_types: ['JPG', 'xmp'], status: 7 } },
  ])
  const statuses = engine.heard('project_status_changed').map(({ data }) => data.attributes.status)
  expect([...new Set(statuses)]).toEqual([1, 3, 259, 291, 307, 371, 499])
  // Statistics hear of it once, also when they begin to listen later.
  const [message] = await once(new WebSocket(`${engine.address}/analytics_ws`), 'message')
  expect(JSON.parse(String(message))).toMatchObject({ topic: 'scan_done', data: { project_id: id, image_count: 2 } })
})
