import { mkdir, mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { findBrowser, placeProfile } from './browser.ts'

describe.runIf(process.platform === 'linux')('on Ubuntu, where Chromium is a snap', () => {
  let home: string
  let snap: string
  let script: string
  let chrome: string
  beforeEach(async () => {
    home = await mkdtemp(join(tmpdir(), 'browser-'))
    vi.stubEnv('HOME', home)
    snap = join(home, 'chromium')
    script = join(home, 'chromium-browser')
    chrome = join(home, 'google-chrome')
    await mkdir(join(home, 'bin'))
    await writeFile(join(home, 'bin/snap'), '')
    await symlink(join(home, 'bin/snap'), snap)
    await writeFile(script, '#!/bin/sh\nexec /snap/bin/chromium "$@"\n')
    await writeFile(chrome, '#!/bin/sh\nexec /opt/google/chrome/chrome "$@"\n')
  })
  afterEach(async () => {
    vi.unstubAllEnvs()
    await rm(home, { recursive: true })
  })

  test('any other browser is preferred', () => {
    expect(findBrowser([snap, script, chrome])).toBe(chrome)
    expect(findBrowser([join(home, 'missing'), script, snap])).toBe(script)
  })

  test.each([
    ['the same disk', tmpdir()],
    ['another disk', '/dev/shm'],
  ])('the sign-in moves into the folder of the snap and back, from %s', async (_, disk) => {
    const data = await mkdtemp(join(disk, 'data-'))
    const usual = join(data, '.config/page')
    const signIn = (profile: string) => join(profile, 'Default/Cookies')
    const use = async (browser: string, found: string | undefined, left: string) => {
      const profile = await placeProfile(browser, usual)
      expect(await readFile(signIn(profile), 'utf8').catch(() => undefined)).toBe(found)
      await mkdir(join(profile, 'Default'), { recursive: true })
      await writeFile(signIn(profile), left)
      return profile
    }
    expect(await use(chrome, undefined, 'Anna')).toBe(usual)
    expect(await use(script, 'Anna', 'Ben')).toBe(join(home, 'snap/chromium/common', usual))
    expect(await use(snap, 'Ben', 'Cleo')).toBe(join(home, 'snap/chromium/common', usual))
    expect(await use(chrome, 'Cleo', 'Dora')).toBe(usual)
    await rm(usual, { recursive: true }) // as when the photographer clears the data
    await use(snap, undefined, '')
    await rm(data, { recursive: true })
  })
})
