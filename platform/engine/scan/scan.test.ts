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

test('photographs that another program moves during a scan appear before its end, and never in place of others', async () => {
  const shoot = new MarkedShoot(engine, randomFrom(1))
  await shoot.shoot({ count: 20 })
  const before = new Map((await shoot.filesIn(shoot.folder)).map(file => [pathOf(file), file.photograph.number]))
  await engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ slowness: 1000 }) })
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
  expect(body.data[0]!.attributes.status & PROJECT_COMPLETE_MASK).not.toBe(PROJECT_COMPLETE_MASK)
})
