import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test, vi } from 'vitest'

test('the engine ends if its application is killed while it starts', async () => {
  const home = mkdtempSync(path.join(os.tmpdir(), 'engine-'))
  const main = fileURLToPath(new URL('main.ts', import.meta.url))
  const args = [main, '--database', path.join(home, 'data.db'), '--address', '127.0.0.1:0', '--log-path', home]
  const application = `const { spawn } = require('node:child_process')
    const engine = spawn(process.execPath, ${JSON.stringify(args)}, { stdio: 'pipe', detached: true, env: { ...process.env, QUORRIN_SECRET: 'any' } })
    require('node:fs').writeSync(1, String(engine.pid))
    process.kill(process.pid, 'SIGKILL')`
  let engine = ''
  try {
    execFileSync(process.execPath, ['-e', application], { cwd: home })
  } catch (killed) {
    engine = String((killed as { stdout: Buffer }).stdout)
  }
  expect(Number(engine)).toBeGreaterThan(0)
  await vi.waitFor(() => expect(isRunning(Number(engine))).toBe(false), 20_000)
  rmSync(home, { recursive: true })
})

function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0)
  } catch {
    return false
  }
}
