import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFile, mkdir, readdir, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import sharp from 'sharp'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { jpegFile } from '../../test/camera.ts'
import { photograph, type RunningEngine, startEngine } from '../../test/engine.ts'
import { type EngineError, ProjectStatus, SCAN_PROBLEMS } from './contract.ts'

let engine: RunningEngine
beforeEach(async () => {
  engine = await startEngine()
})
afterEach(() => engine.end())

const names = Array.from({ length: 8 }, (_, at) => `IMG_${at}.JPG`)
const flip = (body: object) => engine.fetch('/_test', { method: 'POST', body: JSON.stringify(body) })

test('a killed engine keeps every rating, and continues its scan and the deletion of old pictures', async () => {
  await engine.write(Object.fromEntries(names.map(name => [name, {}])))
  await flip({ slowness: 200 })
  const { id } = await engine.openProject()
  await engine.until(() => engine.heard('asset_preview_generated').length > 2)
  const images = await engine.images(id)
  // Rates images until the engine is killed. Every rating that was answered must be there afterwards.
  const kept: string[] = []
  const rate = async () => {
    for (const image of images) {
      const data = [{ type: 'metadata' as const, id: image.id, attributes: { rating: '3', color: 'Red' as const } }]
      const { status } = await engine.ask('bulkUpdateMetadata', { params: { project: id }, body: { data } })
      if (status === 200) kept.push(image.id)
      if (kept.length === 5) void engine.kill()
    }
  }
  await rate().catch(() => {})
  await engine.kill()
  expect(kept.length).toBeGreaterThanOrEqual(5)
  const previews = `${engine.home}/previews`
  for (const folder of [`${'0'.repeat(32)}.old/00`, 'Wedding.old'])
    await mkdir(`${previews}/${folder}`, { recursive: true })

  engine.environment.QUORRIN_WAITS = '0.01'
  await engine.start()
  await engine.scanned(id)
  const after = await engine.images(id)
  expect(after.map(image => image.id)).toEqual(images.map(image => image.id))
  for (const image of after.filter(({ id }) => kept.includes(id)))
    expect(image.attributes).toMatchObject({ rating: 3, color: 'Red' })
  for (const image of after) {
    const preview = await engine.fetch(`/projects/${id}/assets/${image.id}/preview`)
    await expect(
      sharp(await preview.bytes())
        .raw()
        .toBuffer(),
    ).resolves.toBeDefined()
  }
  const left = new Set([id, 'Wedding.old'])
  await expect.poll(async () => new Set(await readdir(previews)), { timeout: 30_000 }).toEqual(left)
})

test('a shoot stays the same when its folder disappears and returns', async () => {
  await engine.write(Object.fromEntries(names.map(name => [`day/${name}`, {}])))
  await flip({ slowness: 200 })
  const folder = `${engine.photographs}/day`
  const { id } = await engine.openProject(folder)
  await engine.until(() => engine.heard('asset_preview_generated').length > 2)
  const last = (await engine.images(id)).at(-1)!
  const askForPicture = async () => (await engine.fetch(`/assets/${last.id}/thumb`)).status
  await rename(folder, `${folder}-away`)
  expect(await askForPicture()).toBe(503) // pages ask again, and call no photograph damaged
  const isAvailable = () => engine.heard('project_status_changed').at(-1)?.data.attributes.available
  await engine.until(() => isAvailable() === false)
  expect(await askForPicture()).toBe(503)
  expect(await engine.images(id)).toHaveLength(names.length)
  await rename(`${folder}-away`, folder)
  await engine.scanned(id)
  expect((await engine.images(id)).every(({ attributes }) => attributes.status === 7)).toBe(true)
})

test('a shoot opens without its folder, even if the engine was ended before reading it again', async () => {
  await engine.write({ 'day/A.JPG': {} })
  const { id } = await engine.openProject(`${engine.photographs}/day`)
  await engine.scanned(id)
  await engine.kill()
  const database = new DatabaseSync(`${engine.home}/data.db`)
  database.exec("update projects set attributes = json_set(attributes, '$.status', 0)")
  database.close()
  await rename(`${engine.photographs}/day`, `${engine.photographs}/away`)
  await engine.start()
  const known = async () => (await engine.ask('getProjects', {})).body.data[0]!.attributes
  await expect.poll(known).toMatchObject({ available: false, status: ProjectStatus.Discovered })
})

test('a locked photograph is read as soon as the other program releases it', async () => {
  const tags = { capturedAt: Date.UTC(2026, 4, 16, 13), orientation: 6, camera: 'EOS', serial: '1', lens: '35mm' }
  await engine.write({ 'A.JPG': jpegFile(await photograph(), tags) })
  const { id } = await engine.openProject()
  await engine.scanned(id)
  const known = async () => (await engine.images(id))[0]!.attributes
  const { rotation, capture_time } = await known()
  expect({ rotation, capture_time }).toEqual({ rotation: 6, capture_time: expect.stringContaining('2026-05-16') })
  await engine.kill()
  const database = new DatabaseSync(`${engine.home}/data.db`)
  const held = "stamp = json_remove(stamp, '$.JPG[4]', '$.JPG[3]')"
  database.exec(`update images set ${held}, capture_time = null, captured_at = null, rotation = 1`)
  database.close()
  await engine.start()
  await engine.until(async () => (await known()).rotation === rotation)
  expect((await known()).capture_time).toBe(capture_time)
})

test('photographs that are still being copied join the project one by one, when each is complete', async () => {
  const whole = await photograph({ width: 900, height: 600 })
  await engine.write({ 'A.JPG': {}, 'B.JPG': whole.subarray(0, 500) })
  const { id } = await engine.openProject()
  await engine.scanned(id)
  await engine.write({ 'B.JPG': whole, 'C.JPG': {} })
  await engine.write({
    'A.xmp':
      '<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmp:Rating="4"/></rdf:RDF>',
  })
  const joined = await engine.until(() => engine.heard('project_asset_added')[0])
  expect(joined.data.attributes.path).toBe(`${engine.photographs}/C`)
  const told = async () => (await engine.images(id)).map(({ attributes }) => [attributes.status, attributes.rating])
  await expect.poll(told).toEqual([
    [7, 4],
    [7, 0],
    [7, 0],
  ])
  const [, image] = await engine.images(id)
  const preview = await engine.fetch(`/projects/${id}/assets/${image!.id}/preview`)
  expect(preview.headers.get('original-width')).toBe('900')
})

test('photographs show their own pictures if another program swaps their names before the analysis', async () => {
  await engine.write({ 'A.JPG': {} })
  const { id } = await engine.openProject()
  await engine.scanned(id)
  await flip({ slowness: 1000 })
  await engine.write({ 'B.JPG': { width: 700 }, 'C.JPG': { width: 800 }, 'A2.JPG': {} })
  await engine.until(() => engine.heard('project_asset_added').length === 3)
  const at = (name: string) => `${engine.photographs}/${name}`
  await rename(at('B.JPG'), at('aside'))
  await rename(at('C.JPG'), at('B.JPG'))
  await rename(at('aside'), at('C.JPG'))
  const widths = async () => {
    const images = (await engine.images(id)).slice(2)
    const previews = images.map(image => engine.fetch(`/projects/${id}/assets/${image.id}/preview`))
    const shown = (await Promise.all(previews)).map(({ headers }) => headers.get('original-width'))
    return images.map(({ attributes: { path, status } }, index) => [path, status, shown[index]])
  }
  await expect.poll(widths, { timeout: 30_000 }).toEqual([
    [at('B'), 7, '800'],
    [at('C'), 7, '700'],
  ])
})

test('photographs keep their ratings when other programs sort, rename and move them', async () => {
  await engine.write({
    'shoot/1/A.JPG': {},
    'shoot/B.JPG': { width: 90 },
    'shoot/C.JPG': { width: 80 },
    'other/Z.JPG': {},
  })
  const at = (name: string) => `${engine.photographs}/${name}`
  const { id } = await engine.openProject(at('shoot'))
  await engine.scanned(id)
  const data = (await engine.images(id)).map((image, index) => ({
    type: 'metadata' as const,
    id: image.id,
    attributes: { rating: String(index + 1) },
  }))
  await engine.ask('bulkUpdateMetadata', { params: { project: id }, body: { data } })
  await rename(at('shoot/1'), at('shoot/Ceremony'))
  await rename(at('shoot/B.JPG'), at('shoot/Smith.JPG'))
  await rename(at('shoot/C.JPG'), at('shoot/C.jpg'))
  await rename(at('shoot'), at('Wedding'))
  await mkdir(at('empty'))
  const refused: unknown[] = []
  for (const folder of ['missing', 'empty', 'other', 'Wedding']) {
    const { body } = await engine.ask('updateProject', {
      params: { project: id },
      body: { data: { type: 'project', id, attributes: { path: at(folder) } } },
    })
    if ('errors' in body) refused.push((body.errors as EngineError[])[0]!.title)
    await engine.scanned(id)
  }
  expect(refused).toEqual([SCAN_PROBLEMS.unreadable, SCAN_PROBLEMS.nothingFound, SCAN_PROBLEMS.otherShoot])
  const ratings = (await engine.images(id)).map(({ attributes }) => [attributes.path, attributes.rating])
  expect(ratings).toEqual([
    [at('Wedding/C'), 3],
    [at('Wedding/Ceremony/A'), 1],
    [at('Wedding/Smith'), 2],
  ])
  expect(engine.heard('asset_preview_generated')).toHaveLength(3) // none was analysed again
})

test('a copy beside its original is a photograph of its own, with its own decisions', async () => {
  await engine.write({ 'A.JPG': {}, 'B.JPG': {} })
  const { id } = await engine.openProject()
  await engine.scanned(id)
  const arrives = (name: string) =>
    engine.until(() =>
      engine.heard('project_asset_added').find(({ data }) => data.attributes.path === `${engine.photographs}/${name}`),
    )
  await copyFile(`${engine.photographs}/A.JPG`, `${engine.photographs}/A copy.JPG`)
  const { data: copy } = await arrives('A copy')
  const data = [{ type: 'metadata' as const, id: copy.id, attributes: { rating: '4' as const } }]
  await engine.ask('bulkUpdateMetadata', { params: { project: id }, body: { data } })
  await engine.write({ 'C.JPG': {} })
  await arrives('C') // a scan has read the folder once more
  const images = await engine.images(id)
  expect(images.find(image => image.id === copy.id)?.attributes).toMatchObject({ rating: 4 })
})

test('the engine ends with the application that started it', async () => {
  const program = JSON.stringify(join(import.meta.dirname, 'orvelle-quorrin'))
  const start = `require('child_process').spawn(${program}, ['--address', '127.0.0.1:0'], { stdio: 'inherit' })`
  const env = { ...process.env, QUORRIN_SECRET: 'any' }
  const application = spawn('node', ['-e', start], { cwd: engine.home, env, stdio: ['ignore', 'pipe', 'inherit'] })
  await once(application.stdout, 'data')
  application.kill('SIGKILL')
  await once(application.stdout, 'close') // the engine held its other end
})
