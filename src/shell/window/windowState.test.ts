import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import type { Bounds } from '../../../platform/runtime/types.ts'
import { getDefaultWindowState } from './windowState.ts'

test.each<[string, Bounds, Bounds]>([
  ['is centred on a large display', box(0, 25, 2560, 1440), box(380, 245, 1800, 1000)],
  ['fills a smaller one', box(0, 0, 1280, 720), box(0, 0, 1280, 720)],
  ['is never too small to work in', box(0, 0, 900, 500), box(0, 0, 1000, 600)],
  ['is on the second display if that is the primary one', box(-1920, 0, 1920, 1080), box(-1860, 40, 1800, 1000)],
])('the first window %s', (_, workArea, expected) => expect(getDefaultWindowState(workArea)).toEqual(expected))

test.each<[string, unknown, Bounds]>([
  ['is used again', box(100, 80, 1200, 700), box(100, 80, 1200, 700)],
  ['is ignored if its display has gone', box(1920, 0, 1200, 700), box(60, 40, 1800, 1000)],
  ['is ignored without a width', box(0, 0, 0, 700), box(60, 40, 1800, 1000)],
  ['is ignored when damaged', { x: 'left' }, box(60, 40, 1800, 1000)],
])('the last place of the window %s', async (_, saved, expected) => {
  const data = mkdtempSync(path.join(os.tmpdir(), 'window-'))
  writeFileSync(path.join(data, 'settings.json'), JSON.stringify({ 'windowState.main': saved }))
  vi.stubEnv('APP_DATA_PATH', data)
  vi.resetModules()
  const { WindowStateManager } = await import('./windowState.ts')
  const display = { bounds: box(0, 0, 1920, 1080), workArea: box(0, 0, 1920, 1080), primary: true }
  expect(new WindowStateManager([display]).getWindowState()).toEqual(expected)
})

function box(x: number, y: number, width: number, height: number): Bounds {
  return { x, y, width, height }
}
