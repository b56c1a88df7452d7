import type { NoPicture } from '../types.ts'

/** Thrown inside this folder. Callers outside get it as a value. */
export class PictureProblem extends Error {
  readonly problem: NoPicture['problem']

  constructor(problem: NoPicture['problem'], detail: string) {
    super(detail)
    this.problem = problem
  }
}

export function toNoPicture(error: unknown): NoPicture {
  const detail = error instanceof Error ? error.message : String(error)
  if (error instanceof PictureProblem) return { problem: error.problem, detail }
  const problem = BY_CODE[(error as NodeJS.ErrnoException | undefined)?.code ?? '']
  return { problem: problem ?? 'failed', detail }
}

const BY_CODE: Partial<Record<string, NoPicture['problem']>> = {
  ENOENT: 'missing',
  ENOTDIR: 'missing',
  EACCES: 'forbidden',
  EPERM: 'forbidden',
  ENOSPC: 'disk full',
  EDQUOT: 'disk full',
}
