import { cpSync } from 'node:fs'
import { expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { makeShoot } from '../../../test/shoot.ts'
import { ImageStatus } from '../contract.ts'

const COUNT = 30

test('scenes are ranked during the analysis, the one on the screen first, and keep their verdicts', async () => {
  const engine = await startEngine()
  try {
    cpSync(await makeShoot({ count: COUNT, size: 400 }), engine.photographs, { recursive: true })
    const slowDown = (slowness: number) =>
      engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ slowness }) })
    await slowDown(1000)
    const project = await engine.openProject()
    await engine.until(() => engine.heard('project_metadata_read').length)
    const { body } = await engine.ask('getAssets', { params: { project: project.id } })
    const last = body.data.toSorted((a, b) => (a.attributes.capture_time! < b.attributes.capture_time! ? 1 : -1))[2]!
    const attributes = { asset_id: last.id, window: [], seq: 1 }
    await engine.ask('putActiveAsset', {
      params: { project: project.id },
      body: { data: { type: 'project', id: project.id, attributes } },
    })
    const inSight = await engine.until(() => scenesTold(engine).find(({ image }) => image === last.id))
    expect(inSight.seen).toBeLessThan(COUNT / 2)
    await slowDown(0)
    await engine.scanned(project.id)

    const told = scenesTold(engine)
    expect(new Set(told.map(({ image }) => image)).size).toBe(COUNT)
    expect(told.length).toBe(COUNT)
    const { included } = (await engine.ask('getAssets', { params: { project: project.id } })).body
    const kept = included!.flatMap(({ attributes }) => ('scene_id' in attributes ? attributes.scene_id : []))
    expect(kept.toSorted()).toEqual(told.map(({ scene }) => scene).toSorted())
  } finally {
    await engine.end()
  }
})

test('photographs whose capture times are corrected during a scan leave their old scene', async () => {
  const engine = await startEngine()
  try {
    cpSync(await makeShoot({ count: COUNT, size: 400 }), engine.photographs, { recursive: true })
    const slowDown = (slowness: number) =>
      engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ slowness }) })
    await slowDown(1000)
    const { id: project } = await engine.openProject()
    const [first, ...others] = await engine.until(() => {
      const scenes = Map.groupBy(scenesTold(engine), ({ scene }) => scene)
      return [...scenes.values()].find(members => members.length > 2)
    })
    const correct = others.map(({ image }, second) => {
      const attributes = { capture_time: `2031-05-03T10:00:0${second}.00+00:00` }
      return { type: 'metadata' as const, id: image, attributes }
    })
    await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data: correct } })
    const sceneOf = (id: string) => scenesTold(engine).findLast(({ image }) => image === id)!
    const parted = await engine.until(() =>
      [first!, ...others].map(({ image }) => sceneOf(image)).find(({ scene }) => scene !== first!.scene),
    )
    expect(parted.seen).toBeLessThan(COUNT)
    expect(new Set(others.map(({ image }) => sceneOf(image).scene)).size).toBe(1)
    expect(sceneOf(first!.image).scene).not.toBe(sceneOf(others[0]!.image).scene)
    await slowDown(0)
    await engine.scanned(project)
    const told = new Map(scenesTold(engine).map(({ image, scene }) => [image, scene]))
    const { included } = (await engine.ask('getAssets', { params: { project } })).body
    const kept = included!.flatMap(({ attributes }) => ('scene_id' in attributes ? attributes.scene_id : []))
    expect(kept.toSorted()).toEqual([...told.values()].toSorted())
  } finally {
    await engine.end()
  }
})

/** Returns the images whose scenes were sent, with the number of images that were analysed by then. */
function scenesTold({ events }: RunningEngine) {
  let seen = 0
  return events.flatMap(({ name, document }) => {
    if (name === 'asset_status_changed' && document.data.attributes.status & ImageStatus.Assessments) seen++
    if (name !== 'scene_ready') return []
    return document.data.map(({ attributes, relationships }) => ({
      image: (relationships!.asset!.data as { id: string }).id,
      scene: attributes.scene_id,
      seen,
    }))
  })
}
