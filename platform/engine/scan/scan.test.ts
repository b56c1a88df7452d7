import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { MarkedShoot, pathOf, randomFrom } from '../../../test/markedShoot.ts'
import { type Move, OtherProgram } from '../../../test/otherProgram.ts'
import { PROJECT_COMPLETE_MASK } from '../contract.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())
const slowDown = (slowness: number) => engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ slowness }) })

test('photographs that are deleted before a new shoot was analysed are not waited for', async () => {
  const shoot = new MarkedShoot(engine, randomFrom(1), join(engine.home, 'card'))
  await shoot.shoot({ count: 4 })
  await slowDown(300)
  const { id } = await engine.openProject(shoot.folder)
  await engine.until(() => engine.heard('asset_preview_generated').length)
  const last = (await engine.images(id)).at(-1)!
  await rm(`${last.attributes.path}.JPG`)
  await slowDown(0)
  await engine.scanned(id)
  expect((await engine.images(id)).map(({ attributes }) => attributes.status)).toEqual([7, 7, 7, 7])
})

test('photographs that another program moves during a scan appear before its end, and never in place of others', async () => {
  const shoot = new MarkedShoot(engine, randomFrom(1))
  await shoot.shoot({ count: 20 })
  const before = new Map((await shoot.filesIn(shoot.folder)).map(file => [pathOf(file), file.photograph.number]))
  await slowDown(1000)
  engine.events.length = 0
  shoot.project = (await engine.openProject()).id
  await engine.until(() => engine.heard('asset_preview_generated').length)
  const images = (await engine.images(shoot.project)).slice(-5)
  const meant = images.map(({ attributes: { path } }) => before.get(path.slice(shoot.folder.length + 1)))

  const [first, second, ...others] = (await shoot.shots()).slice(-5)
  const swapped: Move[] = [
    [first!.names, second!.path],
    [second!.names, first!.path],
  ]
  await new OtherProgram(shoot).move([...swapped, ...others.map(({ names, path }): Move => [names, `Best/${path}`])], 0)
  await engine.until(async () => {
    const seen = await Promise.all(images.map(async image => (await shoot.seen(image))?.number))
    expect(seen.map((number, at) => number ?? meant[at])).toEqual(meant)
    return seen.every(Boolean)
  })
  const { body } = await engine.ask('getProjects', {})
  expect(body.data.find(({ id }) => id === shoot.project)!.attributes.status & PROJECT_COMPLETE_MASK).not.toBe(
    PROJECT_COMPLETE_MASK,
  )
})
