/*
 * Runs shoots from a pretend card through a real engine process and checks which files end up in
 * the backup folders and what the engine says about them. The tests share one engine, but each
 * gets a fresh home folder, in which renaming a folder stands for pulling out a disk and mounting
 * gives it an identity. Most follow one path: write files, order an ingest, disturb the disks or
 * the shoot, wait for a status message, then list the backup. The order of these steps matters,
 * because slowness has to be set before the ingest and taken away only after the disturbance.
 */
import { mkdir, readdir, readFile, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { DatabaseSync } from 'node:sqlite'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { tryAll } from '../../../test/backups.ts'
import { copyingBy } from '../../../test/cards.ts'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { type File, type Made, MarkedShoot, pathOf, randomFrom } from '../../../test/markedShoot.ts'
import { OtherProgram } from '../../../test/otherProgram.ts'

let engine: RunningEngine
beforeAll(async () => {
  // Node loads a module named by --import before the program's own code, so the disks can already
  // be troubled when the engine first touches them.
  engine = await startEngine({ NODE_OPTIONS: `--import=${new URL('../../../test/troubledDisks.ts', import.meta.url)}` })
})
afterAll(() => engine.end())

/**
 * Takes a function instead of the engine itself, because this line runs while the module loads and
 * `engine` is set only later, in beforeAll.
 */
const { begin, write, ingest, ends, resume, flip, mount } = copyingBy(() => engine)
let home: string
beforeEach(() => {
  home = begin()
})

/**
 * The names have no extension: named(2) gives IMG_0 and IMG_1. Orders name photographs in this
 * way, while the files written to the card get .JPG added.
 */
const named = (count: number) => Array.from({ length: count }, (_, at) => `IMG_${at}`)
const onCard = (names: string[]) => names.map(name => `card/${name}`)
/**
 * Returns the attributes of the newest message about this shoot, or undefined before the first
 * one. Repeated calls give the same object until another message comes, and some tests compare by
 * identity to notice a new one.
 */
const last = (project: string) =>
  engine.heard('ingest_backup_status_changed').findLast(({ data }) => data.id === project)?.data.attributes
/**
 * Looks only at the newest message, so a status that was wanted but quickly replaced by another
 * can be missed. It also returns at once if the newest message already has a wanted status, so
 * something must have changed since the last wait.
 */
const status = (project: string, ...wanted: string[]) =>
  engine.until(() => wanted.includes(last(project)?.status ?? '') && last(project))
/** Leaves out hidden files, which a killed copy leaves behind. */
const lying = async (folder: string) =>
  (await readdir(`${home}/${folder}`)).filter(name => !name.startsWith('.')).sort()

test('backups keep the names from the card, and a missing backup disk does not delay the others', async () => {
  const names = Array.from({ length: 12 }, (_, at) => `IMG_${at}`)
  // Each file repeats its own name, so that a backup that was mixed up or cut short shows when its
  // content is compared below.
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(50_000)])))
  // These files hold no pictures, so only their times tell them apart.
  for (const [at, name] of names.entries())
    await utimes(`${home}/card/${name}.JPG`, 1_750_000_000 + at * 7, 1_750_000_000 + at * 7)
  // The first file occupies a name that the backup will want. The second is there only so that the
  // folder `lost` exists.
  await write({ 'backup/IMG_3.JPG': 'of another shoot', 'lost/x': '' })
  // One folder that works, one that cannot be made, and one inside the shoot's own folder. The
  // last would back up the backup, so it has to be skipped and not counted as failed.
  const places = [`${home}/backup`, `${home}/lost/there`, `${home}/shoot/inside`]
  await writeFile(`${home}/lost/there`, 'no folder can be made here')
  const { project, body: first } = await ingest(
    names.map(name => `card/${name}`),
    { backup_destinations: places },
  )
  const skipped = await engine.until(() => engine.heard('ingest_backups_skipped')[0])
  expect(skipped.data.attributes.skipped_destinations).toEqual([places[2]])
  expect(await ends(project)).toMatchObject({ status: 'Complete' })
  const images = await engine.until(async () => {
    const found = await engine.images(project)
    return found.length === names.length ? found : undefined
  })
  const data = images.map((image, at) => ({
    type: 'asset' as const,
    id: image.id,
    attributes: { path: `${home}/shoot/${at}` },
  }))
  // Renames the photographs in the shoot while backups may still be running. The backups must take
  // their names from the card all the same.
  expect((await engine.ask('renameAssets', { body: { data } })).status).toBe(200)
  const final = await engine.until(() =>
    engine.heard('ingest_backup_status_changed').find(({ data }) => data.attributes.status === 'CompletedWithErrors'),
  )
  // Only two of the three folders count: 12 photographs in 2 folders make 24 backups. The 12 for
  // the working folder succeed, and the other 12 are lost, which gives CompletedWithErrors and not
  // Failed.
  expect(final.data.attributes).toMatchObject({
    assets_backed_up: 12,
    total_backups: 24,
    failed_destinations: [places[1]],
  })
  expect(await readFile(`${home}/backup/IMG_3.JPG`, 'utf8')).toBe('of another shoot')
  for (const name of names) {
    // IMG_3.JPG belongs to another shoot and must stay as it is, so this photograph gets a number
    // after its name.
    const backup = `${home}/backup/${name === 'IMG_3' ? 'IMG_3_1' : name}.JPG`
    expect(await readFile(backup, 'utf8')).toBe(name.repeat(50_000))
  }

  await write({ 'second/A.JPG': 'of a card that is not wanted' })
  // Slows the copying down, so that the second card is cancelled before it is finished.
  await flip({ slowness: 1000 })
  const { body } = await ingest(['second/A'], { backup_destinations: [`${home}/backup`] }, ['second'], project)
  await engine.ask('deleteIncompleteIngestion', { params: { ingest: body.data[0]!.id } })
  await flip({ slowness: 0 })
  // A cancelled run has no ingests left and reports Interrupted. That would hide on the page what
  // the first card lacks, so a reminder about the first card has to follow.
  const told = await engine.until(() => last(project)?.is_reminder && last(project))
  expect(told, 'the first card still lacks its backup').toMatchObject({ failed_files: 12 })
  await engine.ask('deleteIncompleteIngestion', { params: { ingest: first.data[0]!.id } }) // the page has opened the shoot
  await engine.ask('markBackupRead', { params: { project } })
  await ingest(['second/A'], { backup_destinations: [`${home}/backup`] }, ['second'], project)
  // The old reminder is still the newest message at first, so it is excluded by identity. The run
  // of the second card retries the first one, whose 12 losses are already read and therefore count
  // as 0.
  const next = await engine.until(() => last(project)!.status !== 'Copying' && last(project) !== told && last(project))
  expect(next, 'nobody has to read that twice').toMatchObject({ status: 'Complete', failed_files: 0 })
  // Now the folder can be made. The next order names only the other backup folder, so the 12 files
  // that appear here can come only from the retry of the first card.
  await rm(places[1]!)
  await ingest(['second/A'], { backup_destinations: [`${home}/backup`] }, ['second'], project)
  await expect.poll(() => lying('lost/there').catch(() => [])).toHaveLength(12) // it is still tried with each card
})

test.each([
  ['comes back under another name after a restart', 'disk 1', 'disk'],
  ['is replaced with another one of the same name', 'disk', 'other'],
])('a backup misses nothing when its disk is pulled out and %s', async (_, place, id) => {
  const names = named(30)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(10_000)])))
  // This file does two things: a different drive of the same name is accepted only if its backup
  // folder holds something, and the name IMG_1.JPG is already taken there.
  await write({ 'other/backup/IMG_1.JPG': 'of another shoot' })
  await mkdir(`${home}/disk`)
  await mount('disk', 'disk')
  await flip({ slowness: 100 })
  const { project, body } = await ingest(onCard(names), { backup_destinations: [`${home}/disk/backup`] })
  // Waits without a timer for the first finished file, so that the disk goes while most of the
  // copying is still ahead. The folder may not exist yet, which counts as empty.
  while (!(await lying('disk/backup').catch(() => [])).length) await new Promise(setImmediate)
  await rename(`${home}/disk`, `${home}/pulled`)
  await flip({ slowness: 0, drives: [] })
  await ends(project)
  // Which status comes depends on whether a photograph was noted as backed up before the disk
  // went.
  await status(project, 'CompletedWithErrors', 'Failed')
  // What the backup still lacks must outlast this call, or nothing would be copied when a disk
  // comes.
  await engine.ask('deleteIncompleteIngestion', { params: { ingest: body.data[0]!.id } })
  if (id === 'disk') {
    await engine.kill()
    await engine.start()
  }
  await rename(`${home}/${id === 'disk' ? 'pulled' : 'other'}`, `${home}/${place}`)
  await mount(place, id)
  await status(project, 'Complete')
  const expected = names.map(name => `${name}.JPG`)
  // The other disk has none of the photographs, so it gets all 30, including those the first disk
  // already had. With the file of the other shoot, that makes 31.
  if (id === 'other') expected.push('IMG_1_1.JPG')
  expect(await lying(`${place}/backup`)).toEqual(expected.sort())
})

test('a disk that went before its backup folder was created gets everything when it is back', async () => {
  const names = named(4)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name])))
  await mkdir(`${home}/disk`)
  await mount('disk', 'disk')
  // Holds the backup up long enough for the disk to go before anything is copied. So the status
  // below can only be Failed.
  await flip({ slowness: 3000 })
  const { project } = await ingest(onCard(names), { backup_destinations: [`${home}/disk/backup`] })
  await rename(`${home}/disk`, `${home}/pulled`)
  await flip({ slowness: 0, drives: [] })
  await status(project, 'Failed')
  // The folder may have been made just before the disk went. Without it, the engine has to see
  // that the disk is back from the folder above, and make the backup folder again.
  await rm(`${home}/pulled/backup`, { recursive: true, force: true })
  await rename(`${home}/pulled`, `${home}/disk`)
  await mount('disk', 'disk')
  await status(project, 'Complete')
  expect(await lying('disk/backup')).toEqual(names.map(name => `${name}.JPG`))
})

test('a disk that is back at the next start gets everything, even if the engine ended before it noted that it was away', async () => {
  const names = named(4)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name])))
  await mkdir(`${home}/disk`)
  await flip({ slowness: 3000, drives: [] })
  const { project } = await ingest(onCard(names), { backup_destinations: [`${home}/disk/backup`] })
  await rename(`${home}/disk`, `${home}/pulled`)
  await flip({ slowness: 0 })
  await status(project, 'Failed')
  // The engine has to be stopped before its database is changed from here, and the connection
  // closed before it starts again.
  await engine.kill()
  const database = new DatabaseSync(`${engine.home}/data.db`)
  // Losses without this list are unexplained: the engine cannot know whether a drive was away, so
  // it tries again at the start.
  database.exec("update ingests set options = json_remove(options, '$.awayBackups')")
  database.close()
  await rename(`${home}/pulled`, `${home}/disk`)
  await engine.start()
  await status(project, 'Complete')
  expect(await lying('disk/backup')).toEqual(names.map(name => `${name}.JPG`))
})

test('a backup folder that was thrown away does not come back at the next start with what it missed', async () => {
  const names = named(2)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name])))
  const { project } = await ingest(onCard(names), { backup_destinations: [`${home}/backup`] })
  await status(project, 'Complete')
  await engine.kill()
  const database = new DatabaseSync(`${engine.home}/data.db`)
  const ofProject = `ingest in (select id from ingests where project = '${project}')`
  // Each folder has two bits, and for the first folder 1 means backed up and 2 means lost. So this
  // turns one finished photograph into a missing one.
  database.exec(`update ingest_shots set backed = 2 where position = 1 and ${ofProject}`)
  // The status Complete marked the backup as read, and losses that are read count as 0. Without
  // this change there would be no reminder.
  database.exec("update ingests set options = json_remove(options, '$.isBackupRead')")
  database.close()
  await rm(`${home}/backup`, { recursive: true })
  await engine.start()
  expect(await engine.until(() => last(project)?.is_reminder && last(project))).toMatchObject({ failed_files: 1 })
  // The list of away drives was saved when the backup ended, so the loss is not unexplained. The
  // engine only reminds of it and does not begin again, which would make the folder anew.
  expect(await readdir(home)).not.toContain('backup')
})

test('what somebody has read that a full disk lacks is not told again when the disk comes back', async () => {
  await write({ 'card/A.JPG': 'A', 'second/B.JPG': 'B', 'disk/x': '', 'disk is full': '' })
  await mount('disk', 'disk')
  const { project, body } = await ingest(['card/A'], { backup_destinations: [`${home}/disk/backup`] })
  // Kept to compare by identity at the end of the test.
  const told = await status(project, 'Failed')
  await engine.ask('deleteIncompleteIngestion', { params: { ingest: body.data[0]!.id } })
  // The disk was there but refused the photograph, so no drive is noted as away. Once this is
  // read, a change of drives no longer starts a retry.
  await engine.ask('markBackupRead', { params: { project } })
  // The first round pulls the disk out, and the second puts it back.
  for (const place of ['pulled', 'disk']) {
    await rename(`${home}/${place === 'disk' ? 'pulled' : 'disk'}`, `${home}/${place}`)
    await (place === 'disk' ? mount('disk', 'disk') : flip({ drives: [] }))
    // Another shoot takes longer than a look at the disks.
    const order = { destination: `${home}/${place} shoot`, backup_destinations: [`${home}/${place} backup`] }
    await status((await ingest(['second/B'], order, ['second'])).project, 'Complete')
  }
  // Compares the object itself, so even a new message with the same content would fail.
  expect(last(project)).toBe(told)
})

test('a backup loses no photograph when its disk is quickly replaced with another one', async () => {
  const names = named(30)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(10_000)])))
  // Both disks have something in their backup folder, so the second is accepted in place of the
  // first.
  await write({ 'disk/backup/x': '', 'other/backup/x': '' })
  await mount('disk', 'disk')
  await flip({ slowness: 50 })
  const { project } = await ingest(onCard(names), { backup_destinations: [`${home}/disk/backup`] })
  // The file x counts too, so the disks are swapped after four photographs.
  while ((await lying('disk/backup')).length < 5) await new Promise(setImmediate)
  await rename(`${home}/disk`, `${home}/pulled`)
  await rename(`${home}/other`, `${home}/disk`)
  // No moment without the disk is reported, and no failure is awaited. Only the identity tells
  // that this is another disk, and the photographs already copied to the first one have to be
  // copied again.
  await mount('disk', 'other')
  await status(project, 'Complete')
  expect(await lying('disk/backup')).toEqual([...names.map(name => `${name}.JPG`), 'x'].sort())
})

test('a backup that waits for its disk gets all photographs, whatever happens to the shoot', async () => {
  const names = named(6)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, {}])))
  await write({ 'disk/backup/x': '', 'shoots/x': '' })
  await mount('disk', 'disk')
  await flip({ slowness: 100 })
  // Lies one level below `shoots`, so that the shoot can later be given the folder above it.
  const destination = `${home}/shoots/wedding`
  const { project } = await ingest(onCard(names), { destination, backup_destinations: [`${home}/disk/backup`] })
  await rename(`${home}/disk`, `${home}/pulled`)
  await flip({ slowness: 0, drives: [] })
  await ends(project)
  // 6 photographs for one folder make 6 backups, whether they were copied or not.
  expect(await status(project, 'CompletedWithErrors', 'Failed')).toMatchObject({ total_backups: names.length })
  await engine.scanned(project)
  const images = await engine.images(project)
  const idOf = (name: string) => images.find(({ attributes }) => attributes.path.endsWith(name))!.id
  // The only photograph that goes into the trash, and so the only one that the backup may lack at
  // the end.
  await engine.ask('deleteAsset', { params: { asset: idOf('IMG_1') }, query: { _trash: true } })
  const path = `${home}/shoots`
  await engine.ask('updateProject', {
    params: { project },
    body: { data: { type: 'project', id: project, attributes: { path } } },
  })
  // The list of images was fetched before the changes, so the id is still found by the name from
  // the card.
  const moved = idOf('IMG_2')
  const attributes = { request_id: 'out', is_copy: false, asset_ids_destinations: { [moved]: `${home}/best/A` } }
  const data = { type: 'movecopy' as const, id: 'out', attributes }
  await engine.ask('moveOrCopyAssets', { params: { project }, body: { data } })
  // The move has to be finished before the photograph is taken off the list, or its new place
  // might not be known.
  await engine.until(() => engine.heard('movecopy_complete')[0])
  await engine.ask('deleteAsset', { params: { asset: moved } }) // it left the shoot, not the disk
  await engine.ask('deleteProject', { params: { project } })
  // After the restart, only the database can tell where the photographs of the forgotten shoot
  // lie.
  await engine.kill()
  await engine.start()
  expect(await engine.until(() => last(project)?.is_reminder && last(project))).toBeTruthy()
  // Reading the message ends the reminders but not the waiting: the drive is noted as away, so its
  // return still starts the backup.
  await engine.ask('markBackupRead', { params: { project } })
  await rename(`${home}/pulled`, `${home}/disk`)
  await mount('disk', 'disk')
  await status(project, 'Complete')
  // IMG_2 is expected under its name from the card, although it now lies elsewhere as A. The order
  // is that of sort(), which puts capitals before x.
  expect(await lying('disk/backup')).toEqual(
    ['IMG_0', 'IMG_2', 'IMG_3', 'IMG_4', 'IMG_5'].map(name => `${name}.JPG`).concat('x'),
  )
})

// Each row gives a title, what happens to the shoot while the backup disk is away, and, if needed,
// settings that replace those of the default shoot.
test.each<[string, (shoot: MarkedShoot, program: OtherProgram) => Promise<unknown>, Partial<Made>?]>([
  [
    'rejects are deleted here, and another program renumbers the rest and writes keywords',
    async (shoot, program) => {
      await shoot.cull()
      await shoot.deleteRejects()
      await program.closeUp()
      await program.write(await shoot.shots(), { keywords: 'wedding' })
    },
  ],
  [
    'RAW and JPEG are sorted into two folders, and some JPEGs are deleted',
    async (shoot, program) => {
      await program.part(['RAW', 'JPEG'])
      await shoot.refresh()
      const jpegs = (await engine.images(shoot.project)).filter(({ attributes }) => attributes.path.includes('/JPEG/'))
      // Trashes three JPEGs but leaves their RAW files, so a photograph may be only partly there
      // when the backup continues.
      for (const { id } of jpegs.slice(0, 3))
        await engine.ask('deleteAsset', { params: { asset: id }, query: { _trash: true } })
    },
  ],
  [
    'the shoot leaves the list, and another program renames the photographs',
    async (shoot, program) => {
      await engine.ask('deleteProject', { params: { project: shoot.project } })
      await program.name(await shoot.shots())
    },
  ],
  [
    'they come from a photo booth, the shoot leaves the list, and another program renames them and writes keywords',
    async (shoot, program) => {
      await engine.ask('deleteProject', { params: { project: shoot.project } })
      await program.name(await shoot.shots())
      await program.write(await shoot.shots(), { keywords: 'wedding' })
    },
    { types: ['JPG'], isFramed: true },
  ],
])('a backup whose disk was away gets each photograph, even if %s', async (_, happens, made) => {
  await write({ 'disk/other.txt': '' })
  await mount('disk', 'disk')
  // A fixed seed makes the same shoot in every run, so a failure can be repeated.
  const shoot = new MarkedShoot(engine, randomFrom(1), `${home}/shoot`)
  await shoot.shoot({ count: 8, types: ['DNG', 'JPG'], ...made }, `${home}/card`)
  // The set keeps a path from being ordered twice if several files of one photograph share it.
  const paths = new Set((await shoot.filesIn(`${home}/card`)).map(file => `card/${pathOf(file)}`))
  await flip({ slowness: 500 })
  const { project } = await ingest([...paths], { backup_destinations: [`${home}/disk/backup`] })
  await rename(`${home}/disk`, `${home}/pulled`)
  await flip({ slowness: 0, drives: [] })
  await status(project, 'CompletedWithErrors', 'Failed')
  await engine.scanned(project)
  // The id is known only after the ingest, and the changes below need it.
  shoot.project = project
  await happens(shoot, new OtherProgram(shoot))
  await rename(`${home}/pulled`, `${home}/disk`)
  await mount('disk', 'disk')
  await status(project, 'Complete')
  const [here, kept] = await Promise.all([shoot.folder, `${home}/disk/backup`].map(folder => shoot.filesIn(folder)))
  // Rebuilds the name from the photograph itself, whatever the file is called now: the DNG of
  // number 3 gives IMG_0003.DNG. The fixed zeros suit numbers of one digit, which is enough for 8
  // photographs.
  const nameOnCard = ({ photograph, type }: File) => `IMG_000${photograph.number}.${type}`
  expect(kept!.map(({ name }) => name)).toEqual(kept!.map(nameOnCard))
  // Every file still in the shoot must be in the backup. The backup may hold more, such as files
  // deleted here later.
  expect(kept!.map(nameOnCard)).toEqual(expect.arrayContaining(here!.map(nameOnCard)))
})

test.each(['resumed', 'cancelled'])('a backup is complete only after a card that was pulled out is %s', async end => {
  await write({ 'card/A.JPG': 'A', 'second/B.JPG': 'B', 'card is slow': '' })
  const order = { backup_destinations: [`${home}/backup`] }
  const { project, body } = await ingest(['card/A'], order)
  // The card goes while its copying is still held up, and only then is the copying let go.
  await rename(`${home}/card`, `${home}/pulled`)
  await rm(`${home}/card is slow`)
  expect(await ends(project)).toMatchObject({ status: 'Interrupted' })
  expect((await ingest(['second/B'], order, ['second'])).project).toBe(project)
  // The backup of the first card may end after that of the second one.
  const ofSecond = await engine.until(() =>
    engine.heard('ingest_backup_status_changed').find(({ data: { id, attributes } }) => {
      const { status, assets_backed_up, failed_files } = attributes
      // Passes over messages in which nothing is backed up or failed, such as one about the first
      // card, from which nothing arrived.
      return id === project && status !== 'Copying' && (assets_backed_up || failed_files)
    }),
  )
  // B is backed up, but A may exist nowhere except on the pulled card. So the shoot must not be
  // called complete yet.
  expect(ofSecond.data.attributes).toMatchObject({ status: 'Interrupted', assets_backed_up: 1 })
  if (end === 'resumed') {
    await rename(`${home}/pulled`, `${home}/card`)
    expect(await resume(project)).toBe(200)
  } else await engine.ask('deleteIncompleteIngestion', { params: { ingest: body.data[0]!.id } })
  // Cancelling copies nothing more, yet Complete has to be told then too, because the second card
  // had to hold it back.
  await status(project, 'Complete')
  expect(await lying('backup')).toEqual(end === 'resumed' ? ['A.JPG', 'B.JPG'] : ['B.JPG'])
})

test('a backup gets all photographs, even if its shoot leaves the list meanwhile', async () => {
  const names = named(30)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name])))
  await write({ 'disk/x': '', 'disk is slow': '' })
  const { project } = await ingest(onCard(names), { backup_destinations: [`${home}/disk/backup`] })
  // All photographs have arrived in the shoot before it leaves the list, so the backup owes every
  // one of them.
  await ends(project)
  await rm(`${home}/disk is slow`)
  while (!(await lying('disk/backup').catch(() => [])).length) await new Promise(setImmediate)
  await engine.ask('deleteProject', { params: { project } })
  await status(project, 'Complete')
  // The file x lies beside the backup folder and not in it, so the count is exactly 30.
  expect(await lying('disk/backup')).toHaveLength(names.length)
})

test.each(['card goes', 'quick was full, second card', 'quick was full, slow answers, message closed, second card'])(
  'in the end, all photographs are backed up, or the page knows how many are missing (%s)',
  async steps => {
    // The number of steps is taken from the title: "quick was full, second card" gives 2.
    expect((await tryAll(steps.split(', ').length, steps)).wrong).toEqual({})
  },
)

test('a backup continues when the disk of the shoot is back', async () => {
  const names = Array.from({ length: 30 }, (_, at) => `IMG_${at}`)
  await write(Object.fromEntries(names.map(name => [`card/${name}.JPG`, name.repeat(100_000)])))
  await mkdir(`${home}/disk`)
  await mount('disk')
  await flip({ slowness: 20 })
  const { project } = await ingest(
    names.map(name => `card/${name}`),
    { destination: `${home}/disk/shoot`, backup_destinations: [`${home}/backup`] },
  )
  // Five photographs must have arrived, so that the disk goes in the middle of the ingest. The
  // folder may not exist at first.
  while ((await readdir(`${home}/disk/shoot`).catch(() => [])).filter(name => name.endsWith('.JPG')).length < 5)
    await new Promise(setImmediate)
  await rename(`${home}/disk`, `${home}/pulled`)
  await flip({ slowness: 0, drives: [] })
  // Hides the function of the same name above, and returns the whole message instead of its
  // attributes.
  const last = () => engine.heard('ingest_backup_status_changed').findLast(({ data }) => data.id === project)
  await engine.until(() => last()?.data.attributes.status === 'Interrupted')
  await rename(`${home}/pulled`, `${home}/disk`)
  await mount('disk')
  expect(await resume(project)).toBe(200)
  expect(await ends(project)).toMatchObject({ status: 'Complete', assets_processed: names.length })
  // The backup may end after the ingest, so the folder is asked repeatedly. Hidden files count
  // here, so none may be left over. Both sides are sorted as text, which puts IMG_10 before IMG_2.
  await expect
    .poll(async () => (await readdir(`${home}/backup`)).sort())
    .toEqual(names.map(name => `${name}.JPG`).sort())
})
