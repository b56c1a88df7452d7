/*
 * Sends one event text through rooms and bus in turn, and counts the calls of `JSON.parse` to show
 * when a copy is made.
 */
import { expect, test, vi } from 'vitest'
import { engineEventBus, handleEngineEvent } from './events.ts'

test('an event is parsed for its handler, and again only if someone listens to its name', async () => {
  const text = JSON.stringify({
    data: { id: 'r-1', attributes: { copied: {}, moved: ['a-1'], failed: { 'b-2': 'x' } } },
  })
  const parse = vi.spyOn(JSON, 'parse')
  const heard: unknown[] = []
  const handlers = {
    movecopy_complete({ data }: { data: { attributes: { moved: string[] } } }) {
      heard.push('handler')
      // Empties only this handler's copy; the listener's record below still has `a1`.
      data.attributes.moved.length = 0
    },
  }
  handleEngineEvent('movecopy_complete', text, [handlers])
  expect(parse).toHaveBeenCalledTimes(1)

  const stop = engineEventBus.addTransformingListener('movecopy_complete', record => heard.push(record))
  const stopOnce = engineEventBus.addListener(['movecopy_progress', 'movecopy_complete'], () => {
    // Removal replaces the bus's list, so the loop that is running isn't disturbed.
    stopOnce()
    heard.push('once')
  })
  handleEngineEvent('movecopy_complete', text, [{}, handlers])
  handleEngineEvent('movecopy_complete', text, [])
  stop()
  handleEngineEvent('movecopy_complete', text, [])
  const record = { requestId: 'r-1', copied: {}, moved: ['a1'], failed: { b2: 'x' } }
  expect(heard).toEqual(['handler', 'handler', record, 'once', record])
  // One for the first event, two for the second (handler and bus), one for the third, none for the
  // last.
  expect(parse).toHaveBeenCalledTimes(4)
})
