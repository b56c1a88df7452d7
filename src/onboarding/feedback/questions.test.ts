/*
 * Checks when pickFeedbackQuestion returns a question and which ones it may choose, with a Map in
 * place of localStorage and a fixed clock. Each case picks twice, and the second pick must be
 * null, because a successful pick starts the pause.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const DAY = 86_400_000
const now = Date.parse('2026-12-24')
let stored: Map<string, string>

beforeEach(() => {
  vi.useFakeTimers({ now })
  // Together with the dynamic import in the test, this evaluates questions.ts anew for each case,
  // after its stored values are in place.
  vi.resetModules()
  stored = new Map()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
    removeItem: (key: string) => void stored.delete(key),
  })
})
afterEach(() => void vi.useRealTimers())

const tracked = (name: string, value: unknown) => stored.set(`feedback-tracking-${name}`, String(value))
/**
 * The order matters: slice(1) below removes last-project.
 */
const all = ['last-project', 'recommend-orvelle', 'missing-features', 'pmf']

// The last column lists the acceptable results, since the choice among equally rare questions is
// random.
test.each<[string, () => void, number, string | null, readonly unknown[]]>([
  ['asks photographers with four shoots', () => {}, 4, 'p', all],
  ['does not ask beginners', () => {}, 3, 'p', [null]],
  ['asks only in a shoot', () => {}, 4, null, [null]],
  ['pauses for two weeks', () => tracked('last-question-asked', now - 14 * DAY), 4, 'p', [null]],
  ['asks again after two weeks', () => tracked('last-question-asked', now - 15 * DAY), 4, 'p', all],
  ['does not ask twice about the same shoot', () => tracked('last-asked-project-id', 'p'), 4, 'p', all.slice(1)],
  [
    'prefers the questions asked least often',
    () => tracked('question-ask-counts', '{"last-project":1,"recommend-orvelle":1,"pmf":2}'),
    4,
    'p',
    ['missing-features'],
  ],
  ['ignores invalid counts', () => tracked('question-ask-counts', '{"pmf'), 4, 'p', all],
])('%s', async (_, before, projectCount, currentProjectId, expected) => {
  before()
  const { pickFeedbackQuestion } = await import('./questions.ts')
  const picked = pickFeedbackQuestion({ projectCount, currentProjectId })
  expect(expected).toContain(picked)
  expect(pickFeedbackQuestion({ projectCount, currentProjectId })).toBeNull()
})
