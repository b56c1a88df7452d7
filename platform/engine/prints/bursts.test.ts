import { randomBytes } from 'node:crypto'
import { appendFile, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { MarkedShoot, randomFrom } from '../../../test/markedShoot.ts'
import { OtherProgram } from '../../../test/otherProgram.ts'

/** As earlier versions noted photographs: by size and time alone. */
function forgetPrints({ home }: RunningEngine): void {
  const database = new DatabaseSync(`${home}/data.db`)
  database.exec("delete from prints; update images set stamp = stamp ->> '$.JPG[0]' || ':' || (stamp ->> '$.JPG[1]')")
  database.close()
}

test('a burst that an earlier version knew by size and time keeps its stars under new numbers, and only its rejects go', async () => {
  const engine = await startEngine()
  try {
    const shoot = new MarkedShoot(engine, randomFrom(1))
    await shoot.shoot({ count: 12, isBurst: true })
    await shoot.open()
    await shoot.cull()
    await engine.kill()
    forgetPrints(engine)
    const program = new OtherProgram(shoot)
    await program.remove((await shoot.shots()).slice(1, 3))
    await program.closeUp()

    await engine.start()
    await shoot.deleteRejects() // nobody has looked at the folder yet
    await shoot.refresh()
    await shoot.deleteRejects()
    expect([...(await shoot.faults([program.bin])).values()]).toEqual([])
    expect((await shoot.shots()).filter(({ files }) => files[0]!.photograph.isDeleted)).toEqual([])
  } finally {
    await engine.end()
  }
})

test('a shoot of an earlier version is known where names and keywords were changed in one go, and keeps its stars', async () => {
  const engine = await startEngine()
  try {
    const shoot = new MarkedShoot(engine, randomFrom(1))
    await shoot.shoot({ count: 6 })
    await shoot.open()
    await shoot.cull()
    await engine.kill()
    forgetPrints(engine)
    const program = new OtherProgram(shoot)
    await program.name(await shoot.shots())
    await program.write(await shoot.shots(), { keywords: 'wedding' })

    await engine.start()
    expect(await shoot.refresh()).toBe(true)
    expect([...(await shoot.faults()).values()]).toEqual([])
  } finally {
    await engine.end()
  }
})

test('a photograph that was developed from one of an earlier version does not count as rejected with it', async () => {
  const engine = await startEngine()
  try {
    const shoot = new MarkedShoot(engine, randomFrom(1))
    await shoot.shoot({ count: 2 })
    const [camera, developed] = ['IMG_0001.JPG', 'Final.JPG'].map(name => join(shoot.folder, name))
    const picture = await readFile(camera!)
    await appendFile(camera!, randomBytes(300_000))
    await shoot.open()
    const [image] = await engine.images(shoot.project)
    await shoot.decide(image!, { pick: 'rejected' })
    await engine.kill()
    forgetPrints(engine)
    await rm(camera!)
    await writeFile(developed!, picture)

    await engine.start()
    await shoot.refresh()
    const images = await engine.images(shoot.project)
    expect(images.map(({ attributes }) => attributes.hide)).toEqual([false, false])
  } finally {
    await engine.end()
  }
})

test.each([
  ['photographs from a photo booth, which begin alike,', false],
  ['frames of a burst under one banner', true],
])('%s keep their stars under new numbers, and only the rejects go', async (_, isBurst) => {
  const engine = await startEngine()
  try {
    const shoot = new MarkedShoot(engine, randomFrom(1))
    await shoot.shoot({ count: 12, isFramed: true, isBurst })
    await shoot.open()
    await shoot.cull()
    const program = new OtherProgram(shoot)
    await program.remove((await shoot.shots()).slice(1, 3))
    await program.closeUp()
    await shoot.deleteRejects() // nobody has looked at the folder yet
    await shoot.refresh()
    await shoot.deleteRejects()
    expect([...(await shoot.faults([program.bin])).values()]).toEqual([])
  } finally {
    await engine.end()
  }
})

test('photographs in one frame whose names another program swaps before they are looked at show their own pictures', async () => {
  const engine = await startEngine()
  try {
    const shoot = new MarkedShoot(engine, randomFrom(1))
    await shoot.shoot({ count: 4, isFramed: true })
    const slow = (slowness: number) => engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ slowness }) })
    await slow(1000)
    shoot.project = (await engine.openProject()).id
    await engine.until(() => engine.heard('project_metadata_read')[0])
    const [last] = (await engine.images(shoot.project)).slice(-1)
    const [one, other] = (await shoot.shots()).slice(-2)
    await new OtherProgram(shoot).move([
      [one!.names, other!.path],
      [other!.names, one!.path],
    ])
    await slow(0)
    const isFound = async () =>
      (await engine.images(shoot.project)).find(({ id }) => id === last!.id)?.attributes.path !== last!.attributes.path
    await expect.poll(isFound, { timeout: 30_000 }).toBe(true)
    await expect.poll(async () => [...(await shoot.faults()).values()], { timeout: 10_000 }).toEqual([])
  } finally {
    await engine.end()
  }
})
