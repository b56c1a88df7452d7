/*
 * Runs the real measurement with only the log replaced, first without an engine and then with one.
 */
import { expect, test, vi } from 'vitest'
import type { QuorrinManager } from '../engine/engine.ts'
import { store } from '../store.ts'
import { writeSystemLoad } from './systemLoad.ts'

/**
 * Hoisted, because `vi.mock` is moved above the imports and its factory needs this object.
 */
const log = vi.hoisted(() => ({ info: vi.fn(), error: vi.fn() }))
vi.mock('./log.ts', () => ({ log }))

test("logs nine lines about the machine's load, or one line about what is missing", async () => {
  await writeSystemLoad()
  expect(log.error).toHaveBeenCalledOnce()
  expect(log.info).not.toHaveBeenCalled()

  // The test's own process stands in for the engine.
  store.setQuorrinManager({ process: { pid: process.pid } } as QuorrinManager)
  await writeSystemLoad()
  const lines = log.info.mock.calls.map(([line]) => line)
  expect(lines).toHaveLength(9)
  expect(lines[3]).toMatch(/^Quorrin Memory Used: 0\.\d+ GB$/)
  for (const line of lines) expect(line).toMatch(/: \d+(\.\d+)? ?(GB|%)$/)
})
