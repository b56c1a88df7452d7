import { afterAll, expect, test, vi } from 'vitest'
import { appStore } from '../core/store.ts'
import '../app/store.ts'
import { projectActivated } from '../core/actions.ts'
import { getPromptManager } from './promptManager.ts'
import { dismissTailorPrompt, requestTailorPrompt } from './shootTypePrompts.ts'

const report = vi.hoisted(() => vi.fn())
vi.mock('../core/analytics.ts', async original => ({ ...(await original<object>()), trackAnalyticsEvent: report }))
afterAll(() => getPromptManager('shootType').reset())

test('the prompt about the type of a shoot shows beside other prompts, and is reported once it shows', () => {
  appStore.dispatch(projectActivated({ id: 'p' }))
  getPromptManager().requestPrompt('assessments')
  const shown = () => getPromptManager('shootType').getSnapshot()?.type
  requestTailorPrompt('correction')
  requestTailorPrompt('panel_opened')
  expect(shown()).toBe('shoot-type-tailor')
  expect(report.mock.calls.flatMap(([event]) => (event.topic ? [event] : []))).toEqual([
    { topic: 'shoot_type_tailor_prompt_shown', data: { project_id: 'p', source: 'correction' } },
  ])
  dismissTailorPrompt()
  expect(shown()).toBeUndefined()
  getPromptManager().reset()
})
