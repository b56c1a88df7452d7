import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { registerScheme } from './scheme.ts'

let home: string
beforeEach(() => {
  home = mkdtempSync(path.join(os.tmpdir(), 'scheme-'))
  const ownFolders = { HOME: home, XDG_DATA_HOME: `${home}/data`, XDG_CONFIG_HOME: `${home}/config` }
  const plainDesktop = { DISPLAY: ':99', XDG_CURRENT_DESKTOP: undefined, DESKTOP_SESSION: undefined }
  for (const [name, value] of Object.entries({ ...ownFolders, ...plainDesktop })) vi.stubEnv(name, value)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

test.runIf(process.platform === 'linux').each(['program', `it's "my" program`])(
  'a desktop without special rules starts the program in the folder %j with a link',
  async folder => {
    const program = path.join(home, folder, 'start.mjs')
    mkdirSync(path.dirname(program))
    writeFileSync(
      program,
      `import fs from 'node:fs'; fs.writeFileSync('${home}/heard', process.argv.slice(2).join('|'))`,
    )
    await registerScheme('orvelletessary', [process.execPath, program])
    execFileSync('xdg-open', ['orvelletessary://auth?token=a%20b&c'])
    expect(readFileSync(`${home}/heard`, 'utf8')).toBe('orvelletessary://auth?token=a%20b&c')
  },
)

test.runIf(process.platform === 'linux')('the list that browsers use keeps the entries of other programs', async () => {
  const list = `${home}/data/applications/mimeinfo.cache`
  mkdirSync(path.dirname(list), { recursive: true })
  writeFileSync(list, '[MIME Cache]\nimage/png=viewer.desktop;\n')
  for (let start = 0; start < 2; start++) await registerScheme('orvelletessary', ['tessary'])
  const own = 'x-scheme-handler/orvelletessary=orvelletessary-links.desktop;'
  expect(readFileSync(list, 'utf8')).toBe(`[MIME Cache]\n${own}\nimage/png=viewer.desktop;\n`)
})

test.runIf(process.platform === 'linux')(
  'desktops find an icon by the class that browsers give the window',
  async () => {
    await registerScheme('orvelletessary', ['tessary'])
    const entry = readFileSync(`${home}/data/applications/chrome-_Orvelle_Tessary,-Default.desktop`, 'utf8')
    expect(existsSync(/^Icon=(.*)$/m.exec(entry)![1]!)).toBe(true)
  },
)
