import { once } from 'node:events'
import { chmodSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findFreePort } from '../../../test/freePort.ts'

process.env.QUORRIN_PORT = String(await findFreePort())
process.env.APP_DATA_PATH = mkdtempSync(path.join(os.tmpdir(), 'engine-'))
process.env.ARTIFACTS_AUTH_TOKEN = 'very-secret'
const { QuorrinManager } = await import('./engine.ts')
const { logFile } = await import('../support/log.ts')
vi.spyOn(console, 'error').mockImplementation(() => {})

test.skipIf(process.platform === 'win32')(
  'the sixth exit in one run is reported, and the engine is not started again',
  async () => {
    const starts = path.join(process.env.APP_DATA_PATH!, 'starts')
    const { manager, crashes } = supervise(`echo "$ARTIFACTS_AUTH_TOKEN" >> '${starts}'`)
    void manager.start()
    await expect.poll(() => crashes).toEqual([5])
    expect(readFileSync(starts, 'utf8')).toBe('very-secret\n'.repeat(6))
    await manager.stop()
    const log = readFileSync(logFile, 'utf8')
    expect(log).toContain('<redacted>')
    expect(log).not.toContain('very-secret')
  },
)

test.skipIf(process.platform === 'win32')('exits that are far apart are not counted together', async () => {
  const end = path.join(process.env.APP_DATA_PATH!, 'end')
  const { manager, crashes } = supervise(`echo started; until [ -e '${end}' ]; do sleep 0.01; done; rm '${end}'`)
  manager.provenAfter = 40
  manager.retryCount = manager.retryMax
  await manager.start()
  await new Promise(resolve => setTimeout(resolve, manager.provenAfter * 2)) // runs for as long as this takes
  writeFileSync(end, '')
  await expect.poll(() => manager.retryCount).toBeLessThan(manager.retryMax)
  expect(crashes).toEqual([])
})

test.skipIf(process.platform === 'win32')(
  'a requested exit is not a crash, and the engine is not started again',
  async () => {
    const { manager, crashes } = supervise('echo started; exec sleep 100')
    manager.retryCount = manager.retryMax
    await manager.start()
    await manager.stop({ noRestart: true })
    const first = manager.process
    expect(first?.signalCode).toBe('SIGINT')
    await new Promise(resolve => setTimeout(resolve, manager.restartDelay * 20)) // longer than a restart would take
    expect([manager.process, crashes]).toEqual([first, []])
  },
)

test.skipIf(process.platform === 'win32')(
  'an engine that does not exit by itself is killed with all its processes',
  async () => {
    const { manager } = supervise(`trap '' INT; echo started; sleep 100 & sleep 100`)
    await manager.start()
    const closed = once(manager.process!, 'close') // resolves when no process holds its output any more
    await manager.stop({ noRestart: true })
    expect(await closed).toEqual([null, 'SIGKILL'])
  },
)

test('an engine that cannot start is retried as often as one that exits, then given up', async () => {
  const { manager, crashes, errors } = supervise('')
  vi.spyOn(manager, 'args').mockReturnValue([])
  manager.binaryPath = process.env.APP_DATA_PATH! // a folder cannot be run
  void manager.start()
  await expect.poll(() => [crashes, errors.length]).toEqual([[5], 6])
})

function supervise(script: string) {
  const crashes: number[] = []
  const errors: Error[] = []
  const manager = new QuorrinManager(
    count => crashes.push(count),
    error => errors.push(error),
  )
  manager.binaryPath = path.join(mkdtempSync(path.join(os.tmpdir(), 'engine-')), 'orvelle-quorrin')
  writeFileSync(manager.binaryPath, `#!/bin/sh\n${script}\n`)
  chmodSync(manager.binaryPath, 0o755)
  manager.restartDelay = 5
  onTestFinished(() => manager.stop({ noRestart: true }))
  return { manager, crashes, errors }
}
