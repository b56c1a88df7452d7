import type { EngineError } from './contract.ts'

/** An answer that says why something was not done. */
export class Refusal extends Error {
  readonly status: number
  readonly errors: EngineError[]

  constructor(status: number, title: string, more: Omit<EngineError, 'title' | 'status'> = {}) {
    super(title)
    this.status = status
    this.errors = [{ status: String(status), title, ...more }]
  }
}
