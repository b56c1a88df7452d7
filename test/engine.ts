import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { mkdir, writeFile } from '../platform/disk.ts'
import {
  type Answer,
  type AssetResource,
  type EngineEvents,
  engineAddress,
  type Input,
  type Operations,
  operations,
  PROJECT_COMPLETE_MASK,
  type ProjectResource,
} from '../platform/engine/contract.ts'

const program = join(import.meta.dirname, '../platform/engine/orvelle-quorrin')

/** The share of its usual time that the engine waits before it looks at folders again. */
export const WAITS = 0.1

type Heard = { [Name in keyof EngineEvents]: { name: Name; document: EngineEvents[Name] } }[keyof EngineEvents]

/** A real engine on a port of its own, with a fresh folder for its data and one for photographs. */
export async function startEngine(environment: NodeJS.ProcessEnv = {}) {
  const home = await mkdtemp(join(tmpdir(), 'engine-'))
  const photographs = join(home, 'photographs')
  await mkdir(photographs)
  const engine = new RunningEngine(home, photographs, environment)
  await engine.start()
  return engine
}

export class RunningEngine {
  readonly home: string
  readonly photographs: string
  readonly environment: NodeJS.ProcessEnv
  readonly events: Heard[] = []
  address = ''
  output = ''
  process!: ChildProcess
  #waiting = new Set<() => void>()

  constructor(home: string, photographs: string, environment: NodeJS.ProcessEnv) {
    this.home = home
    this.photographs = photographs
    this.environment = environment
  }

  async start(): Promise<void> {
    const at = (name: string) => join(this.home, name)
    const folders = ['--cache-path', at('previews'), '--cover-cache-path', at('covers'), '--log-path', at('log')]
    folders.push('--edit-workspace-dir', at('edit'))
    this.process = spawn(program, ['--database', at('data.db'), '--address', '127.0.0.1:0', ...folders], {
      env: {
        ...process.env,
        QUORRIN_SECRET: 'known-to-the-test',
        QUORRIN_TEST_SWITCHES: 'true',
        QUORRIN_THREADS: '1',
        QUORRIN_WAITS: String(WAITS),
        XDG_DATA_HOME: at('share'),
        ...this.environment,
      },
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    const port = await new Promise<string>((resolve, reject) => {
      const hear = (text: string) => {
        this.output += text
        const found = /listens on 127\.0\.0\.1:(\d+)/.exec(text)
        if (found) resolve(found[1]!)
      }
      this.process.stdout!.setEncoding('utf8').on('data', hear)
      this.process.stderr!.setEncoding('utf8').on('data', hear)
      this.process.once('error', reject)
      this.process.once('exit', () => reject(new Error(`The engine ended: ${this.output}`)))
    })
    this.address = engineAddress(port, 'known-to-the-test', '127.0.0.1')
    await this.#listen()
  }

  async end(): Promise<void> {
    await this.kill()
    await rm(this.home, { recursive: true, force: true, maxRetries: 5 })
  }
  async kill(): Promise<void> {
    if (this.process.exitCode !== null || this.process.signalCode !== null) return
    const exit = once(this.process, 'exit')
    this.process.kill('SIGKILL')
    await exit
  }

  async ask<Name extends keyof Operations>(
    name: Name,
    input: Input<Name>,
  ): Promise<{ status: number; body: Answer<Name> }> {
    const { method, path } = operations[name]
    const {
      params = {},
      query = {},
      body,
    } = input as { params?: Record<string, string>; query?: object; body?: unknown }
    const address = path.replace(/:(\w+)/g, (_, step) => encodeURIComponent(params[step]!))
    const search = new URLSearchParams(Object.entries(query).map(([key, value]) => [key, String(value)]))
    const response = await this.fetch(`${address}?${search}`, {
      method,
      body: body && JSON.stringify(body),
    } as RequestInit)
    const text = await response.text()
    const json = response.headers.get('content-type')?.includes('json')
    return { status: response.status, body: (json ? JSON.parse(text) : text) as Answer<Name> }
  }
  fetch(path: string, init?: RequestInit): Promise<Response> {
    return fetch(this.address + path, init)
  }

  /** Resolves as soon as `look` finds something; looks again after each event. */
  async until<Found>(look: () => Found | Promise<Found>): Promise<NonNullable<Found>> {
    for (;;) {
      const news = new Promise<void>(resolve => this.#waiting.add(resolve))
      const found = await look()
      if (found) return found as NonNullable<Found>
      await news
    }
  }
  heard<Name extends keyof EngineEvents>(name: Name): EngineEvents[Name][] {
    return this.events.filter(event => event.name === name).map(event => event.document as EngineEvents[Name])
  }

  /** Writes photographs, small ones unless a size is given, or other files. */
  async write(
    files: Record<string, string | Buffer | { width?: number; height?: number; color?: string }>,
  ): Promise<void> {
    for (const [name, given] of Object.entries(files)) {
      const path = join(this.photographs, name)
      await mkdir(dirname(path), { recursive: true })
      const isPlain = typeof given === 'string' || Buffer.isBuffer(given)
      await writeFile(path, isPlain ? given : await photograph(given))
    }
  }

  async openProject(path = this.photographs, { generate_previews = true } = {}): Promise<ProjectResource> {
    const { status, body } = await this.ask('createProject', {
      body: { data: { type: 'project', id: '', attributes: { path, generate_previews } } },
    })
    if (status !== 200) throw new Error(`The project was not created: ${JSON.stringify(body)}`)
    return body.data
  }
  async scanned(project: string): Promise<ProjectResource> {
    return await this.until(async () => {
      const { body } = await this.ask('getProjects', {})
      return body.data.find(
        ({ id, attributes }) => id === project && (attributes.status & PROJECT_COMPLETE_MASK) === PROJECT_COMPLETE_MASK,
      )
    })
  }
  async trash(): Promise<string[]> {
    return await readdir(join(this.home, 'share/Trash/files')).catch(() => [])
  }
  async images(project: string): Promise<AssetResource[]> {
    return (await this.ask('getAssets', { params: { project } })).body.data
  }

  async #listen(): Promise<void> {
    const { body } = await this.fetch('/events')
    const reader = body!.pipeThrough(new TextDecoderStream()).getReader()
    await reader.read() // the first comment: from now on nothing is missed
    void (async () => {
      let text = ''
      for (;;) {
        const { done, value } = await reader.read()
        if (done) return
        const frames = (text + value).split('\n\n')
        text = frames.pop()!
        for (const frame of frames) {
          const [, name, document] = /^event: (\w+)\ndata: (.*)$/.exec(frame) ?? []
          if (name) this.events.push({ name, document: JSON.parse(document!) } as Heard)
        }
        for (const look of this.#waiting) look()
        this.#waiting.clear()
      }
    })().catch(() => {}) // the engine was ended
  }
}

export function photograph({
  width = 96,
  height = 64,
  color = '#6f8f4f',
}: {
  width?: number
  height?: number
  color?: string
} = {}) {
  const noise = { type: 'gaussian' as const, mean: 128, sigma: 40 }
  return sharp({ create: { width, height, channels: 3, background: color, noise } })
    .jpeg()
    .toBuffer()
}
