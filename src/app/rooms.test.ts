import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { filesOf, inspect } from '../../test/rooms.ts'

/** The rooms from top to bottom. */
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
  // The parts of the main process that the page may use.
  ['shell/addresses.ts', 'shell/api.ts', 'shell/channels.ts'],
]

const src = join(import.meta.dirname, '..')
const files = filesOf(src).filter(file => !file.startsWith('shell/'))
const { withoutRoom, notBelow } = inspect(src, files, lines)

test('every file belongs to a room', () => expect(withoutRoom).toEqual([]))

test('models do not use React, the store or I/O', () => {
  const isOutside =
    /import (?!type )[^']*'(react(-dom|-redux)?'|@reduxjs|node:|[./]+(state|select|workflows)\.ts|.*\/(store|request)\.ts)/
  const models = files.filter(file => /(^|\/)model\//.test(file))
  expect(models.filter(file => isOutside.test(readFileSync(join(src, file), 'utf8')))).toEqual([])
})

test('a room imports only from rooms below it', () => expect(notBelow).toEqual([]))
