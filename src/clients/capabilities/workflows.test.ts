/*
 * Runs the capabilities workflow against a fake fetch whose answers the test releases by hand.
 * This lets it place an event or a newer request between a question and its answer.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { configureAppStore } from '../../app/store.ts'
import { engineEventBus } from '../engine/events.ts'
import { notifyReady } from '../engine/streamState.ts'
import { capabilitiesWorkflow } from './workflows.ts'

const answers: ((capabilities: Record<string, unknown>) => void)[] = []

beforeAll(() => {
  vi.stubGlobal('fetch', (address: string, { signal }: RequestInit) => {
    // Other requests, such as the one for scan models, get an object without data, which the
    // resync treats as an empty list.
    if (!address.endsWith('/capabilities')) return Promise.resolve(Response.json({}))
    return new Promise((resolve, reject) => {
      signal!.addEventListener('abort', reject)
      answers.push(available => {
        const data = Object.entries(available).map(([id, available]) => ({ id, attributes: { available } }))
        resolve(Response.json({ data }))
      })
    })
  })
})

test('whenever the event stream opens, the abilities of the engine are read again; events are newer than answers', async () => {
  const store = configureAppStore()
  const live = () => store.getState().capabilities.live
  capabilitiesWorkflow(store)

  notifyReady()
  // Opening the stream again aborts the first request, so people_filter from its answer must not
  // show up below.
  notifyReady()
  answers[0]!({ people_filter: true })
  engineEventBus.emit('capability_changed', {
    data: { type: 'capability', id: 'scene_ranking', attributes: { available: false } },
  })
  // Of these four, scene_ranking is dropped because an event named it meanwhile, the text 'true'
  // becomes false, and time_travel is unknown.
  answers[1]!({ scene_ranking: true, duplicate_detection: true, shoot_highlights: 'true', time_travel: true })
  await expect.poll(live).toEqual({ duplicate_detection: true, shoot_highlights: false })

  // A new request starts with no reported ids, so scene_ranking is accepted this time.
  notifyReady()
  answers[2]!({ scene_ranking: true })
  await expect.poll(live).toMatchObject({ scene_ranking: true, duplicate_detection: true })
})
