import { randomBytes } from 'node:crypto'
import { copyFile, cp, mkdir, mkdtemp, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { cameraFiles } from '../../../test/cameraFiles.ts'
import { photograph, startEngine } from '../../../test/engine.ts'
import { MarkedShoot, randomFrom, withMetadata } from '../../../test/markedShoot.ts'
import { openQuickEngine } from '../../../test/quickEngine.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { exiftool } from '../pictures/read/exiftool.ts'
import { Database } from '../records/database.ts'
import type { ImageRow } from '../records/images.ts'
import { discoverMore } from './discover.ts'
import { readImages } from './readFiles.ts'
import { readShots } from './shots.ts'
import type { Scan } from './stage.ts'

test('a RAW file does not get the print of a JPEG that replaces its own after the folder was listed', async () => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const path = join(home, 'shoot')
  await mkdir(path)
  for (const name of ['A.JPG', 'A.DNG', 'B.JPG', 'B.DNG'])
    await writeFile(join(path, name), await photograph({ width: 300, height: 200 }))
  const database = new Database(join(home, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  const tasks = { readCaptureTimes, readShots }
  const scan = {
    engine: {
      database,
      workshop: { beside: (task: keyof typeof tasks, given: never) => tasks[task](given) },
      events: { send() {} },
      previews: { forget() {} },
    },
    project: { id: 'shoot', attributes: { path } },
    signal: new AbortController().signal,
  } as unknown as Scan
  const printsOfA = async () => {
    const ids = database.all<{ id: string }>('select id from images').map(({ id }) => id)
    await readImages(scan, ids)
    return database.all("select print from prints, images on images.id = image where path = 'A'")
  }
  await discoverMore(scan)
  const prints = await printsOfA()
  await rename(join(path, 'B.JPG'), join(path, 'A.JPG'))
  expect(await printsOfA()).toEqual(prints)
  database.close()
  await rm(home, { recursive: true })
})

const capturedAt = Date.UTC(2026, 4, 16, 13)
const stampOf = (print: string) => JSON.stringify({ JPG: [9, 9, 9, print, 9] })

test.each([
  ['does not get the stars of another one that has just taken its name', 'B', null],
  ['gets the stars that another program has written for it', 'A', 5],
])('a photograph %s', async (_, print, rating) => {
  const path = await mkdtemp(join(tmpdir(), 'read-'))
  const database = new Database(join(path, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  for (const id of ['A', 'B']) {
    const columns = 'id, project, path, types, stamp, captured_at'
    const values = [id, id, stampOf(id), capturedAt + 20] // many programs leave out the fractions of the second
    database.run(`insert into images (${columns}) values (?, 'shoot', ?, '["JPG"]', ?, ?)`, ...values)
  }
  const told = {
    id: 'A',
    notes: { JPG: { size: 8, mtimeMs: 8, ctimeMs: 8, print, rest: 9 } },
    shot: {},
    source: {},
    capturedAt,
    reading: { own: {}, side: { rating: 5 } },
    written: { own: 8, side: 8 },
  }
  const engine = { database, events: { send() {} }, workshop: { beside: async () => [told] } }
  await readImages({ engine, project: { id: 'shoot', attributes: { path } } } as unknown as Scan, ['A'])
  const columns = 'rating, captured_at'
  expect(database.get(`select ${columns} from images where id = 'A'`)).toEqual({ rating, captured_at: capturedAt + 20 })
  database.close()
  await rm(path, { recursive: true })
})

test.each<[string, (shoot: string) => Promise<void>, [path: string, rating: number | null, hide: number | null][]]>([
  [
    'their folder was renamed',
    shoot => rename(join(shoot, 'First'), join(shoot, 'Church')),
    [
      ['Church/A', null, 1],
      ['Church/B', 5, null],
      ['Church/C', null, null],
    ],
  ],
  [
    'each got the name of the next',
    async shoot => {
      for (const [from, to] of ['CD', 'BC', 'AB'])
        await rename(join(shoot, `First/${from}.JPG`), join(shoot, `First/${to}.JPG`))
    },
    [
      ['First/B', null, 1],
      ['First/C', 5, null],
      ['First/D', null, null],
    ],
  ],
  [
    'one was deleted, one renamed, and a second card copied',
    async shoot => {
      await rm(join(shoot, 'First/A.JPG'))
      await rename(join(shoot, 'First/B.JPG'), join(shoot, 'First/Smith.JPG'))
      await cp(join(shoot, '../next'), join(shoot, 'Second'), { recursive: true })
    },
    [
      ['First/C', null, null],
      ['First/Smith', 5, null],
      ['Second/A', null, null],
      ['Second/B', null, null],
      ['Second/C', null, null],
    ],
  ],
  [
    'their card was exchanged for one with the same names',
    async shoot => {
      await rename(join(shoot, 'First'), join(shoot, '../away'))
      await rename(join(shoot, '../next'), join(shoot, 'First'))
    },
    [],
  ],
])(
  'photographs that were not read yet keep their stars and rejects, and no others get them, after %s',
  async (_, happens, expected) => {
    const home = await mkdtemp(join(tmpdir(), 'read-'))
    const { engine, folder, decide, look, images, close } = openQuickEngine(home)
    for (const [card, width] of [
      ['next', 192],
      ['shoot/First', 96],
    ] as const) {
      await mkdir(join(home, card))
      for (const name of ['A', 'B', 'C']) {
        await writeFile(join(home, card, `${name}.JPG`), await photograph({ width })) // two cards differ in their sizes
        await utimes(join(home, card, `${name}.JPG`), 1, 1) // a burst, as copied from a card
      }
    }
    engine.workshop.firstScreen = async () => {
      engine.workshop.firstScreen = async () => {}
      await decide(['First/A.JPG'], { hide: true })
      await decide(['First/B.JPG'], { rating: '5' })
      await expect.poll(() => engine.database.get('select 1 from images where stamp is null')).toBeUndefined()
      await happens(folder)
    }
    await look(true)
    await look(true)
    const shown = engine.projects.list()[0]!.attributes.available ? images() : [] // its folder may hold the next shoot
    expect(shown.map(({ path, rating, hide }) => [path, rating, hide])).toEqual(expected)
    close()
    await rm(home, { recursive: true })
  },
)

test('photographs on a card are read at once, although it may number its files anew at any time', async () => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const { engine, folder, look, close } = openQuickEngine(home)
  const later = new Date(Date.now() + 86_400_000) // as on a card, nothing tells when the file was last changed
  const write = async (file: string, picture: Buffer) => {
    await writeFile(file, picture)
    await utimes(file, later, later)
  }
  const picture = await photograph()
  await write(join(folder, 'A.JPG'), picture)
  engine.workshop.firstScreen = async () => {
    await expect.poll(() => engine.database.get('select 1 from images where stamp is null')).toBeUndefined()
    await write(join(home, 'anew'), picture)
    await rename(join(home, 'anew'), join(folder, 'A.JPG'))
  }
  await look(true)
  expect(engine.database.get('select 1 from images where source is null')).toBeUndefined()
  close()
  await rm(home, { recursive: true })
})

test('stars that another program has given in a copy of the folder stay when the first folder is chosen again', async () => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const engine = openQuickEngine(home)
  const { folder, images } = engine
  const jpeg = await photograph()
  await writeFile(join(folder, 'A.JPG'), jpeg)
  await engine.look(true)
  await engine.decide(['A.JPG'], { rating: '5' })
  const copy = join(home, 'copy')
  await mkdir(copy)
  await writeFile(join(copy, 'A.JPG'), withMetadata(jpeg, { rating: '2' }))
  const later = new Date(Date.now() + 1000) // the disk's own time may lag behind that of the decision
  await utimes(join(copy, 'A.JPG'), later, later)
  await engine.choose(copy)
  expect(images()).toMatchObject([{ rating: 2 }])
  await engine.choose(folder)
  expect(images()).toMatchObject([{ rating: 2 }])
  engine.close()
  await rm(home, { recursive: true })
})

test('a photograph keeps its crop when its RAW file takes the place of its JPEG, which has another size', async () => {
  const engine = await startEngine()
  const shoot = new MarkedShoot(engine, randomFrom(1))
  await shoot.shoot({ count: 1, types: ['JPG', 'DNG'], isFramed: true })
  const [jpeg, raw] = ['JPG', 'DNG'].map(type => join(shoot.folder, `IMG_0001.${type}`))
  await rename(raw!, join(engine.home, 'raw'))
  await shoot.open()
  const [image] = await engine.images(shoot.project)
  await shoot.decide(image!, { crop: '0.5' })
  await rm(jpeg!)
  await rename(join(engine.home, 'raw'), raw!)
  await shoot.refresh()
  const [now] = await engine.images(shoot.project)
  expect(now!.attributes).toMatchObject({ file_types: ['DNG'], crop: { left: 0.5 } })
  await engine.end()
})

const shot = { capturedAt, orientation: 1, camera: 'Camera', serial: '1', lens: '', program: 'Camera 1.0' }
const whole = { width: 600, height: 400 }
const square = { width: 900, height: 900 }

test('files of two cameras with the same name become two images, also if the page asks for their metadata during the scan', async () => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const { engine, folder, look, images, close } = openQuickEngine(home)
  await writeFile(join(folder, 'A.NEF'), rawFile(await photograph(), shot))
  await writeFile(join(folder, 'A.JPG'), jpegFile(await photograph(), { ...shot, camera: 'Phone', capturedAt: 1 }))
  let asked: Promise<void> | undefined
  engine.workshop.firstScreen = async () => {
    const ids = images().map(({ id }) => id)
    asked = readImages({ engine, project: engine.projects.list()[0]! }, ids)
  }
  await look(true)
  await asked
  expect(images().map(({ types }) => types)).toEqual(expect.arrayContaining(['["JPG"]', '["NEF"]']))
  expect(images()).toHaveLength(2)
  close()
  await rm(home, { recursive: true })
})

test('a RAW file keeps its crop and its time when its JPEG is exported again, and when it was away', async () => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const { engine, folder, decide, look, close } = openQuickEngine(home)
  const [raw, aside] = [join(folder, 'A.NEF'), join(home, 'aside')]
  await writeFile(raw, rawFile(await photograph(whole), shot))
  await look(true)
  const corrected = Date.UTC(2026, 6, 1)
  const capture_time = '2026-07-01T00:00:00.00+00:00'
  await decide(['A.NEF'], { crop: { left: 0.1, top: 0, right: 1, bottom: 1, angle: 0 }, capture_time })
  const exportJpeg = async (size: typeof whole) =>
    writeFile(join(folder, 'A.JPG'), jpegFile(await photograph(size), { ...shot, capturedAt: corrected }))
  const steps = [
    () => exportJpeg(whole),
    () => exportJpeg({ width: 900, height: 600 }),
    () => rename(raw, aside),
    () => rename(aside, raw),
  ]
  for (const step of steps) {
    await step()
    await look(true)
    const sql = "select crop ->> '$.left' as left, coalesce(taken, capture_time) as taken from images where gone = 0"
    expect(engine.database.all(sql)).toEqual([{ left: 0.1, taken: capture_time }])
  }
  close()
  await rm(home, { recursive: true })
})

test.each<[file: string, steps: [rejected: string[], hide: number][]]>([
  [
    'A.NEF',
    [
      [['A.JPG'], 0],
      [['A.JPG', 'A.xmp'], 1],
      [['A.JPG'], 0],
    ],
  ],
  [
    'A.DNG',
    [
      [['A.JPG'], 0],
      [['A.JPG', 'A.DNG'], 1],
      [['A.JPG'], 0],
      [['A.DNG'], 1],
    ],
  ],
  [
    'A.HEIC',
    [
      [['A.JPG'], 0],
      [['A.JPG', 'A.HEIC'], 1],
      [['A.HEIC'], 0],
    ],
  ],
])('%s is no reject if another program has rejected only its JPEG', async (original, steps) => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const { folder, look, images, close } = openQuickEngine(home)
  const picture = await photograph(whole)
  if (original === 'A.HEIC')
    await copyFile(join(import.meta.dirname, '../../../test/photographs/phone.heic'), join(folder, original))
  else await writeFile(join(folder, original), rawFile(picture, shot))
  await writeFile(join(folder, 'A.JPG'), jpegFile(picture, shot))
  let before: string[] = []
  for (const [rejected, hide] of steps) {
    for (const file of new Set(rejected).symmetricDifference(new Set(before))) {
      const rating = `-XMP:Rating=${rejected.includes(file) ? -1 : 0}`
      await exiftool(['-q', '-m', '-overwrite_original', rating, join(folder, file)])
    }
    before = rejected
    await look(true)
    expect([rejected, images()[0]!.hide ?? 0]).toEqual([rejected, hide])
  }
  close()
  await rm(home, { recursive: true })
})

test.each([
  ['is kept', false, null],
  ['is rejected if its side file says so, too', true, 1],
])('a RAW file that arrives after its rejected JPEG, goes and comes back %s', async (_, isRejected, hide) => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const { folder, look, images, close } = openQuickEngine(home)
  const [raw, aside] = [join(folder, 'A.NEF'), join(home, 'aside')]
  await writeFile(join(folder, 'A.JPG'), withMetadata(jpegFile(await photograph(whole), shot), { rating: '-1' }))
  if (isRejected) await exiftool(['-XMP:Rating=-1', join(folder, 'A.xmp')])
  await look(true)
  expect(images()).toMatchObject([{ hide: 1 }])
  await writeFile(aside, rawFile(await photograph(whole), shot))
  for (const [from, to] of [
    [aside, raw],
    [raw, aside],
    [aside, raw],
  ] as const) {
    await rename(from, to)
    await look(true)
    expect(images()).toMatchObject([{ hide }])
  }
  close()
  await rm(home, { recursive: true })
})

test.each<[what: string, steps: [flagged: string, flag: number, gone: string][], hide: number, tagged: number]>([
  ['the JPEG is a reject whose RAW file is deleted meanwhile', [['A.JPG', -1, 'A.DNG']], 1, 0],
  ['the RAW file is a pick whose JPEG is deleted meanwhile', [['A.DNG', 1, 'A.JPG']], 0, 1],
  [
    'the RAW file is a reject if its rejected JPEG is deleted, and it is rejected, too',
    [
      ['A.JPG', -1, ''],
      ['A.DNG', -1, 'A.JPG'],
    ],
    1,
    0,
  ],
])('of a pair that another program flags, %s', async (_, steps, hide, tagged) => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const { folder, look, engine, close } = openQuickEngine(home)
  const picture = await photograph(whole)
  await writeFile(join(folder, 'A.DNG'), rawFile(picture, shot))
  await writeFile(join(folder, 'A.JPG'), jpegFile(picture, shot))
  await look(true)
  for (const [flagged, flag, gone] of steps) {
    await exiftool(['-q', '-m', '-overwrite_original', `-XMP-xmpDM:Pick=${flag}`, join(folder, flagged)])
    if (gone) await rm(join(folder, gone))
    await look(true)
  }
  const sql = 'select coalesce(hide, 0) as hide, coalesce(tagged, 0) as tagged from images where gone = 0'
  expect(engine.database.all(sql)).toEqual([{ hide, tagged }])
  close()
  await rm(home, { recursive: true })
})

test.each([
  ['the square JPEG of a camera that puts only a smaller picture into the RAW file', 'JPG', square, shot.program],
  ['the RAW file beside a square export', 'NEF', square, 'Editor'],
  ["the camera's JPEG after somebody has turned it to landscape", 'JPG', whole, shot.program],
  ['the RAW file beside an export that shows a part in landscape', 'NEF', whole, 'Editor'],
])('of a portrait with two files, this one is shown: %s', async (_, shown, size, program) => {
  const folder = await mkdtemp(join(tmpdir(), 'read-'))
  const files = ['JPG', 'NEF'].map(type => ({ type, path: join(folder, `A.${type}`) }))
  await writeFile(files[0]!.path, jpegFile(await photograph(size), { ...shot, program }))
  await writeFile(files[1]!.path, rawFile(await photograph(whole), { ...shot, orientation: 6 }))
  const [read] = await readShots([{ id: 'A', files, notes: null }])
  expect(read!.source.type).toBe(shown)
  await rm(folder, { recursive: true })
})

test('a HEIC file is shown with its crop instead of an export that was cropped, and the export is not cropped again', async () => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const { engine, folder, decide, look, close } = openQuickEngine(home)
  const [heic, jpeg, aside] = [join(folder, 'A.HEIC'), join(folder, 'A.JPG'), join(home, 'aside')]
  await copyFile(join(import.meta.dirname, '../../../test/photographs/phone.heic'), heic)
  await look(true)
  await decide(['A.HEIC'], { crop: { left: 0.1, top: 0, right: 1, bottom: 1, angle: 0 } })
  const steps: [() => Promise<void>, shown: string, left: number | null][] = [
    [async () => writeFile(jpeg, await photograph(square)), 'HEIC', 0.1],
    [() => rename(heic, aside), 'JPG', null],
    [() => rename(aside, heic), 'HEIC', 0.1],
    [async () => writeFile(jpeg, await photograph({ width: 427, height: 640 })), 'JPG', 0.1], // phones store portraits lying, exports are upright
  ]
  for (const [step, shown, left] of steps) {
    await step()
    await look(true)
    const sql = "select source ->> '$.type' as shown, crop ->> '$.left' as left from images where gone = 0"
    expect(engine.database.all(sql)).toEqual([{ shown, left }])
  }
  close()
  await rm(home, { recursive: true })
})

test.each([
  ['its file is as before', false],
  ['another program has written into its file', true],
])(
  'a photograph that was known by the size of its sensor data gets its own, and keeps its crop: %s',
  async (_, isWritten) => {
    const home = await mkdtemp(join(tmpdir(), 'read-'))
    const before = openQuickEngine(home)
    const file = join(before.folder, 'A.ARW')
    await writeFile(file, cameraFiles.ARW!(randomBytes(20_000), await photograph()))
    await before.look(true)
    const crop = { left: 0.2, top: 0.1, right: 0.8, bottom: 0.9, angle: 0 }
    await before.decide(['A.ARW'], { crop })
    const findings = { width: 2048, height: 1368, originalWidth: 7168, originalHeight: 5120 }
    const { database } = before.engine
    database.run(
      `update images set findings = ?, source = json_set(source, '$.width', 7168, '$.height', 5120),
      shot = json_set(shot, '$.raw_width', 7168, '$.raw_height', 5120)`,
      JSON.stringify(findings),
    )
    database.run('pragma user_version = 1')
    before.close()
    if (isWritten) await exiftool(['-overwrite_original', '-Rating=4', file])

    const now = openQuickEngine(home)
    await now.look(false)
    const image = now.engine.database.get<ImageRow>('select * from images')!
    expect(JSON.parse(image.crop!)).toEqual(crop)
    expect(JSON.parse(image.shot!)).toMatchObject({ raw_width: 7008, raw_height: 4672 })
    if (!isWritten) {
      expect(JSON.parse(image.findings!)).toMatchObject({ originalWidth: 7008, originalHeight: 4672 })
      expect(image.picture).toBe(1) // pages load it again
    }
    now.close()
    await rm(home, { recursive: true })
  },
)
