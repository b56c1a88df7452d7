import { existsSync } from 'node:fs'
import { copyFile, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { DatabaseSync } from 'node:sqlite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { photograph, type RunningEngine, startEngine } from '../../test/engine.ts'
import { type AssetResource, pictures } from './contract.ts'

const photographs = new URL('../../test/photographs/', import.meta.url)
let engine: RunningEngine
let project: string
let images: AssetResource[]
beforeAll(async () => {
  engine = await startEngine()
  const folder = `${engine.photographs}/party`
  await mkdir(folder)
  for (const [name, source] of [
    ['1', 'people-1'],
    ['2', 'people-1'],
    ['3', 'people-2'],
  ])
    await copyFile(new URL(`${source}.jpg`, photographs), `${folder}/${name}.jpg`)
  project = (await engine.openProject(folder)).id
  await engine.scanned(project)
  images = await engine.images(project)
})
afterAll(() => engine.end())

const facesOf = async (image: number) => {
  const query = { _rotated: true, include: 'eyes,focus' }
  return (await engine.ask('listFaces', { params: { asset: images[image]!.id }, query })).body
}

test('faces are turned together with their picture', async () => {
  const before = await facesOf(0)
  expect(before.data.length).toBeGreaterThan(0)
  expect(before.included?.map(({ type }) => type)).toContain('eye_assessment')
  const id = images[0]!.id
  const hotPoint = images[0]!.attributes.hot_point!
  await engine.ask('bulkUpdateMetadata', {
    params: { project },
    body: { data: [{ type: 'metadata', id, attributes: { rotation: 6 } }] },
  })
  const [turned] = (await facesOf(0)).data
  const { xmin, xmax, ymin, ymax } = before.data[0]!.attributes
  expect(turned!.attributes).toMatchObject({ xmin: 1 - ymax, xmax: 1 - ymin, ymin: xmin, ymax: xmax })
  const told = await engine.until(() =>
    engine.heard('asset_status_changed').findLast(({ data }) => data.id === id && data.attributes.rotation === 6),
  )
  expect(told.data.attributes).toMatchObject({ status: 7, hot_point: { x: 1 - hotPoint.y, y: hotPoint.x } })
  const preview = await engine.fetch(`/projects/${project}/assets/${id}/preview`)
  expect(preview.headers.get('rotation')).toBe('6')
})

test('pictures of faces are ready after the scan, made again if missing, and deleted with their photograph', async () => {
  await engine.write({ 'one/face.jpg': await readFile(new URL('people-3.jpg', photographs)) })
  const { id: shoot } = await engine.openProject(`${engine.photographs}/one`)
  await engine.scanned(shoot)
  const [image] = await engine.images(shoot)
  const folder = `${engine.home}/previews/${shoot}/${image!.id.slice(0, 2)}/${image!.id}.faces`
  const { body } = await engine.ask('listFaces', { params: { asset: image!.id } })
  expect(await readdir(folder)).toHaveLength(body.data.length)
  await rm(folder, { recursive: true })
  expect((await engine.fetch(`/projects/${shoot}/faces/${body.data[0]!.id}/preview`)).status).toBe(200)
  expect(await readdir(folder)).toHaveLength(1)
  await engine.ask('deleteAsset', { params: { asset: image!.id } })
  expect(existsSync(folder)).toBe(false)
})

test('a person keeps their name when the folder is read again, even if photographs were missing meanwhile', async () => {
  const people = async () => (await engine.ask('listPeople', { params: { project } })).body.data
  const { id } = (await people()).find(({ attributes }) => attributes.face_count > 1)!
  await engine.ask('renamePerson', {
    params: { project, person: id },
    body: { data: { type: 'person', id, attributes: { name: ' Ada ' } } },
  })
  await writeFile(`${engine.photographs}/party/4.jpg`, await photograph())
  await engine.ask('rescanProject', { params: { project } })
  await engine.until(async () => (await engine.images(project)).length === 4)
  await engine.scanned(project)
  // all photographs of that person are away for a while
  const away = ['1.jpg', '2.jpg', '3.jpg']
  for (const name of away) await rename(`${engine.photographs}/party/${name}`, `${engine.photographs}/${name}`)
  await engine.ask('rescanProject', { params: { project } })
  await engine.until(async () => (await engine.images(project)).length === 1)
  await engine.scanned(project)
  expect(await people()).toEqual([])
  for (const name of away) await rename(`${engine.photographs}/${name}`, `${engine.photographs}/party/${name}`)
  await engine.ask('rescanProject', { params: { project } })
  await engine.until(async () => (await engine.images(project)).length === 4)
  await engine.scanned(project)
  expect((await people()).find(person => person.id === id)?.attributes.name).toBe('Ada')
  const everyone = (await people()).map(person => person.id)
  const { body } = await engine.ask('listPersonFaces', { params: { project, person: everyone.join() } })
  const shown = body.data.map(({ relationships }) => relationships!.person!.data as { id: string })
  expect(new Set(shown.map(person => person.id))).toEqual(new Set(everyone))
  const faces = await engine.ask('listPersonFaces', { params: { project, person: id } })
  const face = await engine.fetch(`/projects/${project}/faces/${faces.body.data[0]!.id}/preview`)
  expect(face.headers.get('content-type')).toBe('image/jpeg')
})

const groups = async () => {
  const { body } = await engine.ask('getAssets', { params: { project } })
  return body.included!.filter(({ type }) => type === 'duplicate_group')
}
const rescan = async () => {
  const before = engine.heard('duplicate_groups_ready').length
  await engine.ask('rescanProject', { params: { project } })
  await engine.until(() => engine.heard('duplicate_groups_ready').length > before)
  await engine.scanned(project)
}

test('a new top image and a dissolved stack stay so when the folder is read again', async () => {
  const [group] = await groups()
  const members = images.slice(0, 2).map(({ id }) => id)
  expect(group?.attributes).toMatchObject({ member_asset_ids: expect.arrayContaining(members) })
  for (const asset_id of members) {
    const [{ id } = { id: '' }] = await groups()
    const data = { type: 'duplicate_group' as const, id, attributes: { asset_id } }
    await engine.ask('setDuplicatePrimary', { params: { project, group: id }, body: { data } })
    await engine.write({ [`party/more-${asset_id}.jpg`]: {} })
    await rescan()
    expect((await groups())[0], 'one that was opened stays open').toMatchObject({
      id,
      attributes: { primary_asset_id: asset_id },
    })
  }
  await engine.ask('deleteDuplicateGroup', { params: { project, group: (await groups())[0]!.id } })
  expect(await groups()).toEqual([])
  await engine.ask('rescanProject', { params: { project }, query: { mode: 'rederive' } })
  await rescan()
  expect(await groups()).toEqual([])
})

test('limits for near-duplicates are saved, explained, and refused if nothing can measure them', async () => {
  const set = (attributes: Record<string, Record<string, number | null>>) => {
    const data = { type: 'duplicate-detection-config' as const, id: 'current', attributes }
    return engine.ask('updateDuplicateConfig', { body: { data } })
  }
  const parts = async () => {
    const { body } = await engine.ask('getDuplicateDiagnostics', { params: { asset: images[0]!.id } })
    const found = body.data.find(({ attributes }) => attributes.comparator_asset_id === images[1]!.id)
    expect(body.included).toContainEqual(expect.objectContaining({ id: images[1]!.id }))
    return found!.attributes
  }
  expect(await parts()).toMatchObject({ filtered_at_level: null, levels: { metadata: { msmsSimilarity: 1 } } })
  expect((await set({ metadata: { msmsSimilarityMin: 2 } })).body.data.attributes.metadata).toMatchObject({
    msmsSimilarityMin: 2,
    captureTimeDiffMax: 10,
  })
  expect(await parts()).toMatchObject({ filtered_at_level: 'metadata', filtered_reason: expect.stringContaining('2') })
  expect((await set({ metadata: { msmsSimilarityMin: 0.5 }, gaze: { gazeYawDiffMax: 4 } })).status).toBe(400)
  expect((await set({ metadata: { msmsSimilarityMin: null } })).body.data.attributes).toMatchObject({
    metadata: { msmsSimilarityMin: 52 / 64 },
    gaze: {},
  })
})

test('the highlights are the best photographs of each scene', async () => {
  const { body } = await engine.ask('listHighlights', { params: { project } })
  expect(body.data.attributes.eligible_scene_count).toBeGreaterThan(0)
  const ids = (await engine.images(project)).map(({ id }) => id)
  expect(ids).toContain(body.included![0]!.attributes.primary_asset_id)
})

test('deleted pictures are made again, and people stay the same', async () => {
  const people = async () => (await engine.ask('listPeople', { params: { project } })).body
  const before = await people()
  await rm(`${engine.home}/previews`, { recursive: true })
  const heard = engine.heard('asset_preview_generated').length
  expect((await engine.fetch(`/assets/${images[2]!.id}/thumb`)).status).toBe(200)
  await engine.until(() => engine.heard('asset_preview_generated').length > heard)
  expect(await people()).toEqual(before)
})

test('an archived shoot keeps only its cover until somebody opens it again', async () => {
  const cover = async () => (await engine.fetch(pictures.cover(project))).status
  expect(await cover()).toBe(200)
  await engine.ask('archiveProject', { params: { project } })
  await expect.poll(() => existsSync(`${engine.home}/previews/${project}`), { timeout: 30_000 }).toBe(false)
  expect(await cover()).toBe(200)
  await engine.openProject(`${engine.photographs}/party`)
  await engine.scanned(project)
  const heard = engine.heard('asset_preview_generated').length
  expect((await engine.fetch(`/assets/${images[2]!.id}/thumb`)).status).toBe(200)
  await engine.until(() => engine.heard('asset_preview_generated').length > heard)
})

test('reading the folder again renews findings of an older version, and people keep their names', async () => {
  const ada = async () => (await engine.ask('listPeople', { params: { project } })).body.data.find(isAda)
  const isAda = ({ attributes }: { attributes: { name: string | null } }) => attributes.name === 'Ada'
  const before = await ada()
  expect(before).toBeDefined()
  const database = new DatabaseSync(`${engine.home}/data.db`)
  const versions = () =>
    database.prepare("select distinct findings ->> '$.version' as version from images where project = ?").all(project)
  const [current] = versions()
  database.exec(`pragma busy_timeout = 5000; update images set findings = json_remove(findings, '$.version')`)
  await rescan()
  expect(versions()).toEqual([current])
  expect((await ada())?.id).toBe(before!.id)

  const ranks = () =>
    database.prepare("select id, scene ->> '$.distill_rank' from images where project = ?").all(project)
  const ranked = ranks()
  database.prepare("update images set scene = json_set(scene, '$.distill_rank', 7) where project = ?").run(project)
  await rescan()
  expect(ranks()).toEqual(ranked)
  database.close()
})

test('without a runtime for models no people are found, and reading the folder again with one finds them', async () => {
  const hooks = new URL('../../test/withoutModels.ts', import.meta.url)
  const poor = await startEngine({ NODE_OPTIONS: `--import=${hooks}` })
  await copyFile(new URL('people-1.jpg', photographs), `${poor.photographs}/1.jpg`)
  const canFindPeople = async () => {
    const { data } = (await poor.ask('getCapabilities', {})).body
    return data.find(({ id }) => id === 'people_filter')!.attributes.available
  }
  const faces = async (shoot: string) => {
    const [image] = await poor.images(shoot)
    return (await poor.ask('listFaces', { params: { asset: image!.id } })).body.data.length
  }
  await canFindPeople()
  await poor.until(() => poor.heard('capability_changed').length)
  expect(await canFindPeople()).toBe(false)
  const { id } = await poor.openProject()
  await poor.scanned(id)
  expect(await faces(id)).toBe(0)

  await poor.kill()
  delete poor.environment.NODE_OPTIONS
  await poor.start()
  await canFindPeople()
  await poor.until(canFindPeople)
  await poor.ask('rescanProject', { params: { project: id } })
  await poor.until(() => faces(id))
  await poor.end()
})
