/*
 * Checks the order and filtering of the catalog list with a simulated Spotlight answer and
 * simulated modification times.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { listLightroomCatalogs } from './listCatalogs.ts'

/**
 * The protected catalog has no time here, so reading it fails. It then counts as time 0 and comes
 * after 3 and 1.
 */
const times: Record<string, number> = { '/old.lrcat': 1, '/Été\n2026.lrcat': 3 }
vi.mock('../support/log.ts', () => ({ log: { info() {} } }))
vi.mock('../helpers/helpers.ts', () => ({
  async onDrive(_: string, place: string) {
    if (!times[place]) throw new Error('The folder is protected')
    return new Date(times[place])
  },
  execCommandOnFork: async () => ({
    data: '/old.lrcat\0/protected.lrcat\0/app/sample-v12+.lrcat\0/Été\n2026.lrcat\0',
    error: null,
  }),
}))
afterEach(() => vi.unstubAllGlobals())

test('catalogs from Spotlight are listed latest first, even if one cannot be read', async () => {
  vi.stubGlobal('process', { ...process, platform: 'darwin' })
  expect(await listLightroomCatalogs()).toEqual(['/Été\n2026.lrcat', '/old.lrcat', '/protected.lrcat'])
})
