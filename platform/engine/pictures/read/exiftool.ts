import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'

const RUNS_AT_A_TIME = 8
const program = createRequire(import.meta.url)(
  process.platform === 'win32' ? 'exiftool-vendored.exe' : 'exiftool-vendored.pl',
) as string

/** One run, which ends by itself even when the engine is killed. Files need absolute paths. */
export async function exiftool(args: string[]): Promise<Buffer> {
  if (running >= RUNS_AT_A_TIME) await new Promise<void>(resolve => waiting.push(resolve))
  else running++
  try {
    return await run(args)
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}
let running = 0
const waiting: (() => void)[] = []

function run(args: string[]): Promise<Buffer> {
  // Arguments go in one a line, as a command line would be too short for them; names with line breaks cannot.
  const direct = args.some(arg => /[\r\n]/.test(arg))
  const given = direct ? args : ['-@', '-']
  return new Promise((resolve, reject) => {
    const child = process.platform === 'win32' ? spawn(program, given) : spawn('perl', [program, ...given])
    const out: Buffer[] = []
    let errors = ''
    child.stdout.on('data', data => out.push(data))
    child.stderr.setEncoding('utf8').on('data', text => (errors += text))
    child.on('error', reject)
    // Code 1: some files had an error, the others are in the output.
    child.on('close', code =>
      out.length || code === 0 ? resolve(Buffer.concat(out)) : reject(new Error(errors.trim() || `Exit ${code}`)),
    )
    child.stdin.on('error', () => {}).end(direct ? '' : `${args.join('\n')}\n`)
  })
}
