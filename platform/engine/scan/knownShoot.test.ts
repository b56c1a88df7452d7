/*
 * Drives one running engine over generated photographs and checks which project a folder opens and
 * which decisions its photographs have afterwards. A typical test writes files with shoot, opens
 * and marks them with rate, changes the folders behind the engine's back, then opens a path again
 * and compares ids and stars. The engine and its database are shared, so projects of earlier tests
 * stay known and could be recognised again. Tests therefore keep to folder names and day numbers
 * of their own, and a new test needs days that are still free.
 */
import { cp, link, mkdir, readdir, rename, rm, stat, symlink, utimes, writeFile } from 'node:fs/promises'
import { DatabaseSync } from 'node:sqlite'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { photograph, type RunningEngine, startEngine } from '../../../test/engine.ts'
import { MarkedShoot, randomFrom } from '../../../test/markedShoot.ts'
import type { AssetResource, MetadataPatch } from '../contract.ts'

let engine: RunningEngine
/**
 * Reads the engine at the time of the call, so it works only once beforeAll has run. The tables of
 * test.each are built earlier, which is why their entries call it only inside functions.
 */
const at = (name: string) => `${engine.photographs}/${name}`

/**
 * What is left out gets the defaults of shoot. Two calls with the same day, number and ms produce
 * the same picture, even in different folders.
 */
interface Made {
  /** The day on which the shoot was taken, different for each. */
  day: number
  /**
   * Changes the times only. It is not part of the key in exposures, so the pictures stay the same
   * at another hour.
   */
  hour?: number
  count?: number
  /**
   * The number in the first file name, which also sets its time. With first 5 and count 3, the
   * files are IMG_5 to IMG_7, so a second call can add to a folder.
   */
  first?: number
  /** Other photographs of the same seconds differ in their milliseconds. */
  ms?: number
}
/** Writes photographs with the names that a camera uses on every card. */
async function shoot(folder: string, { day, hour = 13, count = 4, first = 1, ms = 0 }: Made): Promise<void> {
  // An existing folder is fine: new names are added, and files with the same names are
  // overwritten.
  await mkdir(at(folder), { recursive: true })
  for (let index = first; index < first + count; index++) {
    const exposure = `${day} ${index} ${ms}`
    // A repeated exposure reuses its picture, so a shoot that is written again with other times
    // still shows the same photographs.
    const jpeg = exposures.get(exposure) ?? (await photograph())
    exposures.set(exposure, jpeg)
    // Months count from 0, so 4 is May, and Date.UTC carries days above 31 into later months and
    // years. The square gives each day its own gaps: day 3 takes its photographs 3, 12, 27 and 48
    // seconds after the hour, with gaps of 9, 15 and 21. A shift of the whole shoot leaves these
    // gaps as they are.
    const capturedAt = Date.UTC(2026, 4, day, hour, 0, day * index ** 2, ms)
    const tags = { capturedAt, orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' }
    const file = at(`${folder}/IMG_${index}.JPG`)
    await writeFile(file, jpegFile(jpeg, tags))
    // Gives the file the time of its capture, as on a card; otherwise it would have the time of
    // the test run. utimes expects seconds, capturedAt is in milliseconds.
    await utimes(file, capturedAt / 1000, capturedAt / 1000)
  }
}

/** Gives each photograph its own noise. */
const exposures = new Map<string, Buffer>()

/** Opens a folder and gives its first photograph this many stars. */
async function rate(folder: string, stars: number): Promise<string> {
  const { id } = await engine.openProject(at(folder))
  // The images are complete only after the scan. Without the wait, the list could be empty and
  // there would be nothing to rate.
  await engine.scanned(id)
  // The first in the engine's own order, which is why the tests expect the stars at the front, as
  // in [3, 0, 0, 0].
  const [image] = await engine.images(id)
  await decide(id, image!, stars)
  return id
}
async function decide(project: string, { id }: AssetResource, stars: number): Promise<void> {
  // Ratings are sent as text but come back as numbers, as the comparisons with stars show. A
  // rating of 0 is sent like any other.
  const data = [{ type: 'metadata' as const, id, attributes: { rating: String(stars) } }]
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data } })
}
async function decideAll(project: string, attributes: MetadataPatch): Promise<void> {
  const data = (await engine.images(project)).map(({ id }) => ({ type: 'metadata' as const, id, attributes }))
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data } })
}
/**
 * Keeps the order of the engine's list, so a test that moves photographs between folders has to
 * sort before it compares.
 */
const stars = async (project: string) => (await engine.images(project)).map(({ attributes }) => attributes.rating)
const project = async (id: string) =>
  (await engine.ask('getProjects', {})).body.data.find(project => project.id === id)!.attributes
/**
 * Returns the answer without checking it, because a refusal is an expected result in one test. It
 * does not wait for the scan either; callers do that with engine.scanned.
 */
const refresh = (id: string) => engine.ask('rescanProject', { params: { project: id } })

beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('a card with the next shoot gets a new project, and each project returns with its photographs', async () => {
  await shoot('card', { day: 1 })
  const first = await rate('card', 3)
  await rename(at('card'), at('first'))
  await shoot('card', { day: 2 })
  // The project still has this path, but the photographs there are those of day 2. The rescan is
  // refused, so they do not end up in the first project.
  expect((await refresh(first)).status).toBe(409)
  const second = await rate('card', 5)
  expect(second).not.toBe(first)
  expect(await project(first)).toMatchObject({ available: false, asset_count: 4 })

  await rename(at('card'), at('second'))
  // Both projects now have the path of the card, so only the photographs can tell which one is
  // meant.
  await rename(at('first'), at('card'))
  expect((await engine.openProject(at('card'))).id).toBe(first)
  await engine.scanned(first)
  expect([await stars(first), await stars(second)]).toEqual([
    [3, 0, 0, 0],
    [5, 0, 0, 0],
  ])
  // Nobody has opened the second project since. It is away because knownShoot checks all projects
  // with this path, even after it has found the right one, and marks those whose photographs are
  // gone.
  expect((await project(second)).available).toBe(false)
})

test('photographs of a colleague get a new project, though their names and seconds are the same', async () => {
  await shoot('wedding', { day: 21, ms: 120 })
  const first = await rate('wedding', 3)
  await rename(at('wedding'), at('of the first'))
  // The names and seconds repeat, so only the milliseconds and the pictures tell this shoot from
  // the first: 450 instead of 120.
  await shoot('wedding', { day: 21, ms: 450 })
  expect((await engine.openProject(at('wedding'))).id, 'on a card').not.toBe(first)

  await shoot('colleague', { day: 21, ms: 780 })
  // Overwrites IMG_1.JPG alone, so the folder has one time without a fraction beside three with
  // 780 ms. That one must not pass for a photograph of the first shoot with its 120 ms.
  await shoot('colleague', { day: 21, count: 1 }) // the fraction happens to be 0
  expect((await engine.openProject(at('colleague'))).id, 'in another folder').not.toBe(first)
})

test('the next event of a photo booth gets a new project, though its photographs begin alike', async () => {
  // Hides the helper of the same name within this test. It goes on writing to the booth folder
  // after that was renamed, as the next event would.
  const shoot = new MarkedShoot(engine, randomFrom(1), at('booth'))
  await shoot.shoot({ count: 4, isFramed: true })
  await shoot.open()
  await rename(at('booth'), at('event'))
  await shoot.shoot({ count: 4, isFramed: true })
  expect((await engine.openProject(at('booth'))).id).not.toBe(shoot.project)
  expect((await engine.openProject(at('event'))).id).toBe(shoot.project)
})

// Each entry changes the folder of a rated shoot and returns the name of the folder to open next,
// which may be the same one.
test.each<[string, (folder: string) => Promise<string>]>([
  [
    'the folder was renamed',
    async folder => {
      await rename(at(folder), at('Wedding'))
      return 'Wedding'
    },
  ],
  [
    'it comes from a backup with another name, and its files have lost their times',
    async folder => {
      // Without preserveTimestamps, the copies get the time of copying, so the file times no
      // longer help to recognise them.
      await cp(at(folder), at('restored'), { recursive: true })
      // Moves the original out of the photographs folder. If it stayed in place, the copy would be
      // a shoot of its own.
      await rename(at(folder), `${engine.home}/old disk`)
      return 'restored'
    },
  ],
  [
    'the photographs were sorted into another folder',
    async folder => {
      await mkdir(at('sorted'))
      for (const name of await readdir(at(folder))) await rename(at(`${folder}/${name}`), at(`sorted/Smith ${name}`))
      // Keeps the old folder from being empty: it still exists and has a file, but no photograph
      // of the shoot.
      await writeFile(at(`${folder}/left by the system`), '')
      return 'sorted'
    },
  ],
  [
    'it is opened by a link after most photographs have left',
    async folder => {
      // No project has the path of the link, so knownShoot has to compare real paths. Only one of
      // four photographs is left to confirm the match.
      await symlink(at(folder), at('link'))
      for (const index of [2, 3, 4]) await rm(at(`${folder}/IMG_${index}.JPG`))
      return 'link'
    },
  ],
  [
    'another program has written into all photographs',
    async folder => {
      // Appending changes the size and the modification time of the files, while the picture and
      // its capture time stay readable in front of the added bytes.
      for (const name of await readdir(at(folder))) await writeFile(at(`${folder}/${name}`), 'more', { flag: 'a' })
      return folder
    },
  ],
  [
    'summer time has ended, as its card tells it',
    async folder => {
      for (const name of await readdir(at(folder))) {
        // mtimeMs is in milliseconds and utimes takes seconds. All files move by the same hour,
        // and the capture times inside them stay.
        const later = (await stat(at(`${folder}/${name}`))).mtimeMs / 1000 + 3600
        await utimes(at(`${folder}/${name}`), later, later)
      }
      return folder
    },
  ],
  [
    'the times of all photographs were corrected',
    async folder => {
      // Writes the same pictures an hour later, both in the tags and in the file times. It needs
      // the day again, which is the name of the folder.
      await shoot(folder, { day: Number(folder), hour: 14 })
      return folder
    },
  ],
])('a shoot is recognised when %s', async (_, change) => {
  // The seven cases take the days 3 to 9, and the next test uses day 10, so another case here
  // would share its photographs. The variable is declared below, which works because this runs
  // after the whole module was loaded.
  const folder = String(day++)
  await shoot(folder, { day: Number(folder) })
  const id = await rate(folder, 3)
  const now = await change(folder)
  expect((await engine.openProject(at(now))).id).toBe(id)
  await engine.scanned(id)
  expect(await stars(id)).toEqual([3, 0, 0, 0])
  expect((await project(id)).available).toBe(true)
})
let day = 3

/** Changes something when the scan is over and the folder is no longer watched. */
async function longAfter(change: () => Promise<void>, lastUse = ''): Promise<void> {
  // The engine must be down before its database is written from here, and it must not see the
  // change as it happens.
  await engine.kill()
  const database = new DatabaseSync(`${engine.home}/data.db`)
  // There is no condition on the project, so this also applies to the projects of all earlier
  // tests.
  database
    .prepare("update projects set growing = 0, attributes = json_set(attributes, '$.last_accessed', ?)")
    .run(lastUse)
  database.close()
  await change()
  await engine.start()
}

test('a copied folder is a new shoot, and a second card that is copied into a folder joins its shoot', async () => {
  await shoot('day', { day: 10 })
  // Two requests at the same time must end in one project, not in one each.
  const [first, second] = await Promise.all([engine.openProject(at('day')), engine.openProject(at('day'))])
  expect(first.id).toBe(second.id)
  const id = await rate('day', 3)
  await cp(at('day'), at('copy'), { recursive: true, preserveTimestamps: true })
  // The original is still in its folder, so the copy cannot be the moved shoot, though names,
  // times and contents are equal.
  expect((await engine.openProject(at('copy'))).id).not.toBe(id)
  // Adds IMG_5 to IMG_7 from another day to the four photographs, which makes seven. The names do
  // not overlap, so nothing is overwritten.
  await longAfter(() => shoot('day', { day: 11, first: 5, count: 3 }))
  await engine.until(async () => (await engine.images(id)).length === 7)
  expect((await engine.openProject(at('day'))).id).toBe(id)
})

test('a shoot and its backup keep their own stars, wherever they are moved, and further copies have the latest', async () => {
  await shoot('home', { day: 31 })
  const id = await rate('home', 1)
  await cp(at('home'), at('backup'), { recursive: true, preserveTimestamps: true })
  const backup = await rate('backup', 2)
  await rename(at('backup'), at('unplugged'))
  // Decided after the 2 in the backup, so this is the latest state when the archive is copied, and
  // the archive begins with 5 instead of 2.
  await rate('home', 5)
  await cp(at('home'), at('archive'), { recursive: true, preserveTimestamps: true })
  const archive = await engine.openProject(at('archive'))
  await engine.scanned(archive.id)
  expect(await stars(archive.id)).toEqual([5, 0, 0, 0])

  // Neither project has its photographs at its known path any more, and both sets are alike. Each
  // folder must still lead back to its own project.
  await rename(at('home'), at('renamed'))
  expect((await engine.openProject(at('renamed'))).id).toBe(id)
  expect((await engine.openProject(at('unplugged'))).id).toBe(backup)
})

test('rejected copies inside a shoot reject nothing else in a copy of the whole shoot', async () => {
  await shoot('whole', { day: 35, count: 2 })
  // Node refuses to copy a folder into itself, so the copy is made beside it and then moved
  // inside.
  await cp(at('whole'), at('choice'), { recursive: true, preserveTimestamps: true })
  await rename(at('choice'), at('whole/choice'))
  await decideAll(await rate('whole', 0), { rating: '4' })
  // The inner folder is a project of its own. Each photograph now exists twice in the whole, once
  // with 4 stars and once rejected, and a copy must keep the two apart.
  await decideAll(await rate('whole/choice', 0), { hide: true })
  await cp(at('whole'), at('saved'), { recursive: true, preserveTimestamps: true })
  const { id } = await engine.openProject(at('saved'))
  await engine.scanned(id)
  const found = (await engine.images(id)).filter(({ attributes }) => !attributes.path.includes('choice'))
  expect(found.map(({ attributes }) => `${attributes.rating} ${attributes.hide}`)).toEqual(['4 false', '4 false'])
})

test('a shoot and the one of the folder around it are not mixed up when they are renamed', async () => {
  await shoot('around/inner', { day: 36, count: 3 })
  await shoot('around/more', { day: 37, count: 2 })
  const inner = await rate('around/inner', 4)
  const { id } = await engine.openProject(at('around'))
  await engine.scanned(id)
  // Gives the outer project a decision of its own, so that it differs from the inner one in more
  // than its size.
  await decide(id, (await engine.images(id)).at(-1)!, 2)
  await rename(at('around/inner'), at('around/renamed'))
  expect((await engine.openProject(at('around/renamed'))).id).toBe(inner)
  await rename(at('around'), at('outside'))
  // The inner folder has moved along with the outer one, so neither path is known when it is
  // opened.
  expect((await engine.openProject(at('outside/renamed'))).id).toBe(inner)
  expect((await engine.openProject(at('outside'))).id).toBe(id)
})

test('a last star in a copy does not bring older ones back when the original is copied, or moved to another disk', async () => {
  const copy = (to: string) => cp(at('again'), at(to), { recursive: true, preserveTimestamps: true })
  await shoot('again', { day: 38, count: 6 })
  const id = await rate('again', 1)
  await copy('client')
  const client = await rate('client', 2)
  // This is the first image of the copy, despite its name; what comes last is its star.
  const [last] = await engine.images(client)
  await decideAll(id, { rating: '5' })
  // The newest single decision is now in the copy, while the original has five stars on all six
  // photographs. A further copy must get six fives, not the 3 and not the older stars.
  await decide(client, last!, 3)
  await copy('second')
  await copy('other disk')
  const second = await engine.openProject(at('second'))
  await engine.scanned(second.id)
  expect(await stars(second.id)).toEqual(Array(6).fill(5))
  // With the original gone, the other disk takes over its project, although two more copies of the
  // photographs are still known.
  await rm(at('again'), { recursive: true })
  expect((await engine.openProject(at('other disk'))).id).toBe(id)
})

test('copies that were only opened, alone or with others around them, do not hide the stars of their original', async () => {
  const copy = (from: string, to: string) => cp(at(from), at(to), { recursive: true, preserveTimestamps: true })
  await shoot('season/opening', { day: 9999 }) // the camera tells the time of another country, which is ahead
  await shoot('season/final', { day: 9998, count: 5 })
  await copy('season', 'drive')
  await copy('season/opening', 'only opened')
  // Opens both copies before anything is decided about the original, so their projects exist
  // without stars. The 5 that follows must still reach them.
  for (const folder of ['drive', 'only opened']) await engine.scanned((await engine.openProject(at(folder))).id)
  const id = await rate('season/opening', 5)
  const onDrive = await engine.openProject(at('drive/opening'))
  await engine.scanned(onDrive.id)
  expect(await stars(onDrive.id)).toEqual([5, 0, 0, 0])
  await copy('season/opening', 'next disk')
  await rm(at('season/opening'), { recursive: true })
  expect((await engine.openProject(at('next disk'))).id).toBe(id)
})

test.each([
  ['brings its decisions when it is moved beside larger ones', 33, '4 true'],
  ['brings them on a disk that does not tell changes, too', 9996, '4 true'],
  ['brings none there if it was only copied', 9994, '0 false'],
])('a culled card %s', async (name, day, decided) => {
  const [all, cards] = [`all ${day}`, `cards ${day}`]
  const [first, here] = [`${all}/first`, `${cards}/first`]
  await shoot(`${cards}/second`, { day: day - 1, count: 6 })
  await shoot(first, { day, count: 2 })
  // The title chooses the course of the test, so rewording it can change what is tested. Only the
  // last of the three titles has this word.
  const isCopied = name.includes('copied')
  if (isCopied) {
    await mkdir(at(here)) // links have the same times, like copies on such a disk
    for (const file of await readdir(at(first))) await link(at(`${first}/${file}`), at(`${here}/${file}`))
  }
  // Comes after the links were made, so in the copied case the decisions belong to the first
  // folder alone and must not show up among the cards.
  await decideAll(await rate(first, 0), { rating: '4', hide: true })
  if (!isCopied) {
    await rename(at(first), at(here))
    await rm(at(all), { recursive: true }) // empty by now
  }
  const { id } = await engine.openProject(at(cards))
  await engine.scanned(id)
  const found = (await engine.images(id)).map(({ attributes }) => `${attributes.rating} ${attributes.hide}`)
  // The two photographs of the first folder are listed before the six of the second, though the
  // second shoot begins a day earlier.
  expect(found).toEqual([...Array(2).fill(decided), ...Array(6).fill('0 false')])
})

test('photographs of a culled card that arrive after their copy was opened have their stars, and give none back', async () => {
  await shoot('culled', { day: 13 })
  const id = await rate('culled', 1)
  const [, ...others] = await engine.images(id)
  // Gives the other three 2, 3 and 4 stars, so each photograph can be told by its rating later.
  for (const [index, image] of others.entries()) await decide(id, image, index + 2)
  const copy = async (...names: string[]) => {
    for (const name of names) await cp(at(`culled/${name}`), at(`copying/${name}`), { preserveTimestamps: true })
  }
  await copy('IMG_1.JPG', 'IMG_2.JPG')
  const copied = await rate('copying', 5)
  await copy('IMG_3.JPG', 'IMG_4.JPG')
  // The first copy keeps its own 5 and the second has its 2 from the start. The two latecomers
  // bring 3 and 4 from the card, without being opened again.
  await engine.until(async () => (await stars(copied)).join() === '5,2,3,4')

  // What is decided about the copies does not matter for the card, whatever arrives or comes back there.
  await decideAll(copied, { hide: true })
  // Another copy of a photograph that has a rejected copy elsewhere. It begins with 0 stars and is
  // not hidden, which gives the 0 in the expected list.
  await cp(at('culled/IMG_1.JPG'), at('culled/Keep.JPG'))
  // Takes a photograph out and brings it back, with a scan after each move, so the engine first
  // misses it and then finds it again with its 2 stars.
  for (const [from, to] of [['culled/IMG_2.JPG', 'away'] as const, ['away', 'culled/IMG_2.JPG'] as const]) {
    await rename(at(from), at(to))
    await refresh(id)
    await engine.scanned(id)
  }
  const left = (await engine.images(id)).map(({ attributes }) => [attributes.rating, attributes.hide])
  expect(left.toSorted()).toEqual([0, 1, 2, 3, 4].map(rating => [rating, false]))
})

test('a folder around a culled shoot begins with its decisions, and rejects no original of a rejected copy', async () => {
  await shoot('year/party', { day: 12 })
  // The same day gives the same pictures and times, so only the folder tells an original from its
  // copy.
  await shoot('year/party/Backup', { day: 12 })
  const { id } = await engine.openProject(at('year/party'))
  await engine.scanned(id)
  const data = (await engine.images(id))
    .filter(({ attributes: { path } }) => !path.endsWith('IMG_1')) // nothing is decided about it
    .map(image => ({
      type: 'metadata' as const,
      id: image.id,
      attributes: image.attributes.path.includes('Backup') ? { hide: true } : { rating: '5' },
    }))
  await engine.ask('bulkUpdateMetadata', { params: { project: id }, body: { data } })
  await rename(at('year/party/IMG_2.JPG'), at('year/party/Kiss.JPG')) // the shoot may know only its former name
  const around = await engine.openProject(at('year'))
  await engine.scanned(around.id)
  // The paths have no extension, so after the cut the keys read like Kiss or Backup/IMG_1.
  const found = (await engine.images(around.id)).map(({ attributes: { path, rating, hide } }) => [
    path.slice(at('year/party/').length),
    hide ? 'rejected' : Number(rating),
  ])
  expect(Object.fromEntries(found)).toEqual({
    IMG_1: 0,
    IMG_3: 5,
    IMG_4: 5,
    Kiss: 5,
    'Backup/IMG_1': 0,
    'Backup/IMG_2': 'rejected',
    'Backup/IMG_3': 'rejected',
    'Backup/IMG_4': 'rejected',
  })
})

test('a folder around culled shoots begins with the latest decisions, however few photographs are from there', async () => {
  await shoot('month/weekend/church', { day: 14 })
  await shoot('month/weekend/party', { day: 15, count: 5 })
  await rate('month/weekend/church', 5)
  const { id } = await engine.openProject(at('month/weekend'))
  await engine.scanned(id)
  expect(await stars(id)).toEqual([5, 0, 0, 0, 0, 0, 0, 0, 0])
  // Later than the 5 stars in the project of the church, and for all nine photographs. The folder
  // around both must therefore begin with 2 and hidden, even for the one that has 5 there.
  await decideAll(id, { rating: '2', hide: true })
  const around = await engine.openProject(at('month'))
  await engine.scanned(around.id)
  const found = (await engine.images(around.id)).map(({ attributes: { rating, hide } }) => `${rating} ${hide}`)
  expect(found).toEqual(Array(9).fill('2 true'))
})

test('a shoot whose photographs were all deleted in the program keeps its folder', async () => {
  await shoot('emptied', { day: 20 })
  const id = await rate('emptied', 3)
  const data = (await engine.images(id)).map(image => ({ type: 'asset' as const, id: image.id }))
  await engine.ask('deleteAssets', { query: { _trash: true }, body: { data } })
  expect((await engine.openProject(at('emptied'))).id).toBe(id)
  // An empty folder usually means that the photographs have left. Here they were deleted through
  // the engine, so the project stays available with a count of 0.
  expect(await project(id)).toMatchObject({ available: true, asset_count: 0 })
  await refresh(id)
  await engine.until(async () => (await project(id)).status) // the empty folder has been listed
  expect((await engine.openProject(at('emptied'))).id).toBe(id)
  await rename(at('emptied'), at('elsewhere'))
  // Nothing is asked of the project here but its state: the engine has to notice by itself that
  // the folder has gone, and below that it is back.
  await engine.until(async () => !(await project(id)).available)
  await rename(at('elsewhere'), at('emptied'))
  await engine.until(async () => (await project(id)).available)
})

test.each([
  ['all photographs', 4, 24],
  ['one photograph', 1, 23],
])('%s of a shoot that were moved into another one and come back have the stars from there', async (_, count, day) => {
  const [own, album, copy] = [`lent ${count}`, `album ${count}`, `copy ${count}`]
  await shoot(own, { day })
  const id = await rate(own, 5)
  await cp(at(own), at(copy), { recursive: true, preserveTimestamps: true })
  const copied = await rate(copy, 4)
  // Taken before the files move, because the entries are deleted by these ids afterwards.
  const data = (await engine.images(id)).slice(0, count).map(image => ({ type: 'asset' as const, id: image.id }))
  const names = Array.from({ length: count }, (_, index) => `IMG_${index + 1}.JPG`)
  await mkdir(at(album))
  for (const name of names) await rename(at(`${own}/${name}`), at(`${album}/${name}`))
  if (count === 1) await rate(album, 3) // an open shoot lists it before it leaves the list of its own one
  await engine.ask('deleteAssets', { body: { data } })
  // With all four photographs the album looks like a moved shoot, as in the sorted folder above.
  // It gets a new project because their entries were deleted first. Its 2 is now the latest
  // decision about the originals.
  expect(await rate(album, 2)).not.toBe(id)
  await decideAll(copied, { rating: '1', hide: true }) // says nothing about the originals
  if (count === 1) for (const name of names) await rm(at(`${copy}/${name}`)) // another program deletes the reject
  for (const name of names) await rename(at(`${album}/${name}`), at(`${own}/${name}`))
  expect((await engine.openProject(at(own))).id).toBe(id)
  await refresh(id)
  await engine.scanned(id)
  // The first photograph has the 2 from the album, not its former 5 and not the 1 from the copy.
  expect(await stars(id)).toEqual([2, 0, 0, 0])
  expect((await engine.images(id)).some(({ attributes }) => attributes.hide)).toBe(false)
})

test('photographs that are moved into a subfolder long after their shoot was opened are soon there again', async () => {
  await shoot('sorting', { day: 26 })
  const id = await rate('sorting', 5)
  const [image] = await engine.images(id)
  await longAfter(async () => {
    await mkdir(at('sorting/best'))
    await rename(at('sorting/IMG_1.JPG'), at('sorting/best/IMG_1.JPG'))
  })
  // Removes the entry at the old path, whose file has already moved. The count must return to 4
  // through the file in the subfolder, without a rescan being asked for.
  await engine.ask('deleteAsset', { params: { asset: image!.id } })
  await engine.until(async () => (await project(id)).asset_count === 4)
  expect((await stars(id)).toSorted()).toEqual([0, 0, 0, 5])
})

test('photographs that are copied into a shoot from another tab are there when its own tab is opened again', async () => {
  await shoot('open', { day: 34 })
  const id = await rate('open', 5)
  // The time of now makes the project look recently used, though the copy arrived while the engine
  // was down.
  await longAfter(async () => cp(at('open/IMG_1.JPG'), at('open/Copy.JPG')), new Date().toISOString())
  // Stands for the tab that lists its photographs again. The folder is neither opened nor
  // rescanned by the test, so this request has to lead to the fifth photograph.
  await engine.ask('getAssets', { params: { project: id }, query: { sort: 'filename' } })
  await engine.until(async () => (await project(id)).asset_count === 5)
})

test('RAW files that are moved to another folder again, or come back from the trash, have the latest decisions', async () => {
  await mkdir(at('pairs/RAW'), { recursive: true })
  const tags = { capturedAt: Date.UTC(2026, 4, 28), orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' }
  const jpeg = await photograph()
  await writeFile(at('pairs/A.JPG'), jpegFile(jpeg, tags))
  // The same name, folder and tags as the JPEG, so the two count as one photograph until the RAW
  // file is moved.
  await writeFile(at('pairs/A.NEF'), rawFile(jpeg, tags))
  const id = await rate('pairs', 3)
  const look = async () => {
    await refresh(id)
    await engine.scanned(id)
    return await stars(id)
  }
  const sort = async (from: string, to: string) => {
    await rename(at(`pairs/${from}`), at(`pairs/${to}`))
    return await look()
  }
  // The pair becomes two photographs, and the RAW file takes the 3 stars along.
  expect(await sort('A.NEF', 'RAW/A.NEF')).toEqual([3, 3])
  const [, half] = await engine.images(id)
  expect(await sort('RAW/A.NEF', 'A.NEF')).toEqual([3])
  // The id belongs to the separate RAW file, which has just been joined to its JPEG again. The
  // decision must not be lost: both have the 5 after the next split.
  await decide(id, half!, 5) // on a page that still shows both
  expect(await sort('A.NEF', 'RAW/A.NEF')).toEqual([5, 5])
  await sort('RAW/A.NEF', 'A.NEF')
  await rate('pairs', 1)
  // Another picture, taken 9 seconds later, under the name and path that the former RAW file had.
  // It must not inherit stars by its name.
  const next = rawFile(await photograph(), { ...tags, capturedAt: tags.capturedAt + 9000 })
  await writeFile(at('pairs/RAW/A.NEF'), next)
  expect((await look()).map(Number), 'the next one of that name has none').toEqual([1, 0])
  await rm(at('pairs/RAW/A.NEF'))

  await cp(at('pairs'), at('trash'), { recursive: true, preserveTimestamps: true })
  const data = (await engine.images(id)).map(image => ({ type: 'asset' as const, id: image.id }))
  await engine.ask('deleteAssets', { query: { _trash: true }, body: { data } })
  // The copy plays the part of the trash, so the files return with their names and times. They
  // must have the latest star, 1, not the earlier 3 or 5.
  await cp(at('trash'), at('pairs'), { recursive: true, preserveTimestamps: true })
  expect(await look()).toEqual([1])
})

test('photographs without capture times are distinguished by their looks', async () => {
  const scan = async (folder: string, names: string[], brightness = 1) => {
    await mkdir(at(folder), { recursive: true })
    for (const [index, name] of names.entries()) {
      // sharp leaves out the metadata unless told otherwise, so the files have no capture time. A
      // brightness of 1 changes nothing, and 1.2 makes the picture a fifth brighter.
      const picture = sharp(`${import.meta.dirname}/../../../test/photographs/${name}.jpg`).modulate({ brightness })
      await picture.resize(600).toFile(at(`${folder}/${index}.jpg`))
    }
  }
  await scan('edited scans', ['hills', 'bowl'])
  await scan('scans', ['hills', 'bowl'])
  // Both folders have the same pictures, but the first is still in place when the second is
  // opened, so they are two projects.
  const [edited, replaced] = [await rate('edited scans', 3), await rate('scans', 3)]
  // Retouches the same pictures under the same names. Their hashes may differ a little, which
  // looksLike accepts up to 12 bits.
  await scan('edited scans', ['hills', 'bowl'], 1.2)
  await scan('others', ['stream', 'people-3'])
  await rm(at('scans'), { recursive: true })
  await rename(at('others'), at('scans')) // in one go: the engine may look at any moment
  expect((await engine.openProject(at('edited scans'))).id).toBe(edited)
  // The new files are also named 0.jpg and 1.jpg in the same folder, so only their looks show that
  // the old shoot has gone.
  expect((await engine.openProject(at('scans'))).id).not.toBe(replaced)
})

test('a photograph on the screen gets new pictures when another program saves it', async () => {
  await shoot('edited', { day: 25 })
  const project = await rate('edited', 3)
  const [image] = await engine.images(project)
  // Changes nothing, but restarts the engine with the folder no longer watched, so the save below
  // has to be noticed because the photograph is on the screen.
  await longAfter(async () => {})
  const attributes = { asset_id: image!.id, window: [], seq: 1 }
  await engine.ask('putActiveAsset', {
    params: { project },
    body: { data: { type: 'project', id: project, attributes } },
  })
  const made = () => engine.heard('asset_preview_generated').filter(({ data }) => data.id === image!.id).length
  // Counted before the file is written, so previews from the scan do not pass for the new one.
  const before = made()
  // The path in the attributes has no extension, so it is added here.
  await writeFile(`${image!.attributes.path}.JPG`, 'more', { flag: 'a' })
  await engine.until(() => made() > before)
})
