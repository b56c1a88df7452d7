import { expect, test } from 'vitest'
import { pack, unpack } from './wire.ts'

test('times, errors and missing values arrive unchanged', () => {
  const error = Object.assign(new TypeError('no'), { code: 'ENOENT' })
  const sent = [undefined, null, new Date(5), { at: new Date(6), none: undefined, list: [undefined, 'ü\0'] }, error]
  const arrived = unpack(pack(sent)) as typeof sent
  expect(arrived).toEqual(sent)
  expect(arrived[4]).toMatchObject({ name: 'TypeError', message: 'no', code: 'ENOENT', stack: error.stack })
})
