import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'
import { expect, test } from 'vitest'

/** From the roof to the ground. Rooms of one floor may know each other. */
const floors = [
  ['app'],
  ['home'],
  ['panels', 'viewer', 'guidance', 'styles', 'ship', 'ingest', 'training'],
  ['commands'],
  ['analytics'],
  ['filters'],
  ['assessments'],
  ['projects'],
  ['images'],
  ['preferences'],
  ['clients'],
  ['ui'],
  ['core'],
]
/** What the page may know of the main process. */
const bridge = ['shell/addresses.ts', 'shell/api.ts', 'shell/channels.ts']

test('a room imports only from those below it', () => {
  const src = join(import.meta.dirname, '..')
  const floorOf = (file: string) => floors.findIndex(rooms => rooms.includes(file.split(/[\\/]/)[0]!))
  const upwards = readdirSync(src, { recursive: true, encoding: 'utf8' })
    .filter(file => /\.tsx?$/.test(file) && !file.includes('.test.') && floorOf(file) >= 0)
    .flatMap(file =>
      [...readFileSync(join(src, file), 'utf8').matchAll(/(?:from |import\()'(\.[^']+)'/g)]
        .map(([, path]) => normalize(join(dirname(file), path!)).replaceAll('\\', '/'))
        .filter(path => !path.startsWith('..') && !bridge.includes(path) && floorOf(path) < floorOf(file))
        .map(path => `${file} → ${path}`),
    )
  expect(upwards).toEqual([])
})
