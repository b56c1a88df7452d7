import { mkdtemp, readdir, rm, stat } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { type App, startApp, until } from './app.ts'

const textOf = (app: App, part: string) => app.page.getByTestId(`active-image-${part}`).textContent()
const ratingOf = (app: App) => app.page.getByTestId('active-image-rating').getByRole('img').getAttribute('aria-label')

/** One command a frame: as fast as the fastest fingers. */
async function press(app: App, ...keys: string[]): Promise<void> {
  for (const key of keys) {
    await app.page.keyboard.press(key)
    await app.page.evaluate(() => new Promise(requestAnimationFrame))
  }
}

test('a folder is looked through and rated, and every star is there again after a crash', async () => {
  const folder = await makeShoot({ count: 12, size: 1200, broken: true })
  const before = await describeFolder(folder)
  const data = await mkdtemp(join(tmpdir(), 'tessary-road-'))
  try {
    const app = await startApp({ folder, data })
    await app.page.getByTestId('active-image-name').waitFor()
    const first = await textOf(app, 'name')
    await press(app, '3', 'End', '5', 'Home')
    expect([await textOf(app, 'name'), await ratingOf(app)]).toEqual([first, '3 / 5'])
    await press(app, '4', 'Control+z')
    expect(await ratingOf(app)).toBe('3 / 5')
    await press(app, 'Control+y')
    expect(await ratingOf(app)).toBe('4 / 5')
    await press(app, 'End', '2')
    await until(async () => (await ratingOf(app)) === '2 / 5')
    const last = await textOf(app, 'name')
    app.process.kill('SIGKILL') // the moment the star is on the screen
    await app.gone()

    await using again = await startApp({ folder, data })
    await again.page.getByTestId('active-image-name').waitFor()
    const found: Record<string, string | null> = {}
    for (let name = ''; name !== (name = (await textOf(again, 'name'))!); await press(again, 'ArrowDown')) {
      found[name] = await ratingOf(again)
    }
    expect(found).toMatchObject({ [first!]: '4 / 5', [last!]: '2 / 5' })
  } finally {
    await rm(data, { recursive: true, force: true })
  }
  expect(await describeFolder(folder)).toEqual(before)
})

test('a star given while the engine is away is kept until it is back', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12, size: 1200, broken: true }) })
  await app.page.getByTestId('active-image-name').waitFor()
  const engine = (await app.processes()).find(({ command }) => command.includes('--edit-workspace-dir'))!
  process.kill(engine.id, 'SIGKILL')
  await press(app, '5')
  const id = await app.page.evaluate(
    () => (globalThis as unknown as { dt: Debug }).dt.store.getState().viewer.activeImageId,
  )
  const stored = async () => {
    const [project] = (await read(app, '/projects')) as { id: string }[]
    const images = (await read(app, `/projects/${project!.id}/assets`)) as {
      id: string
      attributes: { rating: number }
    }[]
    return images.find(image => image.id === id)?.attributes.rating
  }
  await until(async () => (await stored().catch(() => undefined)) === 5)
  expect(await ratingOf(app)).toBe('5 / 5')
})

interface Debug {
  store: { getState(): { viewer: { activeImageId: string } } }
}

async function read(app: App, path: string): Promise<unknown[]> {
  return (await (await fetch(app.engine + path)).json()).data
}

/** Names, sizes and times of all files. */
async function describeFolder(folder: string): Promise<[string, number, number][]> {
  const names = (await readdir(folder)).sort()
  return Promise.all(
    names.map(async name => {
      const { size, mtimeMs } = await stat(join(folder, name))
      return [name, size, mtimeMs] as [string, number, number]
    }),
  )
}
