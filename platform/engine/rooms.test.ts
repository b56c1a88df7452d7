import { expect, test } from 'vitest'
import { filesOf, inspect } from '../../test/rooms.ts'

/** The rooms from top to bottom. A room may import only from the lines below it. */
const lines = [
  ['main.ts'],
  ['server'],
  ['answers'],
  ['engine.ts'],
  ['ingest', 'sidecars'],
  ['training'],
  ['catalogs'],
  ['develop'],
  ['scan'],
  ['files'],
  ['prints'],
  ['records'],
  ['drives', 'pictures'],
  ['folders', 'requests'],
  ['analytics.ts', 'crops.ts', 'events.ts', 'log.ts', 'options.ts', 'turns.ts', 'waits.ts'],
  ['contract.ts'],
  ['contract'],
]
const engine = import.meta.dirname
const { withoutRoom, notBelow } = inspect(engine, filesOf(engine), lines)

test('each file belongs to a room', () => expect(withoutRoom).toEqual([]))

test('a room imports only from rooms below it', () => expect(notBelow).toEqual([]))
