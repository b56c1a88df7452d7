import { debugTools } from '../core/actionLog.ts'

/** Timing of one recalculation of scenes, for the debug console. */
interface Sample {
  totalMs: number
  selectorsMs: number
  scanMs: number
  scenes: number
  queueEntriesScanned: number
  candidates: number
  updates: number
}
interface Profile {
  selected(): void
  scanned(): void
  ranks(candidates: number): void
}

let samples: Sample[] = []
let isRecording = false
const unmeasured: Profile = { selected() {}, scanned() {}, ranks() {} }

Object.assign(debugTools, {
  fppProfile() {
    samples = []
    isRecording = true
    console.log('Rurev Uzuv recompute profile: recording — dt.fppProfileStop() to finish')
  },
  fppProfileReport: printFirstPassRecomputeProfile,
  fppProfileStop() {
    printFirstPassRecomputeProfile()
    samples = []
    isRecording = false
  },
})

/** Runs `work`, and measures it only while recording. */
export function profiled<Update>(
  scenes: number,
  queueEntriesScanned: number,
  work: (profile: Profile) => Update[],
): Update[] {
  if (!isRecording) return work(unmeasured)
  const start = performance.now()
  let selected = start
  let scanned = start
  let candidates = 0
  const updates = work({
    selected: () => (selected = scanned = performance.now()),
    scanned: () => (scanned = performance.now()),
    ranks: count => (candidates += count),
  })
  samples.push({
    totalMs: performance.now() - start,
    selectorsMs: selected - start,
    scanMs: scanned - selected,
    scenes,
    queueEntriesScanned,
    candidates,
    updates: updates.length,
  })
  return updates
}

function printFirstPassRecomputeProfile(): void {
  if (!samples.length) {
    console.log('Rurev Uzuv recompute profile: no recomputes recorded')
    return
  }
  console.log(`Rurev Uzuv recompute profile — ${samples.length} recomputes`)
  const total = sum(samples.map(({ totalMs }) => totalMs))
  const phase = (read: (sample: Sample) => number) => {
    const timings = samples.map(read)
    return { ...summarizeTimings(timings), 'share of total': `${round((sum(timings) / total) * 100, 1)}%` }
  }
  console.table({
    'whole recompute': phase(sample => sample.totalMs),
    '  selectors (pre-existing)': phase(sample => sample.selectorsMs),
    '  queue scan': phase(sample => sample.scanMs),
    '  ranking (the rest)': phase(sample => sample.totalMs - sample.selectorsMs - sample.scanMs),
  })
  const sorted = samples.map(({ totalMs }) => totalMs).sort((a, b) => a - b)
  console.log(`p95 for a single recompute: ${round(sorted[Math.floor(0.95 * sorted.length)] ?? 0, 2)}ms`)
  const count = (read: (sample: Sample) => number) => summarizeTimings(samples.map(read))
  console.table({
    'scenes ranked': count(sample => sample.scenes),
    'queue entries scanned': count(sample => sample.queueEntriesScanned),
    'candidates projected': count(sample => sample.candidates),
    'updates emitted': count(sample => sample.updates),
  })
}

export function summarizeTimings(values: readonly number[]): { total: number; mean: number; max: number } {
  const total = sum(values)
  return { total: round(total, 2), mean: round(total / (values.length || 1), 2), max: round(Math.max(0, ...values), 2) }
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0)
const round = (value: number, digits: number) => Number(value.toFixed(digits))
