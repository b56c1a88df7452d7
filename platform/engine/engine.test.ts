import { once } from 'node:events'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { type RunningEngine, startEngine } from '../../test/engine.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('opening a folder creates a project and scans it stage by stage', async () => {
  await engine.write({
    'a/IMG_1.JPG': {},
    'a/IMG_1.xmp': '<x/>',
    'IMG_2.jpg': {},
    'notes.txt': 'x',
    'lone.xmp': '<x/>',
    '$RECYCLE.BIN/S-1-5-21/$RAB12CD.JPG': {},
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
  // Usage events report a scan once, even if the page starts listening later.
  const [message] = await once(new WebSocket(`${engine.address}/analytics_ws`), 'message')
  expect(JSON.parse(String(message))).toMatchObject({ topic: 'scan_done', data: { project_id: id, image_count: 2 } })
})

test('changing capture times changes the scenes', async () => {
  await engine.write({ 'day/A.JPG': {}, 'day/B.JPG': {}, 'day/C.JPG': {} })
  const { id } = await engine.openProject(`${engine.photographs}/day`)
  await engine.scanned(id)
  const images = await engine.images(id)
  const scenes = async () => {
    const { included } = (await engine.ask('getAssets', { params: { project: id } })).body
    return included!.flatMap(({ attributes }) => ('scene_id' in attributes ? attributes.scene_id : []))
  }
  for (const [times, count] of [
    [['10:00:00', '10:00:01', '10:00:02'], 1],
    [['10:00:00', '11:00:01', '12:00:02'], 3],
  ] as const) {
    const data = images.map((image, at) => ({
      type: 'metadata' as const,
      id: image.id,
      attributes: { capture_time: `2025-05-03T${times[at]}.00+00:00` },
    }))
    expect((await engine.ask('bulkUpdateMetadata', { params: { project: id }, body: { data } })).status).toBe(200)
    await engine.until(async () => new Set(await scenes()).size === count)
  }
})

test('a levelled crop is refused for photographs of another shape', async () => {
  await engine.write({ 'crops/wide.JPG': {}, 'crops/upright.JPG': { width: 64, height: 96 } })
  const { id } = await engine.openProject(`${engine.photographs}/crops`)
  await engine.scanned(id)
  const [upright, wide] = await engine.images(id)
  // The largest crop that fits into 3 x 2 when levelled by 5 degrees.
  const crop = { left: 0.0838, top: 0, right: 0.9162, bottom: 1, angle: 5 }
  const data = [upright!, wide!].map(image => ({ type: 'metadata' as const, id: image.id, attributes: { crop } }))
  const { body } = await engine.ask('bulkUpdateMetadata', { params: { project: id }, body: { data } })
  expect(body.meta?.errors).toMatchObject([{ id: upright!.id }])
  expect((await engine.images(id)).map(({ attributes }) => attributes.crop)).toEqual([null, crop])
})
