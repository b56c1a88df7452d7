import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import { dirname, join, win32 } from 'node:path'

const RUNS_AT_A_TIME = 8
const program = createRequire(import.meta.url)(
  process.platform === 'win32' ? 'exiftool-vendored.exe' : 'exiftool-vendored.pl',
) as string

/** A run of ExifTool that did not finish, with its output until then. */
export class BrokenOff extends Error {
  readonly output: Buffer
  constructor(reason: string, output: Buffer) {
    super(reason)
    this.output = output
  }
}

/**
 * Runs ExifTool once. The run ends by itself even if the engine is killed. Files need absolute paths. One that keeps
 * the program busy for seconds breaks off the run: `secondsEach` is the processor time that a file may take.
 */
export async function exiftool(args: string[], secondsEach = 1 / 20): Promise<Buffer> {
  if (running >= RUNS_AT_A_TIME) await new Promise<void>(resolve => waiting.push(resolve))
  else running++
  try {
    return await run(args, args.length * secondsEach)
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}
let running = 0
const waiting: (() => void)[] = []

/** Whether ExifTool runs at all. If it cannot even tell its version, no file is to blame. */
export const canExiftoolRun = () =>
  exiftool(['-ver']).then(
    () => true,
    () => false,
  )

/** Returns the file of a `-json` record by the path that was passed: on Windows ExifTool writes "/" in it. */
export function fileOf({ SourceFile }: { SourceFile?: unknown }): string {
  return process.platform === 'win32' ? win32.normalize(String(SourceFile)) : String(SourceFile)
}

function run(args: string[], seconds: number): Promise<Buffer> {
  // Arguments are sent one per line, as a command line would be too short for them. Names with line breaks cannot be
  // sent that way.
  const direct = args.some(arg => /[\r\n]/.test(arg))
  const child = start(direct ? args : ['-@', '-'], seconds)
  return new Promise((resolve, reject) => {
    const out: Buffer[] = []
    let errors = ''
    child.stdout.on('data', data => out.push(data))
    child.stderr.setEncoding('utf8').on('data', text => (errors += text))
    child.on('error', reject)
    child.on('close', code => {
      const output = Buffer.concat(out)
      // Code 1: some files had an error, the others are in the output.
      if (code === 0 || (code === 1 && output.length)) resolve(output)
      else
        reject(new BrokenOff(errors.trim() || (code === null ? 'It takes too long to read' : `Exit ${code}`), output))
    })
    child.stdin.on('error', () => {}).end(direct ? '' : `${args.join('\n')}\n`)
  })
}

/** ExifTool only writes into a JPEG that is still called .HEIC or .DNG if it knows that such a file may be one. */
const MAY_BE_JPEGS =
  "-Mvars;BEGIN{%Image::ExifTool::UserDefined::FileTypes=(HEIC=>[['MOV','JPEG'],'HEIC'],HEIF=>[['MOV','JPEG'],'HEIF'],DNG=>[['TIFF','JPEG'],'DNG'])}"

/**
 * Starts ExifTool with a time limit. A slow drive or a busy machine may take its time: the limit is for the
 * processor's, where the system can count that.
 */
function start(args: string[], seconds: number): ChildProcessWithoutNullStreams {
  if (process.platform === 'win32') {
    // ExifTool's own starter cannot read a path with letters that the system's old code page lacks: "C:\Users\Łukasz".
    const cwd = join(dirname(program), 'exiftool_files')
    const timeout = 1000 * (60 + 20 * seconds)
    return spawn(join(cwd, 'perl.exe'), [MAY_BE_JPEGS, 'exiftool.pl', ...args], { cwd, timeout, windowsHide: true })
  }
  const tellAtOnce = '-Mvars;$|=1' // otherwise the output does not show at which file it was broken off
  const perl = [tellAtOnce, MAY_BE_JPEGS, program, ...args]
  return spawn('sh', ['-c', `ulimit -t ${Math.ceil(3 + seconds)}; exec perl "$@"`, 'sh', ...perl])
}
