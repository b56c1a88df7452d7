/*
 * Drives a running engine through its requests and compares what it reports with the files that
 * then lie in the shoot and the backups. A test writes folders that serve as cards below `home`,
 * starts an ingest and waits with `ends` until it has come to an end or a halt. Tests that
 * interfere halfway first slow the engine down with `flip` and watch the shoot's folder until
 * files appear. The engine is shared by all tests, so slowness has to go back to 0. Backups go on
 * separately from the ingest, which is why they are polled for.
 */
import { execFileSync } from 'node:child_process'
import { copyFile, cp, mkdir, readdir, readFile, rename, rm, stat, symlink, utimes, writeFile } from 'node:fs/promises'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { copyingBy, projectOf } from '../../../test/cards.ts'
import { photograph, type RunningEngine, startEngine } from '../../../test/engine.ts'
import { MarkedShoot, pathOf, randomFrom, withMetadata, writeInto } from '../../../test/markedShoot.ts'
import { OtherProgram } from '../../../test/otherProgram.ts'
import { ProjectStatus, pictures } from '../contract.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

/**
 * The engine is handed over as a function because it is assigned only in beforeAll, after this
 * line has run.
 */
const { begin, write, ingest, ends, resume, flip, mount } = copyingBy(() => engine)
let home: string
beforeEach(() => {
  home = begin()
})

test('photographs from a card arrive with all their files and become a shoot', async () => {
  const time = new Date('2025-05-03T12:00:00Z')
  // The card has two photographs named IMG_1, in different folders. The first has two side files,
  // one named after the JPEG and one after the photograph. IMG_2 is not asked for below and must
  // stay on the card.
  await write({
    'card/DCIM/100/IMG_1.JPG': {},
    'card/DCIM/100/IMG_1.JPG.xmp': 'edits',
    'card/DCIM/100/IMG_1.xmp': 'stars',
    'card/DCIM/101/IMG_1.JPG': { color: '#123456' },
    'card/DCIM/101/IMG_2.JPG': {},
  })
  // A time in the past, so that the check of mtime below can tell a kept time from the time of
  // copying.
  await utimes(`${home}/card/DCIM/100/IMG_1.JPG`, time, time)
  const { status, body, project } = await ingest(['card/DCIM/100/IMG_1', 'card/DCIM/101/IMG_1'])
  expect([status, body.data[0]!.attributes.status]).toEqual([200, 'Copying'])
  expect(await ends(project)).toMatchObject({ status: 'Complete', assets_processed: 2, total_asset_count: 2 })
  // The second IMG_1 finds its name taken and becomes IMG_1_1. The side files stay with the first
  // one under their own names.
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(['IMG_1.JPG', 'IMG_1.JPG.xmp', 'IMG_1.xmp', 'IMG_1_1.JPG'])
  expect(await readFile(`${home}/shoot/IMG_1.JPG`)).toEqual(await readFile(`${home}/card/DCIM/100/IMG_1.JPG`))
  expect((await stat(`${home}/shoot/IMG_1.JPG`)).mtime).toEqual(time)
  await engine.scanned(project)
  expect(await engine.images(project)).toHaveLength(2)
})

test('a card that comes back at another path gives the missing photographs, and another card gives none', async () => {
  const names = Array.from({ length: 30 }, (_, at) => `IMG_${at}`)
  // Each file repeats its own name, 500,000 bytes for IMG_1 and 600,000 for IMG_10. The content
  // thus tells which photograph a file is and whether it is whole.
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(100_000)])))
  await mount('card')
  // Copying sleeps this many milliseconds before each photograph. With 4 in hand, 30 photographs
  // need at least 8 rounds, so the card can be pulled while most are still missing.
  await flip({ slowness: 100 })
  const { project } = await ingest(names.map(name => `card/${name}`))
  // While the first ingest is still copying, a second one is refused.
  expect((await ingest(['card/IMG_1'])).status).toBe(409)
  // The folder may not exist yet, which counts as empty. Waiting for setImmediate lets other work
  // run between two looks.
  while (!(await readdir(`${home}/shoot`).catch(() => [])).length) await new Promise(setImmediate)
  // Renaming stands for pulling the card out: its path is gone, but the files survive for the
  // second half of the test.
  await rename(`${home}/card`, `${home}/pulled`)
  await flip({ slowness: 0 })
  expect(await ends(project)).toMatchObject({ status: 'Interrupted', problem: 'cardAway' })
  expect(await resume(project)).toBe(409)
  // Another card now lies at the same path with the same file names. Its files are 13 bytes long
  // instead of at least 500,000, so resuming must be refused rather than mix two cards in one
  // ingest.
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, 'another shoot'])))
  expect(await resume(project)).toBe(409)
  // A new ingest from the other card is allowed, and goes into the same shoot. It counts only its
  // own photograph, hence 1 below.
  expect((await ingest(['card/IMG_29'])).project).toBe(project)
  expect(await ends(project)).toMatchObject({ status: 'Complete', assets_processed: 1 })
  await mount('pulled')
  // The shift of one hour is the same for each file. The card must still be recognised, although
  // no time matches what was noted at first.
  for (const name of names) {
    const file = `${home}/pulled/${name}.JPG`
    const inSummer = new Date((await stat(file)).mtimeMs + 3600_000) // cards store no time zone
    await utimes(file, inSummer, inSummer)
  }
  const before = (await readdir(`${home}/shoot`)).length
  // Makes sure that something is missing. Otherwise resuming would have nothing to do and the
  // checks below would prove nothing.
  expect(before).toBeLessThan(names.length)
  expect(await resume(project)).toBe(200)
  expect(await ends(project)).toMatchObject({ status: 'Complete', assets_processed: names.length })
  const texts = await Promise.all(
    (await readdir(`${home}/shoot`)).map(name => readFile(`${home}/shoot/${name}`, 'utf8')),
  )
  // There must be 31 files: 30 from the first card and one from the other. Contents are compared
  // instead of names, because both cards have an IMG_29.
  expect(texts.sort()).toEqual([...names.map(name => name.repeat(100_000)), 'another shoot'].sort())
})

test('starting an interrupted ingest anew copies no photograph twice', async () => {
  const names = Array.from({ length: 30 }, (_, at) => `IMG_${at}`)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(100_000)])))
  await mount('card')
  await flip({ slowness: 100 })
  const paths = names.map(name => `card/${name}`)
  const { project } = await ingest(paths)
  while (!(await readdir(`${home}/shoot`).catch(() => [])).length) await new Promise(setImmediate)
  await rename(`${home}/card`, `${home}/pulled`)
  await flip({ slowness: 0 })
  expect(await ends(project)).toMatchObject({ status: 'Interrupted' })
  // The same card returns to its old path, but the ingest is started anew below instead of being
  // resumed.
  await rename(`${home}/pulled`, `${home}/card`)
  const arrived = await readdir(`${home}/shoot`)
  const missing = names.filter(name => !arrived.includes(`${name}.JPG`))
  // Up to three photographs that had not arrived change on the card, so they no longer have the
  // size the first ingest knew: IMG_7, for example, would shrink from 500,000 bytes to 26.
  await write(Object.fromEntries(missing.slice(0, 3).map(name => [`card/${name}.JPG`, `${name}, rated in the camera`])))
  const again = await ingest(paths)
  expect(again.project).toBe(project)
  expect(again.body.data[0]!.attributes.is_for_existing_project).toBe(false) // nobody has seen it yet
  // Both ingests have to end as complete, the interrupted one too, although only the second was
  // asked for.
  await engine.until(async () => {
    const { body } = await engine.ask('getIncompleteIngestions', {})
    const own = body.data.filter(ingest => projectOf(ingest) === project)
    return own.length === 2 && own.every(({ attributes }) => attributes.status === 'Complete')
  })
  // The 30 plain names and nothing else: a photograph copied twice would show up under a further
  // name such as IMG_1_1.JPG.
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(names.map(name => `${name}.JPG`).sort())
})

test('starting a cancelled ingest anew copies no photograph twice, and backs up all of them', async () => {
  const names = Array.from({ length: 30 }, (_, at) => `IMG_${at}`)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(100_000)])))
  await flip({ slowness: 100 })
  const paths = names.map(name => `card/${name}`)
  const { project, body } = await ingest(paths, { backup_destinations: [`${home}/other`] })
  while (!(await readdir(`${home}/shoot`).catch(() => [])).length) await new Promise(setImmediate)
  await engine.ask('deleteIncompleteIngestion', { params: { ingest: body.data[0]!.id } })
  // Events pile up while the engine runs, so the last one about this shoot gives the present state
  // of its backup.
  const last = () => engine.heard('ingest_backup_status_changed').findLast(({ data }) => data.id === project)
  // Waits until the cancelled backup has really stopped and told its total, so that it does not
  // run into the steps that follow.
  await engine.until(() => last()?.data.attributes.status === 'Interrupted' && last()?.data.attributes.total_backups)
  // The engine forgets the shoot, but the files that have arrived stay in its folder. The next
  // ingest must recognise them there.
  await engine.ask('deleteProject', { params: { project } })
  await flip({ slowness: 0 })
  expect((await readdir(`${home}/shoot`)).length).toBeLessThan(names.length)
  // The backup goes to a new folder, which must also receive the photographs that are not copied
  // into the shoot again because they already lie there.
  const again = await ingest(paths, { backup_destinations: [`${home}/backup`] })
  expect(await ends(again.project)).toMatchObject({ status: 'Complete', assets_processed: names.length })
  const expected = names.map(name => `${name}.JPG`).sort()
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(expected)
  await expect.poll(async () => (await readdir(`${home}/backup`)).sort()).toEqual(expected)
})

test('the empty folder of a missing disk gets no photographs, and the disk gets the rest when it is back under another name', async () => {
  const names = Array.from({ length: 30 }, (_, at) => `IMG_${at}`)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(100_000)])))
  // Gives the disk a folder that exists before it is mounted; the ingest then creates the shoot
  // below it.
  await write({ 'disk/other.txt': '' })
  await mount('disk')
  await flip({ slowness: 100 })
  const { project } = await ingest(
    names.map(name => `card/${name}`),
    { destination: `${home}/disk/shoot` },
  )
  while (!(await readdir(`${home}/disk/shoot`).catch(() => [])).length) await new Promise(setImmediate)
  await rename(`${home}/disk`, `${home}/pulled`)
  // Besides the renamed folder, the list of drives becomes empty, so the disk is gone in both
  // respects.
  await flip({ slowness: 0, drives: [] })
  expect(await ends(project)).toMatchObject({ status: 'Interrupted', problem: 'folderAway' })
  // An empty folder now lies where the disk was. If resuming were accepted here, the remaining
  // photographs would land in it instead of on the disk.
  await mkdir(`${home}/disk`)
  expect(await resume(project)).toBe(409)
  // The disk comes back at another path. The destination has to follow the drive, not the path it
  // had when the ingest began.
  await rename(`${home}/pulled`, `${home}/disk 1`)
  await mount('disk 1')
  expect(await resume(project)).toBe(200)
  expect(await ends(project)).toMatchObject({ status: 'Complete', assets_processed: names.length })
  expect((await readdir(`${home}/disk 1/shoot`)).sort()).toEqual(names.map(name => `${name}.JPG`).sort())
  // Nothing may have been written beneath the old path, neither while the disk was away nor after
  // it came back.
  expect(await readdir(`${home}/disk`)).toEqual([])
  await engine.scanned(project)
})

test.runIf(process.platform === 'linux')(
  'a photograph that cannot be read holds up no other; asked for in vain once more, the shoot opens without it',
  async () => {
    await write({ 'card/A.JPG': {}, 'card/C.JPG': {} })
    await symlink('/proc/sys/vm/compact_memory', `${home}/card/B.JPG`) // nobody can read it
    // D is not on the card. An ingest of nothing else is refused at once, while below, together
    // with readable photographs, it is accepted and D is reported as unreadable.
    expect((await ingest(['card/D'])).status).toBe(400) // the card has gone since it was listed
    const { project } = await ingest(['card/A', 'card/B', 'card/C', 'card/D'])
    const unreadable = ['B', 'D']
    expect(await ends(project)).toMatchObject({ status: 'Interrupted', problem: 'unreadable', unreadable })
    // Resuming tries the unreadable photographs again, since rowsOf yields them along with the
    // waiting ones. When they fail a second time the ingest counts as complete, but still names
    // them.
    expect(await resume(project)).toBe(200)
    expect(await ends(project)).toMatchObject({ status: 'Complete', assets_processed: 2, unreadable })
    expect(await readdir(`${home}/shoot`)).toEqual(['A.JPG', 'C.JPG'])
  },
)

test('duplicates are recognised by their bytes, not their names, also on the second card of a camera', async () => {
  const time = new Date('2025-05-03T12:00:00Z')
  await write({
    'card/A.JPG': 'one of a burst',
    'card/B.JPG': 'two of a burst',
    'second/A.JPG': 'one of a burst',
    'second/B.JPG': 'six of a burst',
  })
  // All four files are 14 bytes long and get the same time. Only their bytes can tell that the two
  // named A are equal and the two named B are not.
  for (const file of ['card/A', 'card/B', 'second/A', 'second/B']) await utimes(`${home}/${file}.JPG`, time, time)
  const all = ['card/A', 'card/B', 'second/A', 'second/B']
  const { project } = await ingest(all, { copy_duplicates: false }, ['card', 'second'])
  await ends(project)
  const texts = async () => {
    const files = await readdir(`${home}/shoot`)
    return (await Promise.all(files.map(file => readFile(`${home}/shoot/${file}`, 'utf8')))).sort()
  }
  // Three of the four photographs arrive: second/A repeats card/A, while second/B only shares its
  // name, size and time with card/B.
  const expected = ['one of a burst', 'six of a burst', 'two of a burst']
  expect(await texts()).toEqual(expected)
  await ends((await ingest(['card/A'], { copy_duplicates: false })).project)
  expect(await texts()).toEqual(expected)
  // The photograph now has another name and a time one hour later, yet its bytes are in the shoot,
  // so it must not arrive again.
  await rename(`${home}/card/A.JPG`, `${home}/card/C.JPG`)
  const inSummer = new Date(time.getTime() + 3600_000)
  await utimes(`${home}/card/C.JPG`, inSummer, inSummer)
  await ends((await ingest(['card/C'], { copy_duplicates: false })).project)
  expect(await texts()).toEqual(expected)
})

test('what a camera wrote on its second card some seconds later is no second photograph, unless it has other stars', async () => {
  const jpeg = await photograph()
  const [plain, starred] = ['0', '5'].map(rating => withMetadata(jpeg, { rating })) // of the same size
  await write({ 'card/A.JPG': plain!, 'second/A.JPG': plain!, 'second/B.JPG': starred! })
  const other = await photograph({ color: '#123456' })
  await write({ 'card/C.JPG': other, 'second/C.JPG': other, 'second/C.xmp': 'stars' })
  // utimes takes numbers as seconds: the files on the second card are 4 seconds younger than those
  // on the first.
  for (const name of ['A', 'C']) await utimes(`${home}/card/${name}.JPG`, 1_750_000_000, 1_750_000_000)
  for (const name of ['A', 'B', 'C']) await utimes(`${home}/second/${name}.JPG`, 1_750_000_004, 1_750_000_004)
  const all = ['card/A', 'card/C', 'second/A', 'second/B', 'second/C']
  await ends((await ingest(all, { copy_duplicates: false }, ['card', 'second'])).project)
  // second/A is left out as a repetition. B has the same size as A but another rating, so it
  // arrives. second/C equals card/C but brings a side file, so both come as C_1.
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(['A.JPG', 'B.JPG', 'C.JPG', 'C_1.JPG', 'C_1.xmp'])
  expect(await readFile(`${home}/shoot/B.JPG`)).toEqual(starred)
})

test('photographs that are elsewhere in the shoot are not copied into it again, but are backed up', async () => {
  await write({ 'card/A.JPG': {}, 'card/A.xmp': 'stars', 'card/B.JPG': {}, 'card/C.JPG': {}, 'card/C.NEF': {} })
  // A lies in a subfolder, and the two files of C are split over two. The times are kept, so that
  // the copies look like what an earlier ingest would have left.
  for (const [name, folder] of Object.entries({ 'A.JPG': 'best', 'C.JPG': 'JPEG', 'C.NEF': 'RAW' }))
    await cp(`${home}/card/${name}`, `${home}/shoot/${folder}/${name}`, { preserveTimestamps: true })
  const order = { copy_duplicates: false, renameFiles: true, backup_destinations: [`${home}/backup`] }
  const { project } = await ingest(['card/A', 'card/B', 'card/C'], order)
  // All three count as processed, though only B is copied; A and C are found in the subfolders.
  expect(await ends(project)).toMatchObject({ assets_processed: 3 })
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(['B.JPG', 'JPEG', 'RAW', 'best'])
  await engine.scanned(project)
  // The path of an image has no extension, since several files can belong to it.
  const [copied] = (await engine.images(project)).filter(({ attributes }) => attributes.path === `${home}/shoot/B`)
  // Only images that this ingest brought are to get new names. A and C were there before and must
  // not be listed.
  const toName = (await engine.ask('listIngestedAssets', { params: { project } })).body.data
  expect(toName.map(({ id }) => id)).toEqual([copied!.id])
  const backedUp = async () => (await readdir(`${home}/backup`, { recursive: true }).catch(() => [])).sort()
  // Photographs found in the shoot are backed up under the subfolders they have there, B at the
  // top.
  await expect.poll(backedUp).toEqual(['B.JPG', 'JPEG', 'JPEG/C.JPG', 'JPEG/C.NEF', 'best', 'best/A.JPG'])
})

test('the photographs on a card are listed in sessions, with camera times and small pictures', async () => {
  const jpeg = await photograph({ width: 600, height: 400 })
  // The time is read as UTC only to get a number: the sessions below show the same clock time
  // without a zone.
  const taken = (time: string, orientation = 1) =>
    jpegFile(jpeg, { capturedAt: Date.parse(`${time}Z`), orientation, camera: 'EOS', serial: '1', lens: '' })
  await write({
    'card/DCIM/A.JPG': taken('2025-05-03T23:59:58'),
    'card/DCIM/B.JPG': taken('2025-05-03T10:00:00', 6),
    'card/DCIM/B.xmp': 'stars',
    'card/DCIM/C.JPG': taken('2025-05-04T00:00:02'),
  })
  // A pause of more than 120 minutes begins a new session. B was taken almost 14 hours before A,
  // but C only 4 seconds after A, so those two stay together even though midnight lies between
  // them.
  const { body } = await engine.ask('listIngestSessions', { query: { _path: `${home}/card`, _time_gap_minutes: 120 } })
  expect(body.data.map(({ attributes }) => attributes)).toMatchObject([
    { start_time: '2025-05-03T10:00:00', end_time: '2025-05-03T10:00:00', count: 1 },
    { start_time: '2025-05-03T23:59:58', end_time: '2025-05-04T00:00:02', count: 2 },
  ])
  const shown = body.data.map(({ relationships }) => relationships!.preview_assets!.data)
  expect(shown).toEqual(body.data.map(({ relationships }) => relationships!.assets!.data)) // each photograph once
  const listed = (await engine.ask('listIngestFiles', { query: { _path: `${home}/card`, _metadata: false } })).body
  // A relationship holds either one item or a list; wrapping and flattening handles both. The ids
  // must agree between the two requests, or the page could not match sessions with files.
  const named = body.data.flatMap(({ relationships }) => [relationships!.assets!.data].flat().map(({ id }) => id))
  expect(listed.data.map(({ id }) => id).sort()).toEqual(named.sort())
  const data = listed.data.find(({ attributes }) => attributes.path.endsWith('B'))!
  // Picks the files that belong to photograph B, which the next requests need together with it.
  const included = listed.included!.filter(file => (file.relationships!.asset!.data as { id: string }).id === data.id)
  expect(included.map(({ attributes }) => attributes.type)).toEqual(['JPEG', 'XMP'])
  const small = await engine.fetch(pictures.ingestThumb({ data, included }))
  // Width and rotation describe the picture as it is stored: 600 is not exchanged for the height,
  // although orientation 6 means a quarter turn.
  expect([small.status, small.headers.get('rotation'), small.headers.get('original-width')]).toEqual([200, '6', '600'])
  const metadata = await engine.ask('getIngestMetadata', { body: { data, included } })
  expect(metadata.body.data.attributes).toMatchObject({ rotation: 6, capture_time: '2025-05-03T10:00:00.00+00:00' })
})

test.runIf(process.platform === 'linux')('a card tells which of its folders cannot be read', async () => {
  await write({ 'card/DCIM/A.JPG': {} })
  const name = 'x'.repeat(250)
  // 17 names of 250 characters with their separators make 4,267 characters, more than the 4,096
  // Linux accepts in one path. The shell can still create them because it enters each folder
  // before making the next.
  const long = `cd '${home}/card' && for i in $(seq 17); do mkdir ${name} && cd ${name}; done` // too long a path
  execFileSync('bash', ['-c', long])
  const list = (folder: string) =>
    engine.ask('listIngestFiles', { query: { _path: `${home}/${folder}`, _metadata: false } })
  const { data, meta } = (await list('card')).body
  // The unreadable folder is reported once, and the photograph beside it is still listed.
  expect([data.length, meta!.unreadable.length, meta!.unreadable[0]]).toEqual([1, 1, expect.stringContaining(name)])
  // If the card itself is missing, the request fails. An empty list would look like a card without
  // photographs.
  expect((await list('gone')).status).toBe(503)
  // rm descends folder by folder, so the length of the whole path does not stop it.
  execFileSync('rm', ['-r', `${home}/card`])
})

test('a killed ingest leaves no half photograph, and can be resumed', async () => {
  const names = Array.from({ length: 40 }, (_, at) => `IMG_${at}`)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(100_000)])))
  const backup = `${home}/backup`
  await flip({ slowness: 100 })
  const { project } = await ingest(
    names.map(name => `card/${name}`),
    { backup_destinations: [backup], copy_duplicates: false },
  )
  while ((await readdir(`${home}/shoot`).catch(() => [])).length < 5) await new Promise(setImmediate)
  await engine.kill()
  // Names with a leading dot are left out: only files that carry their final name have to be
  // whole.
  const whole = (await readdir(`${home}/shoot`)).filter(name => !name.startsWith('.'))
  for (const name of whole)
    expect(await readFile(`${home}/shoot/${name}`, 'utf8')).toBe(name.slice(0, -4).repeat(100_000))
  // on Windows a kill may leave the file that reserves the name
  await writeFile(`${home}/shoot/IMG_39.JPG`, '', { flag: 'wx' })
  // The empty file with a time in 1970 must neither count as the photograph nor keep its name from
  // it: the names expected below include IMG_39.JPG, but no IMG_39_1.JPG.
  await utimes(`${home}/shoot/IMG_39.JPG`, 0, 0)
  await engine.start()
  const { body } = await engine.ask('getIncompleteIngestions', {})
  // After a restart the ingest does not go on by itself; it waits as interrupted until it is
  // resumed.
  expect(body.data.find(ingest => projectOf(ingest) === project)!.attributes.status).toBe('Interrupted')
  expect(await Promise.all([resume(project), resume(project)])).toEqual([200, 200]) // a double click
  // Resuming twice at once must not start two copies of the work: each photograph is expected
  // once, in the shoot and in the backup.
  expect(await ends(project)).toMatchObject({ status: 'Complete', assets_processed: names.length })
  const expected = names.map(name => `${name}.JPG`).sort()
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(expected)
  await expect.poll(async () => (await readdir(backup)).sort()).toEqual(expected)
})

test('an empty shoot becomes a normal one when photographs are added', async () => {
  await write({ 'shoot/notes.txt': '', 'card/IMG_1.JPG': {} })
  const { id } = await engine.openProject(`${home}/shoot`)
  const statuses = async () => {
    const { body } = await engine.ask('getProjects', {})
    return body.data.find(project => project.id === id)!.attributes.status
  }
  // The status is a set of bits, so one is tested with &. A shoot without photographs gets the bit
  // for failure when it is opened, and the ingest has to clear it.
  await engine.until(async () => (await statuses()) & ProjectStatus.Failed)
  const { project } = await ingest(['card/IMG_1'], {}, ['card'], id)
  expect(project).toBe(id)
  expect(await ends(project)).toMatchObject({ status: 'Complete' })
  expect((await statuses()) & ProjectStatus.Failed).toBe(0)
  await engine.scanned(project)
})

test('photographs of a second card are listed even if they arrive while the first ones are still being scanned', async () => {
  await write({ 'card/A.JPG': {}, 'second/B.JPG': {} })
  await flip({ slowness: 300 })
  const { project } = await ingest(['card/A'], { renameFiles: true })
  await ends(project)
  // Waits until the scan of the first card has read the metadata. Photographs that arrive from
  // here on are too late for that step and need to be picked up afterwards.
  await engine.until(async () => {
    const { body } = await engine.ask('getProjects', {})
    return body.data.find(({ id }) => id === project)!.attributes.status & ProjectStatus.MetadataRead
  })
  expect((await ingest(['second/B'], { renameFiles: true }, ['second'])).project).toBe(project)
  await ends(project)
  const { body } = await engine.ask('listIngestedAssets', { params: { project } })
  expect(body.data).toHaveLength(2)
  await flip({ slowness: 0 })
})

test('photographs that are added to an archived shoot are listed when they have arrived, and it leaves the archive without deleted ones', async () => {
  await write({ 'shoot/IMG_1.JPG': {}, 'shoot/deleted.JPG': {}, 'card/IMG_1.JPG': { color: '#654321' } })
  await copyFile(`${home}/card/IMG_1.JPG`, `${home}/card/IMG_2.JPG`)
  await copyFile(`${home}/card/IMG_1.JPG`, `${home}/shoot/IMG_2.JPG`)
  // Three files now share bytes and time: both on the card and shoot/IMG_2. The one in the shoot
  // accounts for only one of the two on the card, so the other still arrives, as IMG_1_1.
  for (const file of ['card/IMG_1', 'card/IMG_2', 'shoot/IMG_2']) await utimes(`${home}/${file}.JPG`, 1000, 1000)
  const shoot = await engine.openProject(`${home}/shoot`)
  await engine.scanned(shoot.id)
  await engine.ask('archiveProject', { params: { project: shoot.id } })
  // Deleted while the shoot is archived, so the engine learns of it only when the ingest brings
  // the shoot back.
  await rm(`${home}/shoot/deleted.JPG`)
  const { project } = await ingest(['card/IMG_1', 'card/IMG_2'], { renameFiles: true })
  expect(project).toBe(shoot.id)
  expect(await ends(project)).toMatchObject({ status: 'Complete', is_for_existing_project: true })
  const { data: shoots } = (await engine.ask('getProjects', {})).body
  // The three are IMG_1, IMG_2 and the new IMG_1_1; the deleted photograph no longer counts.
  const { asset_count, last_accessed, status } = shoots.find(({ id }) => id === project)!.attributes
  expect(asset_count).toBe(3) // before they have been analysed
  expect(status & ProjectStatus.Archived).toBe(0)
  expect(last_accessed > shoot.attributes.last_accessed, 'the page does not archive it again').toBe(true)
  const images = await engine.images(project)
  const paths = images.map(({ attributes }) => attributes.path).sort()
  expect(paths).toEqual(['IMG_1', 'IMG_1_1', 'IMG_2'].map(name => `${home}/shoot/${name}`))
  const { body } = await engine.ask('listIngestedAssets', { params: { project } }) // the images that get new names
  // After sorting, paths[1] is IMG_1_1, the only image that was copied. IMG_2 was there before and
  // keeps its name.
  expect(body.data.map(({ id }) => images.find(image => image.id === id)!.attributes.path)).toEqual([paths[1]])
})

test('a card that is put in again brings only new photographs, even if the others were renamed since', async () => {
  const time = new Date('2025-05-03T12:00:00Z')
  const writeShot = async (name: string, text: string) => {
    await write({ [`card/${name}.JPG`]: text })
    await utimes(`${home}/card/${name}.JPG`, time, time) // a burst
  }
  // The texts are equally long and the times equal, so after renaming only the bytes tell these
  // photographs apart.
  for (const name of ['IMG_1', 'IMG_2', 'IMG_3']) await writeShot(name, `bytes of ${name}`)
  const { project } = await ingest(['card/IMG_1', 'card/IMG_2', 'card/IMG_3'], { renameFiles: true })
  await ends(project)
  await engine.scanned(project)
  // IMG_1 becomes Wedding_0001, so no name in the shoot matches the card any more.
  const data = (await engine.images(project)).map(({ id, attributes }) => ({
    type: 'asset' as const,
    id,
    attributes: { path: attributes.path.replace('IMG_', 'Wedding_000') },
  }))
  expect((await engine.ask('renameAssets', { body: { data } })).status).toBe(200)
  for (const { id } of (await engine.ask('getIncompleteIngestions', {})).body.data)
    await engine.ask('deleteIncompleteIngestion', { params: { ingest: id } }) // the page has opened the shoot
  await writeShot('IMG_4', 'bytes of IMG_4')
  const all = ['card/IMG_1', 'card/IMG_2', 'card/IMG_3', 'card/IMG_4']
  const again = await ingest(all, { renameFiles: true, backup_destinations: [`${home}/backup`] })
  // Four are processed, of which three were found in the shoot under their new names. Only IMG_4
  // is copied.
  expect(await ends(again.project)).toMatchObject({ status: 'Complete', assets_processed: 4, assets_there: 3 })
  const names = ['IMG_4.JPG', 'Wedding_0001.JPG', 'Wedding_0002.JPG', 'Wedding_0003.JPG']
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(names)
  expect(await readFile(`${home}/shoot/Wedding_0002.JPG`, 'utf8')).toBe('bytes of IMG_2')
  const toName = (await engine.ask('listIngestedAssets', { params: { project } })).body.data
  const images = await engine.images(project)
  expect(toName.map(({ id }) => images.find(image => image.id === id)!.attributes.path)).toEqual([
    `${home}/shoot/IMG_4`,
  ])
  // Cutting off the five characters of 'card/' leaves the names on the card. The backup uses
  // those, even for photographs that have other names in the shoot.
  const expected = all.map(path => `${path.slice(5)}.JPG`)
  await expect.poll(async () => (await readdir(`${home}/backup`)).sort()).toEqual(expected)
})

test.each([true, false])(
  'a card that is put in again brings only new photographs, even if the others were edited in the shoot (copy_duplicates: %s)',
  async copy_duplicates => {
    const shoot = new MarkedShoot(engine, randomFrom(1), `${home}/shoot`)
    const card = `${home}/card`
    await shoot.shoot({ count: 7, sideFiles: true }, card)
    const files = await shoot.filesIn(card)
    const all = files.map(file => `card/${pathOf(file)}`)
    const order = { copy_duplicates, backup_destinations: [`${home}/backup`] }
    // The first ingest takes six of the seven photographs, so the last one is new the second time.
    const { project } = await ingest(all.slice(0, 6), order)
    // The last event may still be about the earlier backup, which is complete as well. Only the
    // count shows which of the two it tells of.
    const hasBackedUp = (count: number) =>
      engine.until(() => {
        const told = engine.heard('ingest_backup_status_changed').findLast(({ data }) => data.id === project)
        return told?.data.attributes.status === 'Complete' && told.data.attributes.assets_backed_up === count
      })
    await engine.scanned(project)
    await hasBackedUp(6)
    const program = new OtherProgram(shoot)
    // The two slices overlap: the first photograph is only renamed, the next two are renamed and
    // rewritten, and another two only rewritten.
    await program.name((await shoot.shots()).slice(0, 3))
    await program.write((await shoot.shots()).slice(1, 5), { keywords: 'wedding' })
    for (const name of (await readdir(`${home}/shoot`)).filter(name => name.endsWith('.xmp')))
      await writeFile(`${home}/shoot/${name}`, 'other stars')
    // The sixth photograph changes on the card after it was copied. With its new stars it has to
    // count as something new.
    await writeInto(card, files[5]!, { rating: '5' }) // in the camera
    await flip({ slowness: 300 }) // so that these stars are backed up before all photographs have arrived
    const again = await ingest(all.toReversed(), order)
    // Five of seven were there. The other two are the seventh, never copied before, and the sixth,
    // whose stars are new.
    expect(await ends(again.project)).toMatchObject({ status: 'Complete', assets_processed: 7, assets_there: 5 })
    const lying = async (folder: string) =>
      (await shoot.filesIn(`${home}/${folder}`)).map(({ photograph }) => photograph.number).sort()
    // The sixth photograph lies there twice, without and with the new stars: the new version must
    // not replace the old one.
    expect(await lying('shoot')).toEqual([1, 2, 3, 4, 5, 6, 6, 7])
    await flip({ slowness: 0 })
    await hasBackedUp(7)
    expect(await lying('backup')).toEqual([1, 2, 3, 4, 5, 6, 6, 7])
    // The name of the starred file in the backup is not fixed here, so its bytes are searched for
    // in all files.
    const starred = await readFile(`${card}/${files[5]!.name}`)
    const kept = (await readdir(`${home}/backup`)).map(name => readFile(`${home}/backup/${name}`))
    expect((await Promise.all(kept)).some(file => file.equals(starred))).toBe(true)
  },
)

test('a card that is put in again brings and backs up only new photographs, even if the others were sorted and their JPEGs deleted', async () => {
  const take = async (number: number) => {
    // Each photograph is taken 5 seconds after the one before, so the capture times differ too.
    const capturedAt = Date.parse('2025-05-03T12:00:00Z') + number * 5000
    const shot = { capturedAt, orientation: 1, camera: 'Z 8', serial: '1', lens: '' }
    const files = { NEF: rawFile(await photograph(), shot), JPG: jpegFile(await photograph(), shot) }
    for (const [type, file] of Object.entries(files)) await write({ [`card/DSC_${number}.${type}`]: file })
  }
  const order = { copy_duplicates: false, backup_destinations: [`${home}/backup`] }
  const backedUp = async () => (await readdir(`${home}/backup`, { recursive: true }).catch(() => [])).sort()
  await take(1)
  const { project } = await ingest(['card/DSC_1'], order)
  await engine.scanned(project)
  await expect.poll(backedUp).toEqual(['DSC_1.JPG', 'DSC_1.NEF'])
  await mkdir(`${home}/shoot/best`)
  // The RAW file is moved and renamed and its JPEG deleted. What remains must be enough to
  // recognise the photograph, and the deleted JPEG must not come back.
  await rename(`${home}/shoot/DSC_1.NEF`, `${home}/shoot/best/Wedding_1.NEF`)
  await rm(`${home}/shoot/DSC_1.JPG`)
  await take(2)
  await ends((await ingest(['card/DSC_1', 'card/DSC_2'], order)).project)
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(['DSC_2.JPG', 'DSC_2.NEF', 'best'])
  await engine.until(() => {
    const told = engine.heard('ingest_backup_status_changed').findLast(({ data }) => data.id === project)
    return told?.data.attributes.status === 'Complete' && told.data.attributes.assets_backed_up === 2
  })
  expect(await backedUp()).toEqual(['DSC_1.JPG', 'DSC_1.NEF', 'DSC_2.JPG', 'DSC_2.NEF'])

  await engine.scanned(project)
  // The opposite case: here the JPEG remains and the RAW file is gone. A JPEG does not stand in
  // for its RAW file, so that one is copied again.
  await rm(`${home}/shoot/DSC_2.NEF`)
  await ends((await ingest(['card/DSC_2'], order)).project)
  expect(await readdir(`${home}/shoot`), 'a RAW file that is missing comes back').toContain('DSC_2.NEF')

  await engine.scanned(project)
  // Only the rating of the JPEG changes. The old version still has the name DSC_2.JPG, so the new
  // one arrives as DSC_2_1.JPG.
  const starred = withMetadata(await readFile(`${home}/card/DSC_2.JPG`), { rating: '5' })
  await write({ 'card/DSC_2.JPG': starred })
  await ends((await ingest(['card/DSC_2'], order)).project)
  expect(await readFile(`${home}/shoot/DSC_2_1.JPG`), 'a JPEG with new stars arrives').toEqual(starred)
})

test('a RAW file on one card and its JPEG on the other become one photograph, unless the cameras differ', async () => {
  const [one, two] = [await photograph(), await photograph()]
  const others = await photograph({ width: 300, height: 200 }) // certainly of another size
  const shot = { capturedAt: Date.parse('2025-05-03T12:00:00Z'), orientation: 1, camera: 'Z 8', serial: '1', lens: '' }
  const next = { ...shot, capturedAt: shot.capturedAt + 5000 }
  // Both pairs agree in name and capture time. The files of DSC_1 also share a camera, but the
  // JPEG of DSC_2 has another serial number and lens, so it belongs to a different photograph.
  await write({
    'raw/DSC_1.NEF': rawFile(one, shot),
    'raw/DSC_2.NEF': rawFile(two, next),
    'jpeg/DSC_1.JPG': jpegFile(one, shot),
    'jpeg/DSC_2.JPG': jpegFile(others, { ...next, serial: '2', lens: '50 mm' }),
    'later/DSC_2.JPG': jpegFile(two, next),
  })
  const backups = { backup_destinations: [`${home}/backup`] }
  const { project } = await ingest(['raw/DSC_1', 'raw/DSC_2', 'jpeg/DSC_1', 'jpeg/DSC_2'], backups, ['raw', 'jpeg'])
  await engine.scanned(project)
  const expected = ['DSC_1.JPG', 'DSC_1.NEF', 'DSC_2.NEF', 'DSC_2_1.JPG']
  expect((await readdir(`${home}/shoot`)).sort()).toEqual(expected)
  // Four files make three images: DSC_1 with both its files, DSC_2 and DSC_2_1.
  await expect.poll(() => engine.images(project)).toHaveLength(3)
  await expect.poll(async () => (await readdir(`${home}/backup`)).sort()).toEqual(expected)
  // Now the JPEG that does belong to DSC_2.NEF arrives from a third card. It gets the name
  // DSC_2.JPG beside its RAW file.
  const later = await ends((await ingest(['later/DSC_2'], backups, ['later'])).project)
  expect(later.assets_there, 'its RAW file lay there, but no JPEG').toBeUndefined()
  expect((await readdir(`${home}/shoot`)).sort()).toEqual([...expected.slice(0, 2), 'DSC_2.JPG', ...expected.slice(2)])
  await expect.poll(async () => (await readdir(`${home}/backup`)).includes('DSC_2.JPG')).toBe(true)
  // Still three images, because the late JPEG joins the one of its RAW file.
  await expect.poll(() => engine.images(project)).toHaveLength(3)
})

test.each(['renamed and located again', 'replaced with a copy of it'])(
  'photographs being copied follow their shoot when its folder is %s',
  async what => {
    const names = Array.from({ length: 20 }, (_, at) => `IMG_${at}`)
    await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(100_000)])))
    await write({ 'shoot/A.JPG': {}, 'shoot/B.JPG': {} })
    const { id: project } = await engine.openProject(`${home}/shoot`)
    await engine.scanned(project)
    await flip({ slowness: 100 })
    await ingest(
      names.map(name => `card/${name}`),
      {},
      ['card'],
      project,
    )
    // Two files were there from the start, so copying has begun but is far from done when the
    // folder changes.
    while ((await readdir(`${home}/shoot`)).length < 5) await new Promise(setImmediate)
    const isRenamed = what.startsWith('renamed')
    if (isRenamed) await rename(`${home}/shoot`, `${home}/new`)
    else {
      // Unfinished copies are left out: the process that writes them would never complete them in
      // the new folder.
      const filter = (file: string) => !file.endsWith('.part')
      await cp(`${home}/shoot`, `${home}/new`, { recursive: true, preserveTimestamps: true, filter })
    }
    const attributes = { path: `${home}/new` }
    const body = { data: { type: 'project' as const, id: project, attributes } }
    expect((await engine.ask('updateProject', { params: { project }, body })).status).toBe(200)
    await flip({ slowness: 0 })
    // Renaming takes the folder away for a while, which can interrupt the ingest. In the other
    // case the old folder stays, and copying must move on to the new one without being resumed.
    if (isRenamed) await resume(project)
    expect(await ends(project)).toMatchObject({ status: 'Complete' })
    const arrived = (await readdir(`${home}/new`)).filter(name => name.startsWith('IMG'))
    // All 20 have to be in the new folder, including those that reached the old one after it had
    // been copied.
    expect(arrived).toHaveLength(names.length)
    // Copying must not create the old folder again after it was renamed.
    if (isRenamed) expect(await readdir(home)).not.toContain('shoot')
    await engine.until(async () => (await engine.images(project)).length === names.length + 2)
  },
)
