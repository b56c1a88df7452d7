import { expect, test, vi } from 'vitest'
import type { Asset } from '../images/model/image.ts'
import { CloseLook } from './closeLook.ts'
import type { DecodeJob } from './decode.worker.ts'

/** A worker whose pictures take long, as those do that the engine develops. */
class Decoding extends EventTarget {
  postMessage(message: DecodeJob | { cancel: number }): void {
    if (!('cancel' in message)) return void loading.set(message.id, message.url)
    loading.delete(message.cancel)
    const data = { id: message.cancel, status: 0 }
    queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data })))
  }
}
const loading = new Map<number, string>()
vi.stubGlobal('Worker', Decoding)

test('the photograph on the screen is loaded first, then the next ones, not one that was left before it was sharp', async () => {
  const closeLook = new CloseLook(({ id }) => id)
  const images = (...ids: string[]) => ids.map(id => ({ id, resolutionKey: 1, rotation: 0, crop: null }) as Asset)
  const part = { x: 0, y: 0, width: 0.5, height: 0.5 }
  closeLook.look(images('a', 'b', 'c'), ({ id }) => (id === 'a' ? null : part)) // its preview is not there yet
  expect([...loading.values()]).toEqual([])
  closeLook.look(images('a', 'b', 'c'), () => part)
  expect([...loading.values()]).toEqual(['a', 'b'])
  closeLook.look(images('b', 'a', 'c'), () => part)
  await expect.poll(() => [...loading.values()]).toEqual(['b', 'c'])
  closeLook.look([], () => part)
})
