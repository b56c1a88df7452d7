/*
 * Follows a photographer's way through a shoot: looking, rating, selecting, changing preferences
 * and coming back after crashes. The tests press keys in the page and compare three views of the
 * outcome: what the page shows, what its store holds and what the engine has stored, which
 * ratingsByName reads over HTTP. Several tests kill the program or the engine or make the engine
 * refuse, so the order matters: a rating is awaited as saved or stored before the disturbance
 * wherever the test relies on it.
 */
import { mkdtemp, readdir, rm, stat } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { AssetResource } from '../../platform/engine/contract.ts'
import { displayFilename } from '../../src/core/fileNames.ts'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { type App, closeWindow, startApp } from './app.ts'

const textOf = (app: App, part: string) => app.page.getByTestId(`active-image-${part}`).textContent()
/** Returns the rating of the active image, or "unsaved" while a crash could still undo it. */
async function ratingOf(app: App): Promise<string | null> {
  // Polling for a number of stars therefore also waits until the rating is saved, which is what
  // allows the first test to kill the program right afterwards.
  const stars = app.page.getByTestId('active-image-rating').getByRole('img')
  return (await stars.getAttribute('aria-busy')) === 'true' ? 'unsaved' : stars.getAttribute('aria-label')
}

/** Presses keys faster than anybody could. */
async function press(app: App, ...keys: string[]): Promise<void> {
  for (const key of keys) await app.page.keyboard.press(key)
}

test('a folder is looked through and rated, and every star is there again after a crash', async () => {
  const folder = await makeShoot({ count: 12, size: 1200, broken: true })
  const before = await describeFolder(folder)
  const data = await mkdtemp(join(tmpdir(), 'tessary-road-'))
  try {
    await using app = await startApp({ folder, data })
    await app.page.getByTestId('active-image-name').waitFor()
    // Images change places while the engine reads their capture times. After the first key, the active one stays.
    await press(app, '3', '4', 'Control+z')
    const first = await textOf(app, 'name')
    await expect.poll(() => ratingOf(app)).toBe('3 out of 5 stars')
    await press(app, 'Control+y')
    await expect.poll(() => ratingOf(app)).toBe('4 out of 5 stars')
    await press(app, 'End', '2')
    await expect.poll(() => ratingOf(app)).toBe('2 out of 5 stars')
    const last = await textOf(app, 'name')
    app.process.kill('SIGKILL')
    await app.gone()

    // The second start gets a single file instead of the folder and must still find the same
    // project with its ratings.
    const [photograph] = await readdir(folder) // a photograph as an argument opens its folder
    await using again = await startApp({ folder: join(folder, photograph!), data })
    await again.page.getByTestId('active-image-name').waitFor()
    expect(await ratingsByName(again)).toMatchObject({ [first!]: 4, [last!]: 2 })
  } finally {
    await rm(data, { recursive: true, force: true })
  }
  // Looking and rating must leave the photographs untouched: no file added, removed, resized or
  // written again.
  expect(await describeFolder(folder)).toEqual(before)
})

test('keys select photographs, and what is decided counts for all that are marked', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 24, size: 800 }) })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await expect.poll(() => page.evaluate(areTimesRead)).toBe(true) // until then, images change places
  const marked = page.getByRole('option', { selected: true })
  // The position of the active image, the number selected in the store and the number of options
  // marked on the page. For large selections, the test leaves the third out.
  const state = async () => [await textOf(app, 'position'), await page.evaluate(selectedCount), await marked.count()]

  // Three steps down select images 1 to 4, and the step up gives the fourth back. The active image
  // stays the first.
  await press(app, 'Home', 'Shift+ArrowDown', 'Shift+ArrowDown', 'Shift+ArrowDown', 'Shift+ArrowUp')
  await expect.poll(state).toEqual(['1 of 24', 3, 3])
  const names = await marked.evaluateAll(items => items.map(item => item.getAttribute('aria-label')!))
  await press(app, '4')
  await page.getByText('Images rated 4 stars').waitFor()
  await expect.poll(() => ratingsByName(app)).toMatchObject(Object.fromEntries(names.map(name => [name, 4])))
  // One undo takes back the rating of all three, since they were rated with one key.
  await press(app, 'Control+z')
  await expect.poll(() => ratingsByName(app).then(ratings => Object.values(ratings).some(Boolean))).toBe(false)

  // From the first of three selected images, two steps reach the third, and another stays there
  // instead of leaving the selection or starting over.
  await press(app, 'Alt+ArrowDown', 'Alt+ArrowDown', 'Alt+ArrowDown') // these keys stay inside the selection
  await expect.poll(state).toEqual(['3 of 24', 3, 3])
  // Inverts the selection: 24 less 3 gives 21, and the active image moves to the fourth, the first
  // that is now selected.
  await press(app, 'Control+Shift+O')
  await expect.poll(async () => (await state()).slice(0, 2)).toEqual(['4 of 24', 21])
  await press(app, 'Control+Shift+A')
  await expect.poll(state).toEqual(['4 of 24', 1, 1])
  await press(app, 'Control+a')
  await expect.poll(() => page.evaluate(selectedCount)).toBe(24)
  // The range runs from the active image to the beginning, 4 to 1, and below from 4 to 24, which
  // makes 21. The active image does not move.
  await press(app, 'Shift+Home')
  await expect.poll(state).toEqual(['4 of 24', 4, 4])
  await press(app, 'Control+Shift+A', 'Shift+End') // the filmstrip scrolls to the new end of the selection
  await expect.poll(() => marked.last().getAttribute('aria-posinset')).toBe('24')
  await expect.poll(() => page.evaluate(selectedCount)).toBe(21)
})

test('a star given while the engine is away is kept until it is back', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12, size: 1200, broken: true }) })
  await app.page.getByTestId('active-image-name').waitFor()
  const engine = (await app.processes()).find(({ command }) => command.includes('--edit-workspace-dir'))!
  process.kill(engine.id, 'SIGKILL')
  await press(app, '5')
  const name = await textOf(app, 'name')
  // While the engine is away, reading from it fails. The catch turns that into undefined, which
  // does not match, so the poll tries again until a new engine answers.
  await expect.poll(() => ratingsByName(app).catch(() => {}), { timeout: 30_000 }).toMatchObject({ [name!]: 5 })
  await expect.poll(() => ratingOf(app)).toBe('5 out of 5 stars')
  // The page also shows what the new engine finds.
  await app.page.getByTestId('scene-rank').filter({ hasText: '1' }).first().waitFor()
})

test('what the engine refuses shows as the engine has it, and the photographer reads of it', async () => {
  const folder = await makeShoot({ count: 12, size: 1200, broken: true })
  await using app = await startApp({ folder, env: { QUORRIN_TEST_SWITCHES: 'true' } })
  await app.page.getByTestId('active-image-name').waitFor()
  const answerRatings = (answer: object | null) =>
    fetch(`${app.engine}/_test`, {
      method: 'POST',
      body: JSON.stringify({ operation: 'bulkUpdateMetadata', answer }),
    })
  const refusal = app.page.getByText('1 photo could not be saved')
  const refused = { status: 400, delay: 2000 } // the refusal comes after all keys are pressed
  await press(app, '2', '4')
  // The engine has to hold the 4 before it begins to refuse, because that is the value the page
  // must return to.
  await expect.poll(() => ratingsByName(app).then(Object.values)).toContain(4)

  await answerRatings(refused)
  await press(app, '3', '5')
  await refusal.waitFor()
  await expect.poll(() => ratingOf(app)).toBe('4 out of 5 stars')
  // Two keys were refused, yet the photographer reads one message, not two.
  expect(await refusal.count()).toBe(1)
  // The message must be gone before the next part, or the wait for the second refusal would find
  // the first one.
  await refusal.waitFor({ state: 'detached' })

  await answerRatings(null)
  await press(app, '1')
  await expect.poll(() => ratingsByName(app).then(Object.values)).toContain(1)
  await answerRatings(refused)
  // Whatever the three undos show in the meantime, the refusal leads back to 1, the last rating
  // that the engine took.
  await press(app, 'Control+z', 'Control+z', 'Control+z')
  await refusal.waitFor()
  await expect.poll(() => ratingOf(app)).toBe('1 out of 5 stars')
})

test('a star that the engine has not answered when the window is closed is there at the next start', async () => {
  const data = await mkdtemp(join(tmpdir(), 'tessary-road-'))
  const folder = await makeShoot({ count: 12, size: 1200, broken: true })
  try {
    await using app = await startApp({ folder, data })
    await app.page.getByTestId('active-image-name').waitFor()
    const engine = (await app.processes()).find(({ command }) => command.includes('--edit-workspace-dir'))!
    process.kill(engine.id, 'SIGKILL')
    await press(app, '5')
    const name = await textOf(app, 'name')
    // With the engine dead, the star cannot have reached it, so the second start has to deliver
    // what the closing window kept.
    await closeWindow(app.page)
    await app.gone()
    await using again = await startApp({ folder, data })
    await expect.poll(() => ratingsByName(again).catch(() => {}), { timeout: 30_000 }).toMatchObject({ [name!]: 5 })
  } finally {
    await rm(data, { recursive: true, force: true, maxRetries: 5 })
  }
})

test('what is switched in the preferences holds at once', async () => {
  await using app = await startApp({ folder: await makeShoot({ count: 12, size: 1200, broken: true }) })
  const { page } = app
  await page.getByTestId('active-image-name').waitFor()
  await press(app, 'Control+,')
  await page.getByTestId('toggle-auto-advance').click()
  await page.getByTestId('language-preferences-select').click()
  await page.getByTestId('language-preferences-select-option-de').click()
  // The German heading proves that the language has changed; the text clicked next exists in that
  // language.
  await page.getByRole('heading', { name: 'Einstellungen' }).waitFor()
  await page.getByTestId('interface-preference-menu').click()
  await page.getByText('Ausgeblendet').click()
  await press(app, 'Escape')
  await page.getByTestId('preference-menu-screen').waitFor({ state: 'detached' })
  expect(await page.getByRole('option').count()).toBe(0)

  const rated = await textOf(app, 'name')
  await press(app, '4')
  await expect.poll(() => textOf(app, 'name')).not.toBe(rated)
  // The star belongs to the photograph that was active when the key was pressed; the one that is
  // shown next must not receive it.
  await expect.poll(() => ratingsByName(app)).toMatchObject({ [rated!]: 4, [(await textOf(app, 'name'))!]: 0 })
})

test('a folder without photographs makes no project, and the way back leads to where the photographer was', async () => {
  const empty = await mkdtemp(join(tmpdir(), 'tessary-empty-'))
  const folder = await makeShoot({ count: 12, size: 1200, broken: true })
  await using app = await startApp({ folder, env: { TESSARY_DIALOG_ANSWERS: JSON.stringify([[empty]]) } })
  await app.page.getByTestId('active-image-name').waitFor()
  await press(app, 'Home')
  const first = await textOf(app, 'name')
  await press(app, 'End')
  // The two names must differ, or the last step could not tell a return to the former place from a
  // return to the beginning.
  await expect.poll(() => textOf(app, 'name')).not.toBe(first)
  const last = await textOf(app, 'name')
  await press(app, 'Control+n')
  await app.page.getByRole('button', { name: 'Choose a folder' }).click()
  await app.page.getByText('did not contain any images').waitFor()
  await press(app, 'Control+w')
  await expect.poll(() => textOf(app, 'name')).toBe(last)
  await rm(empty, { recursive: true })
})

type Page = { dt: { store: AppStore } }
const selectedCount = () => (globalThis as unknown as Page).dt.store.getState().viewer.selectedImageIds.length
function areTimesRead(): boolean {
  const { buckets } = (globalThis as unknown as Page).dt.store.getState().images.images
  // An empty list also counts as read, so callers first wait until a photograph is shown.
  return buckets.flat().every(image => image.captureTimestamp !== undefined)
}

/** Returns the ratings that the engine has stored, keyed by file name. */
async function ratingsByName(app: App): Promise<Record<string, number>> {
  // Takes the first project, which suffices as each test opens one folder. With no project yet,
  // this throws, and tests that restart the engine catch it. Of two images with the same name, the
  // later would win.
  const [project] = (await read(app, '/projects')) as { id: string }[]
  const images = (await read(app, `/projects/${project!.id}/assets`)) as AssetResource[]
  return Object.fromEntries(
    images.map(({ attributes }) => [displayFilename(attributes.path, attributes.file_types), attributes.rating]),
  )
}

async function read(app: App, path: string): Promise<unknown[]> {
  return (await (await fetch(app.engine + path)).json()).data
}

/** Returns the names, sizes and times of all files. */
async function describeFolder(folder: string): Promise<[string, number, number][]> {
  // The order of readdir is not guaranteed, so the names are sorted to make two descriptions
  // comparable. The time reveals a file that was written again with the same size.
  const names = (await readdir(folder)).sort()
  return Promise.all(
    names.map(async name => {
      const { size, mtimeMs } = await stat(join(folder, name))
      return [name, size, mtimeMs] as [string, number, number]
    }),
  )
}
