// Runs the checks of `npm test` one after another, even if one fails, and adds up the results.
import { spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { relative } from 'node:path'
import { stripVTControlCharacters } from 'node:util'

const report = '.cache/report.json'
const vitest = ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile=${report}`]
let passed = 0
let failed = 0
/** Repeated at the end, because often only the end of a long run is visible. */
const failures: string[] = []

check('types', ['tsc'])
check('lint', ['biome', 'check'])
tests('unit tests', vitest)
if (check('build', ['vite', 'build', '--logLevel=warn']))
  tests('end-to-end tests', [...vitest, '--config=test/e2e/vitest.config.ts'])

for (const failure of failures) console.log(failure)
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
  const results = readResults()
  passed += results.numPassedTests
  failed += Math.max(results.numFailedTests, ok ? 0 : 1)
  for (const file of results.testResults)
    for (const { status, fullName, failureMessages } of file.assertionResults)
      if (status === 'failed') failures.push(`${relative('', file.name)}: ${fullName}: ${firstLine(failureMessages)}`)
}

function firstLine(messages: string[]): string {
  return stripVTControlCharacters(messages.join('\n')).split('\n', 1)[0]!
}

function run(name: string, [program, ...args]: string[]): boolean {
  const start = performance.now()
  const { status } = spawnSync(program!, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  console.log(`${status === 0 ? 'ok' : 'FAILED'}: ${name} (${((performance.now() - start) / 1000).toFixed(1)} s)\n`)
  return status === 0
}

function readResults(): Results {
  try {
    return JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    // the test program itself failed, which its exit code reports
    return { numPassedTests: 0, numFailedTests: 0, testResults: [] }
  }
}

interface Results {
  numPassedTests: number
  numFailedTests: number
  testResults: { name: string; assertionResults: { status: string; fullName: string; failureMessages: string[] }[] }[]
}
