import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { answerFromFolder } from './pageFiles.ts'

const home = mkdtempSync(path.join(os.tmpdir(), 'page-'))
const folder = path.join(home, 'page')
mkdirSync(folder)
writeFileSync(path.join(home, 'secret.txt'), 'secret')
writeFileSync(path.join(folder, 'a film.mp4'), '0123456789')
afterAll(() => rmSync(home, { recursive: true }))

test.each([
  ['/a%20film.mp4', undefined, 200, '0123456789'],
  ['/a%20film.mp4', 'bytes=7-', 206, '789'],
  ['/a%20film.mp4', 'bytes=2-4', 206, '234'],
  ['/missing.js', undefined, 404, ''],
  ['/..%2Fsecret.txt', undefined, 404, ''],
  ['/', undefined, 404, ''],
])('%s, %s: %i %s', async (address, range, status, content) => {
  const answer = await answerFromFolder(folder, `http://tessary.localhost${address}`, range)
  expect([answer.status, answer.body.toString()]).toEqual([status, content])
})
