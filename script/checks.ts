// Runs the checks of `npm test`, all of them even if one fails, and adds up the results.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { relative } from 'node:path'
import { PassThrough, type Writable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { stripVTControlCharacters } from 'node:util'

let passed = 0
let failed = 0
/** Repeated at the end, because often only the end of a long run is visible. */
const failures: string[] = []

await check('types', ['tsc'])
await check('lint', ['biome', 'check'])
const isBuilt = await check('build', ['vite', 'build', '--logLevel=warn'])

// Both run at the same time: each waits a lot, and leaves the processors to the other. What the end-to-end tests print
// comes after the unit tests, so that it can be read.
const later = new PassThrough({ highWaterMark: Number.MAX_SAFE_INTEGER })
const endToEnd = isBuilt && tests('end-to-end tests', ['--config=test/e2e/vitest.config.ts'], later)
await tests('unit tests', ['--maxWorkers=5'])
if (endToEnd) await Promise.all([endToEnd.finally(() => later.end()), pipeline(later, process.stdout, { end: false })])

for (const failure of failures) console.log(failure)
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)

async function check(name: string, command: string[]): Promise<boolean> {
  const ok = await run(name, command)
  if (ok) passed++
  else failed++
  return ok
}

async function tests(name: string, options: string[], output?: Writable): Promise<void> {
  const report = `.cache/${name.replaceAll(' ', '-')}.json`
  mkdirSync('.cache', { recursive: true })
  rmSync(report, { force: true })
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile=${report}`]
  const ok = await run(name, ['vitest', 'run', ...reporters, ...options], output)
  const results = readResults(report)
  passed += results.numPassedTests
  failed += Math.max(results.numFailedTests, ok ? 0 : 1)
  for (const file of results.testResults)
    for (const { status, fullName, failureMessages } of file.assertionResults)
      if (status === 'failed') failures.push(`${relative('', file.name)}: ${fullName}: ${firstLine(failureMessages)}`)
}

function firstLine(messages: string[]): string {
  return stripVTControlCharacters(messages.join('\n')).split('\n', 1)[0]!
}

/** Without an output of its own, the command prints to the terminal. */
async function run(name: string, [program, ...args]: string[], output?: Writable): Promise<boolean> {
  const start = performance.now()
  const stdio = output ? 'pipe' : 'inherit'
  const child = spawn(program!, args, { stdio: ['ignore', stdio, stdio], shell: process.platform === 'win32' })
  if (output) for (const stream of [child.stdout!, child.stderr!]) stream.pipe(output, { end: false })
  const [status] = await once(child, 'close').catch(error => [console.error(error)])
  const seconds = ((performance.now() - start) / 1000).toFixed(1)
  const line = `${status === 0 ? 'ok' : 'FAILED'}: ${name} (${seconds} s)\n\n`
  ;(output ?? process.stdout).write(line)
  return status === 0
}

function readResults(report: string): Results {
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
