// Runs the checks of `npm test` one after another, all of them even when one fails, and adds up what passed.
import { spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'

const report = '.cache/report.json'
const vitest = ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile=${report}`]
let passed = 0
let failed = 0

check('types', ['tsc'])
check('lint', ['biome', 'check'])
tests('unit tests', vitest)
if (check('build', ['vite', 'build', '--logLevel=warn']))
  tests('end-to-end tests', [...vitest, '--config=test/e2e/vitest.config.ts'])

console.log(`${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)

function check(name: string, command: string[]): boolean {
  const ok = run(name, command)
  if (ok) passed++
  else failed++
  return ok
}

function tests(name: string, command: string[]): void {
  mkdirSync('.cache', { recursive: true })
  rmSync(report, { force: true })
  const ok = run(name, command)
  const counts = readCounts()
  passed += counts.numPassedTests
  failed += Math.max(counts.numFailedTests, ok ? 0 : 1)
}

function run(name: string, [program, ...args]: string[]): boolean {
  const start = performance.now()
  const { status } = spawnSync(program!, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  console.log(`${status === 0 ? 'ok' : 'FAILED'}: ${name} (${((performance.now() - start) / 1000).toFixed(1)} s)\n`)
  return status === 0
}

function readCounts(): { numPassedTests: number; numFailedTests: number } {
  try {
    return JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    return { numPassedTests: 0, numFailedTests: 0 } // the runner itself failed: counted by its exit code
  }
}
