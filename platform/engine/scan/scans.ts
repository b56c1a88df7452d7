import type { Engine } from '../engine.ts'
import type { Project } from '../projects.ts'
import { scanProject } from './scan.ts'

export type Scanning = Pick<Engine, 'database' | 'events' | 'projects' | 'previews' | 'workshop'>

/** The scans that are under way, at most one for each project. */
export class Scans {
  #engine: Scanning
  #running = new Map<string, { stop: AbortController; ended: Promise<void> }>()

  constructor(engine: Scanning) {
    this.#engine = engine
  }

  /** Starts from the folder again; what is known of unchanged files stays. */
  start(project: Project, options: { formerStatus?: number } = {}): void {
    const before = this.stop(project.id)
    const stop = new AbortController()
    const ended = before
      .then(() => scanProject(this.#engine, project, { ...options, signal: stop.signal }))
      .catch(error => {
        if (!stop.signal.aborted) console.error(`The scan of ${project.id} stopped:`, error)
      })
      .finally(() => {
        if (this.#running.get(project.id)?.stop === stop) this.#running.delete(project.id)
      })
    this.#running.set(project.id, { stop, ended })
  }

  async stop(project: string): Promise<void> {
    const running = this.#running.get(project)
    running?.stop.abort()
    await running?.ended
  }
  async stopAll(): Promise<void> {
    await Promise.all([...this.#running.keys()].map(project => this.stop(project)))
  }
}
