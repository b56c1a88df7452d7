import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'
import { expect, test } from 'vitest'

/** From the roof to the ground. A room knows only those below its line: rooms of one line do not know each other. */
const lines = [
  ['app'],
  ['home', 'panels'],
  ['panels/survey', 'panels/info', 'panels/debug'],
  ['panels/lists', 'panels/closeUps'],
  ['panels/verdicts', 'panels/stacks'],
  ['panels/filters', 'panels/crop', 'panels/files'],
  ['onboarding'],
  ['ship', 'training'],
  ['ingest'],
  ['viewer'],
  ['styles'],
  ['guidance'],
  ['commands'],
  ['analytics'],
  ['filters'],
  ['assessments'],
  ['projects'],
  ['pictures'],
  ['images'],
  ['preferences'],
  ['clients'],
  ['ui'],
  ['core'],
]
/** `panels/crop` before `panels`, which holds only what lies in none of its rooms. */
const rooms = lines.flat().sort((one, other) => other.length - one.length)
const roomOf = (path: string) => rooms.find(room => path.startsWith(`${room}/`))
const lineOf = (path: string) => lines.findIndex(line => line.includes(roomOf(path)!))
/** What the page may know of the main process, which is a house of its own. */
const bridge = ['shell/addresses.ts', 'shell/api.ts', 'shell/channels.ts']

const src = join(import.meta.dirname, '..')
const files = readdirSync(src, { recursive: true, encoding: 'utf8' })
  .map(file => file.replaceAll('\\', '/'))
  .filter(file => /\.tsx?$/.test(file) && !file.includes('.test.') && !file.startsWith('shell/'))

test('each file lies in a room', () => expect(files.filter(file => !roomOf(file))).toEqual([]))

test('what computes stands apart from React, the store and the outside', () => {
  const isOutside =
    /import (?!type )[^']*'(react(-dom|-redux)?'|@reduxjs|node:|[./]+(state|select|workflows)\.ts|.*\/(store|request)\.ts)/
  const models = files.filter(file => /(^|\/)model\//.test(file))
  expect(models.filter(file => isOutside.test(readFileSync(join(src, file), 'utf8')))).toEqual([])
})

test('a room imports only from those below it', () => {
  const isAllowed = (from: string, to: string) =>
    to.startsWith('..') || bridge.includes(to) || roomOf(from) === roomOf(to) || lineOf(from) < lineOf(to)
  const wrong = files.flatMap(file =>
    [...readFileSync(join(src, file), 'utf8').matchAll(/(?:from |import |import\()'(\.[^']+)'/g)]
      .map(([, path]) => normalize(join(dirname(file), path!)).replaceAll('\\', '/'))
      .filter(path => !isAllowed(file, path))
      .map(path => `${file} → ${path}`),
  )
  expect(wrong).toEqual([])
})
