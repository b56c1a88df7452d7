import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { gunzipSync, gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { archiveLog, formatLogAsLogfmt } from './log.ts'

const circle: Record<string, unknown> = {}
circle.self = circle
const error = Object.assign(new Error('no "disk"'), { stack: 'Error\n  at x' })

test.each<[unknown[], string]>([
  [['Quit confirmed'], 'message="Quit confirmed"'],
  [['[Quit] quit', { exitCode: 0 }], 'message="[Quit] quit" exitCode=0'],
  [[{ a: 1, b: null, c: '' }], 'a=1 b= c=""'],
  [['failed', error], String.raw`message=failed error="no \"disk\"" stack="Error\n  at x"`],
  [['x', 'a=b', 'tab\there', null, undefined], String.raw`message=x data="a=b" data="tab\there" data=`],
  [['path', String.raw`C:\my photos`], String.raw`message=path data="C:\\my photos"`],
  [['x', { circle }, [1, 2]], 'message=x circle=[Circular] data=[1,2]'],
])('%j is written on one line', (data, fields) => {
  const [line] = formatLogAsLogfmt({ date: new Date(0), level: 'info', data })
  expect(line).toBe(`ts=1970-01-01T00:00:00.000Z level=info ${fields}`)
})

test('the eleventh archive replaces the oldest', () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'log-'))
  const file = path.join(folder, 'main.log')
  for (let round = 0; round < 12; round++) {
    writeFileSync(file, `round ${round}`)
    archiveLog({ path: file })
  }
  const contents = readdirSync(folder).map(name => gunzipSync(readFileSync(path.join(folder, name))).toString())
  expect(contents.sort()).toEqual([2, 3, 4, 5, 6, 7, 8, 9, 10, 11].map(round => `round ${round}`).sort())
  expect(readFileSync(`${file}.1.gz`)).toEqual(gzipSync('round 11'))
  rmSync(folder, { recursive: true })
})
