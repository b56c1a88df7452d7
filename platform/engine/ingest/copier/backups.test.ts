/*
 * Runs real backups in a temporary home folder and checks both the reported states and what then
 * lies on the disk. Each run starts with beginBackup, which makes the folder and drops the cached
 * listings, and backUpShot then copies one photograph at a time or many at once. Those listings
 * and the claims on names are module state shared between the tests, so the cases differ by their
 * folders. The last test first brings its files in through copyShot, because the backup compares
 * them with what was recorded then.
 */
import { randomBytes } from 'node:crypto'
import { mkdir, mkdtemp, readdir, readFile, rename, rm, stat, symlink, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { cameraFiles } from '../../../../test/cameraFiles.ts'
import { photograph } from '../../../../test/engine.ts'
import { backUpShot, beginBackup } from './backups.ts'
import { copyShot } from './shots.ts'
import { hashOnDisk } from './verified.ts'

let home: string
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'backups-'))
  await mkdir(`${home}/backup`)
})
afterEach(() => rm(home, { recursive: true }))

async function backUp(shoot: string, name: string, drive?: number): Promise<string> {
  const from = `${home}/${shoot}/${name}`
  await mkdir(`${home}/${shoot}`, { recursive: true })
  await writeFile(`${from}.JPG`, `${shoot} ${name}`)
  const { size, mtimeMs: written } = await stat(`${from}.JPG`)
  // The hash serves twice: claim recognises an earlier copy by its size and hash, and a copy of an
  // unedited file has to match it.
  const files = [{ type: 'JPG', size, written, hash: await hashOnDisk(`${from}.JPG`) }]
  const folder = `${home}/backup`
  // Without a given drive, the folder's present one is taken, so the check in backUpShot passes.
  const to = { folder, drive: drive ?? (await stat(folder)).dev }
  return (await backUpShot({ ...to, from, prints: [], path: name, files })).state
}
/**
 * Compares contents rather than names, since which shoot gets a plain name and which a numbered
 * one depends on timing.
 */
async function lying(): Promise<string[]> {
  const names = await readdir(`${home}/backup`)
  return (await Promise.all(names.map(name => readFile(`${home}/backup/${name}`, 'utf8')))).sort()
}

test('two shoots with the same names lose nothing in one backup folder, even if another computer writes there', async () => {
  const names = Array.from({ length: 30 }, (_, at) => `IMG_${at}`)
  await beginBackup(`${home}/backup`)
  // This photograph comes again below and must be recognised, not stored twice: 30 + 30 contents
  // and the foreign one make 61 files.
  await backUp('one', 'IMG_0')
  await writeFile(`${home}/backup/IMG_7.JPG`, '') // left by a copy whose drive went
  await utimes(`${home}/backup/IMG_7.JPG`, 0, 0)
  await beginBackup(`${home}/backup`)
  await writeFile(`${home}/backup/IMG_29.JPG`, 'of another computer')
  const first = names.map(name => backUp('one', name))
  await first[5]
  // Clears the listings while other copies may still be running; their claims on names have to
  // survive this.
  await beginBackup(`${home}/backup`)
  const all = await Promise.all([...first, ...names.map(name => backUp('other', name))])
  expect(new Set(all)).toEqual(new Set(['copied']))
  const expected = ['one', 'other'].flatMap(shoot => names.map(name => `${shoot} ${name}`))
  expect(await lying()).toEqual([...expected, 'of another computer'].sort())
})

test.runIf(process.platform === 'linux')(
  'where another drive has taken the place of the first, a copy that began there stops, though others begin',
  async () => {
    // A memory file system on Linux, so its device number differs from that of the temporary
    // folder.
    const other = await mkdtemp('/dev/shm/backups-')
    const first = await beginBackup(`${home}/backup`)
    await rename(`${home}/backup`, `${home}/pulled`)
    await symlink(other, `${home}/backup`)
    const second = await beginBackup(`${home}/backup`)
    // The path is the same for both, so the drive number remembered by each run has to tell them
    // apart.
    expect([await backUp('one', 'A', first), await backUp('other', 'B', second)]).toEqual(['stopped', 'copied'])
    expect(await readdir(other)).toEqual(['B.JPG'])
    // It lies outside home, where afterEach removes just the link to it.
    await rm(other, { recursive: true })
  },
)

test('a RAW file that was damaged in the shoot is not backed up, but its JPEG and edited or renamed files are, and one damaged in the backup is again', async () => {
  const sensor = randomBytes(600_000)
  // Zeroes the sensor data from `end` on: 400,000 spoils the last 200,000 bytes, while the default
  // spoils none. Buffer.from copies, so `sensor` stays whole.
  const rawFile = (preview: number, end = sensor.length) =>
    cameraFiles.NEF!(Buffer.from(sensor).fill(0, end), Buffer.alloc(5000, preview))
  await mkdir(`${home}/card`)
  await mkdir(`${home}/shoot`)
  await writeFile(`${home}/card/A.NEF`, rawFile(1))
  await writeFile(`${home}/card/A.JPG`, await photograph())
  const planned = ['NEF', 'JPG'].map(async type => {
    const { size, mtimeMs: written } = await stat(`${home}/card/A.${type}`)
    return { type, size, written }
  })
  const files = await Promise.all(planned)
  const copied = await copyShot({ source: `${home}/card`, destination: `${home}/shoot`, path: 'A', target: 'A', files })
  // Matches by index, so `files` must keep its order. If the copy had failed, spreading false
  // would add nothing.
  const arrived = files.map((file, at) => ({ ...file, ...(copied.state === 'copied' && copied.lying[at]) }))
  const { atime, mtime } = await stat(`${home}/shoot/A.NEF`)
  const place = `${home}/shoot/A`
  const backUpAs = async (name: string, file: Buffer, time = mtime, files = arrived, from = place) => {
    await writeFile(`${home}/shoot/A.NEF`, file)
    // Puts the old time back, so that by default the time doesn't give the rewriting away.
    await utimes(`${home}/shoot/A.NEF`, atime, time)
    const folder = `${home}/backup/${name}`
    const drive = (await beginBackup(folder))!
    const { state } = await backUpShot({ folder, drive, from, place, prints: [], path: 'A', files })
    return [state, ...(await readdir(folder)).sort()]
  }
  // The NEF comes first and fails, yet the loop goes on to the JPEG before the error is thrown.
  expect(await backUpAs('damaged', rawFile(1, 400_000))).toEqual(['failed', 'A.JPG'])
  expect(await backUpAs('damaged, with a new time', rawFile(1, 400_000), new Date())).toEqual(['failed', 'A.JPG'])
  // A changed preview with whole sensor data counts as an edit, so the hash from the card no
  // longer has to match.
  expect(await backUpAs('written into', rawFile(2))).toEqual(['copied', 'A.JPG', 'A.NEF'])

  await writeFile(`${home}/backup/written into/A.NEF`, rawFile(2, 400_000)) // on a failing disk
  const again = arrived.map(file => ({ ...file, wasThere: true }))
  const whole = ['copied', 'A.JPG', 'A.NEF', 'A_1.JPG', 'A_1.NEF']
  // The damaged RAW file decides that A isn't a copy, so both files go to A_1 and nothing is
  // overwritten.
  expect(await backUpAs('written into', rawFile(2), mtime, again)).toEqual(whole)

  for (const { type } of files) await rename(`${place}.${type}`, `${home}/shoot/B.${type}`)
  const ofItsBurst = cameraFiles.NEF!(randomBytes(sensor.length), Buffer.alloc(5000, 1)) // has its name by now
  // `place` still points to A, where backUpAs writes the other photograph. Its print doesn't fit,
  // so the files are read from B but stored as A.
  const renamed = await backUpAs('renamed', ofItsBurst, mtime, arrived, `${home}/shoot/B`)
  expect(renamed).toEqual(['copied', 'A.JPG', 'A.NEF'])
})
