import type { EngineError } from '../contract.ts'

export function isDiskFull(error: unknown): boolean {
  const { code, errcode } = error as { code?: string; errcode?: number }
  return code === 'ENOSPC' || errcode === 13 // SQLite's error code
}

/** An answer that says why something was not done. */
export class Refusal extends Error {
  readonly status: number
  readonly errors: EngineError[]
  /** The page shows the message only if the answer is plain text. */
  readonly plain: boolean

  constructor(status: number, title: string, { plain = false, ...more }: EngineError & { plain?: boolean } = {}) {
    super(title)
    this.status = status
    this.errors = [{ status: String(status), title, ...more }]
    this.plain = plain
  }
}
