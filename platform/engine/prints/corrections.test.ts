import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { jpegFile } from '../../../test/camera.ts'
import { photograph } from '../../../test/engine.ts'
import { openQuickEngine } from '../../../test/quickEngine.ts'
import { folderContents } from '../scan/recognise.ts'

const BEGINNING = Date.UTC(2026, 4, 16, 13)
const MINUTE = 60_000
/** The minutes in which photographs were taken. */
const wedding = [0, 1, 5, 30, 60, 90]
const timeLapse = [0, 1, 2, 3, 4, 5]

test.each<[string, number[], number, number[], string, boolean]>([
  ['some photographs were also retouched', wedding, 60, [1, 4], '1', true],
  ['all were also retouched', wedding, 60, wedding, '1', true],
  [
    'all of a time lapse were also retouched, and most have the times of others now',
    timeLapse,
    1,
    timeLapse,
    '1',
    true,
  ],
  ["these are the next evening's time lapse", timeLapse, 1440, timeLapse, '1', false],
  ['these are the time lapse that another camera took meanwhile', timeLapse, 2, timeLapse, '2', false],
  ['the same, of cameras without numbers', timeLapse, 2.5, timeLapse, '', false],
])('the clock seems to be corrected: %s', async (_, minutes, correction, savedAnew, serial, areKnown) => {
  const home = await mkdtemp(join(tmpdir(), 'clock-'))
  const { decide, engine, folder, images, look, close } = openQuickEngine(home)
  const shoot = async (some: number[], later: number, serial: string) => {
    for (const [at, minute] of minutes.entries()) {
      const picture = some.includes(minute) ? await photograph() : pictures[at]!
      pictures[at] = picture
      const shot = { capturedAt: BEGINNING + (minute + later) * MINUTE, orientation: 1, camera: 'X', serial, lens: '' }
      await writeFile(join(folder, `${at}.JPG`), jpegFile(picture, shot))
    }
  }
  const pictures: Buffer[] = []
  await shoot(minutes, 0, serial && '1')
  await look(true)
  await decide(['1.JPG'], { hide: true })
  await decide(['4.JPG'], { rating: '5' })
  const before = images()
  await shoot(savedAnew, correction, serial)
  const { id: project } = engine.projects.list()[0]!
  const contents = await folderContents({ database: engine.database.file, project, folder })
  expect(contents).toBe(areKnown ? 'its own' : 'others')
  if (areKnown) await look(true)
  expect(images()).toEqual(before)
  close()
  await rm(home, { recursive: true })
})

test.each<[string, [names: string, firstMinute: number, count: number][], string, string]>([
  ['it was exported again and begins earlier', [['', -2, 8]], '3', '6'],
  [
    'its clock was set back, and exports in another folder tell the former times',
    [
      ['', -1, 6],
      ['Web/', 0, 6],
    ],
    '1',
    '4',
  ],
  [
    'its clock was set forward, and a second camera has a photograph of its former first minute',
    [
      ['', 1, 6],
      ['B', 0, 1],
    ],
    '1',
    '4',
  ],
])('a time lapse keeps its stars: %s', async (_, series, rejected, rated) => {
  const home = await mkdtemp(join(tmpdir(), 'lapse-'))
  const { decide, folder, images, look, close } = openQuickEngine(home)
  await mkdir(join(folder, 'Web'))
  const save = async (names: string, firstMinute: number, count: number) => {
    for (let at = 0; at < count; at++) {
      const capturedAt = BEGINNING + (firstMinute + at) * MINUTE
      const shot = { capturedAt, orientation: 1, camera: 'X', serial: '1', lens: '' }
      await writeFile(join(folder, `${names}${at}.JPG`), jpegFile(await photograph(), shot))
    }
  }
  await save('', 0, 6)
  await look(true)
  await decide(['1.JPG'], { hide: true })
  await decide(['4.JPG'], { rating: '5' })
  for (const [names, firstMinute, count] of series) await save(names, firstMinute, count)
  await look(true)
  const decided = images().filter(({ hide, rating }) => hide || rating)
  expect(decided.map(({ path, hide }) => [path, !!hide])).toEqual([
    [rejected, true],
    [rated, false],
  ])
  close()
  await rm(home, { recursive: true })
})
