import { mkdirSync, mkdtempSync, rmSync, statSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { closeDataFolders, getAppDataPath } from './paths.ts'

const home = mkdtempSync(path.join(os.tmpdir(), 'tessary-home-'))
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

test.runIf(process.platform === 'linux')(
  'no other user can enter the data folder, even one from an earlier version',
  () => {
    vi.stubEnv('APP_DATA_PATH', '')
    vi.stubEnv('XDG_CONFIG_HOME', home)
    mkdirSync(getAppDataPath(), { mode: 0o755 })
    closeDataFolders()
    expect(statSync(getAppDataPath()).mode & 0o777).toBe(0o700)
  },
)
