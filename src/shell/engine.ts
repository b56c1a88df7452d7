import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { setPriority } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import {
  ARTIFACTS_AUTH_TOKEN,
  ARTIFACTS_BASE_URL,
  binaryDirectory,
  buildTypeForQuorrin,
  QUORRIN_AWS_ENVIRO,
  QUORRIN_EDIT_RESOURCES_BASE_URL,
  QUORRIN_EDIT_SERVICES_BASE_URL,
  quorrinPort,
  runId,
  version,
} from './environment.ts'
import { log, logFile } from './log.ts'
import {
  getAIThumbPath,
  getCachePath,
  getDatabasePaths,
  getEditDataPath,
  getModelsPath,
  getProjectCoverCachePath,
} from './paths.ts'
import { freePort } from './port.ts'

/** Output that says nothing new; a chunk that holds one of these is dropped whole. */
const NOISE = [
  'warp::filters::trace',
  'GET /projects 200 OK',
  'No page/size found in Object',
  'No page/number found in Object',
  'log: strip exif',
  'log: load jpeg data',
]

/** It gets a third of a core that others want too. */
const ENGINE_NICENESS = 5

/** Runs the local engine, and starts it again when it ends without having been asked to. */
export class QuorrinManager {
  process: ChildProcess | undefined
  running = false
  noRestart = false
  binaryPath = path.join(binaryDirectory, `orvelle-quorrin${process.platform === 'win32' ? '.exe' : ''}`)
  retryCount = 0
  retryMax = 5
  restartDelay = 2000
  onCrash: (retryCount: number) => void
  onError: (error: Error) => void
  #restart: NodeJS.Timeout | undefined

  constructor(onCrash: (retryCount: number) => void, onError: (error: Error) => void) {
    this.onCrash = onCrash
    this.onError = onError
  }

  /** Fulfilled once the engine says something. */
  async start(): Promise<void> {
    if (this.running) return
    this.running = true
    this.noRestart = false
    await this.killRogueQuorrin()
    if (!this.running) return // stopped meanwhile
    try {
      const [program, ...before] = this.#program()
      log.info('Quorrin is starting', before[0] ?? program, this.args())
      const overlay = this.#environment()
      const shown = { ...overlay, ...(overlay.ARTIFACTS_AUTH_TOKEN && { ARTIFACTS_AUTH_TOKEN: '<redacted>' }) }
      log.info(`Quorrin Env: ${JSON.stringify(shown)}`)
      this.process = spawn(program!, [...before, ...this.args()], {
        env: { ...threadSettings, ...process.env, ...overlay },
        cwd: existsSync(binaryDirectory) ? binaryDirectory : undefined,
        stdio: 'pipe', // the engine ends when this process, and with it the pipe, has gone
      })
      this.#letPageGoFirst()
      this.setupListeners()
      await once(this.process.stdout!, 'data')
    } catch (error) {
      log.info('Quorrin Error:', error)
    }
  }

  /**
   * A scan takes all cores: on machines with few, keys and pictures would wait for it. Windows has no step so small: there
   * the engine would stand still while another program is busy.
   */
  #letPageGoFirst(): void {
    const { pid } = this.process!
    if (pid === undefined || process.platform === 'win32') return
    try {
      setPriority(pid, ENGINE_NICENESS)
    } catch (error) {
      log.info('Quorrin runs at the usual priority:', error)
    }
  }

  /** Fulfilled once the engine has ended. */
  async stop({ noRestart = false } = {}): Promise<void> {
    this.noRestart = noRestart
    if (noRestart) clearTimeout(this.#restart)
    if (!this.running) return
    this.running = false
    const engine = this.process
    if (!engine || !isAlive(engine)) return
    log.info('Quorrin is stopping')
    const gone = once(engine, 'exit')
    engine.kill('SIGINT')
    await gone
  }

  args(): string[] {
    return [
      ['--database', getDatabasePaths().primary],
      ['--address', `127.0.0.1:${quorrinPort}`],
      ['--cache-path', getCachePath()],
      ['--cover-cache-path', getProjectCoverCachePath()],
      ['--ai-thumbs-path', getAIThumbPath()],
      ['--log-path', path.dirname(logFile)],
      ['--run-id', runId],
      ['--edit-workspace-dir', getEditDataPath()],
      ['--edit-services-base-url', QUORRIN_EDIT_SERVICES_BASE_URL],
      ['--edit-resources-base-url', QUORRIN_EDIT_RESOURCES_BASE_URL],
    ]
      .flat()
      .filter(Boolean)
  }

  async killRogueQuorrin(): Promise<void> {
    await freePort(quorrinPort).catch(() => log.info("Couldn't kill rogue quorrin or there wasn't one"))
  }

  setupListeners(): void {
    const engine = this.process!
    const relay = (label: string) => (chunk: Buffer) => {
      const text = chunk.toString()
      if (text.trim() && !NOISE.some(noise => text.includes(noise))) log.info(`${label}: ${text.trim()}`)
    }
    engine.stdout!.on('data', relay('Quorrin Stdout'))
    engine.stderr!.on('data', relay('Quorrin Stderr'))
    engine.stdin!.on('error', () => {})
    engine.on('error', error => {
      log.error('Quorrin Error: ', error)
      this.onError(error)
    })
    engine.on('exit', () => void this.#afterExit())
  }

  async #afterExit(): Promise<void> {
    await this.killRogueQuorrin()
    if (this.noRestart) return
    if (this.retryCount >= this.retryMax) return this.onCrash(this.retryCount)
    this.retryCount++
    this.running = false
    this.#restart = setTimeout(() => void this.start(), this.restartDelay)
  }

  /** The engine of the installation, else the one that comes with the sources. */
  #program(): string[] {
    if (existsSync(this.binaryPath)) return [this.binaryPath]
    return [process.execPath, fileURLToPath(new URL('../../platform/engine/main.ts', import.meta.url))]
  }

  #environment(): Record<string, string> {
    return {
      RUST_BACKTRACE: 'true',
      QUORRIN_LOG: process.env.QUORRIN_LOG || 'info',
      BUILD_TYPE: buildTypeForQuorrin,
      QUORRIN_AWS_ENVIRO,
      TESSARY_VERSION: version,
      ARTIFACTS_BASE_URL,
      QUORRIN_MODELS_DIR: getModelsPath(),
      ...(ARTIFACTS_AUTH_TOKEN && { ARTIFACTS_AUTH_TOKEN }),
    }
  }
}

/** As in its start script, which tells why: Node must know them before it starts. */
const threadSettings = {
  UV_THREADPOOL_SIZE: '16',
  MALLOC_ARENA_MAX: '4',
  MALLOC_MMAP_THRESHOLD_: '33554432',
  MALLOC_TRIM_THRESHOLD_: '67108864',
}

function isAlive(engine: ChildProcess): boolean {
  return engine.pid !== undefined && engine.exitCode === null && engine.signalCode === null
}
