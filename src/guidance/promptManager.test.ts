import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../app/store.ts'
import { getPromptManager, type PromptCloseReason, PromptManager, type PromptRequestOptions } from './promptManager.ts'
import { manualZoomCount } from './promptTracking.ts'
import { resetAllPrompts } from './resetAllPrompts.ts'

vi.mock('../core/analytics.ts', async original => ({ ...(await original<object>()), trackAnalyticsEvent: vi.fn() }))

const stored = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => void stored.set(key, text),
  removeItem: (key: string) => void stored.delete(key),
})

let manager: PromptManager
const shown = () => manager.getSnapshot()?.type ?? null
const wait = (ms: number) => void vi.advanceTimersByTime(ms)
beforeEach(() => {
  vi.useFakeTimers()
  manager = new PromptManager()
})
afterEach(() => {
  manager.reset()
  vi.useRealTimers()
})

test('one prompt at a time, then none for a while, unless it cannot wait', () => {
  manager.requestPrompt('scenic-tour')
  manager.requestPrompt('assessments')
  expect(shown()).toBe('scenic-tour')
  manager.hidePrompt('assessments', 'user-other-action')
  expect(shown()).toBe('scenic-tour')
  wait(20_000)
  expect(shown()).toBeNull()

  wait(14_999)
  manager.requestPrompt('assessments')
  expect(shown()).toBeNull()
  manager.requestPrompt('trying-to-untag', { ignoreCooldown: true })
  expect(shown()).toBe('trying-to-untag')
})

test('the clock of a prompt stops under the pointer', () => {
  manager.requestPrompt('select-destination')
  wait(5000)
  manager.pausePromptTimer()
  expect(manager.displayTimeElapsed).toBe(5000)
  wait(60_000)
  manager.resumePromptTimer()
  wait(14_999)
  expect(shown()).toBe('select-destination')
  wait(1)
  expect(shown()).toBeNull()
})

const own = { countAsShownOnlyWhenExplicitlyClosed: true, showUntilExplicitlyClosed: true }
test.each<[string, number, PromptCloseReason, PromptRequestOptions, boolean, boolean]>([
  ['passed by', 1000, 'user-other-action', {}, false, true],
  ['dismissed at once', 1000, 'user-dismiss', {}, false, false],
  ['read', 2000, 'user-other-action', {}, false, false],
  ['a tour left early', 60_000, 'user-other-action', own, false, true],
  ['a tour finished', 60_000, 'prompt-cta-actioned', own, true, false],
])('%s: it may come again or not', (_, ms, reason, options, explicitClose, comesAgain) => {
  const type = 'new-profile-tour'
  stored.clear()
  manager.requestPrompt(type, { ...options, allowMultiple: true })
  wait(ms)
  manager.hidePrompt(type, reason, { explicitClose })
  expect(!stored.get('prompt-tracking-shown-prompts')?.includes(type)).toBe(comesAgain)
})

test('a waiting prompt is dropped when its moment has passed', () => {
  let isMoment = false
  const request = () => manager.requestPrompt('zoom-to-face', { delay: 1500, delayTest: () => isMoment })
  request()
  wait(1500)
  expect(shown()).toBeNull()
  isMoment = true
  request()
  manager.hidePrompt('zoom-to-face', 'user-other-action')
  wait(1500)
  expect(shown()).toBeNull()
  request()
  wait(1500)
  expect(shown()).toBe('zoom-to-face')
})

test('after a reset, all prompts can show again, and waiting ones are dropped', () => {
  const manager = getPromptManager()
  manager.requestPrompt('assessments')
  wait(2000)
  manager.requestPrompt('zoom-to-face', { delay: 1500 })
  manualZoomCount.set(5)
  stored.set('disable-prompts', 'false')
  resetAllPrompts()
  wait(1500)
  expect(manager.getSnapshot()).toBeNull()
  expect([...stored.keys()]).toEqual(['disable-prompts'])
  expect(manualZoomCount.get()).toBe(0)
  manager.requestPrompt('assessments')
  expect(manager.getSnapshot()?.type).toBe('assessments')
  manager.reset()
})
