/*
 * Checks that the byte count behind `isEmpty` stays right when removing and storing overlap.
 */
import 'fake-indexeddb/auto'
import { expect, test } from 'vitest'
import { EventQueue } from './queue.ts'
import { queueStorage } from './storage.ts'

test('events that are removed while others are stored no longer count', async () => {
  const queue = new EventQueue(() => {})
  queue.add({ cmd: 'set_meta', key: '', value: {} })
  await queue.flush()
  const first = await queueStorage.readAfter(-1, 1)
  queue.add({ cmd: 'set_meta', key: '', value: {} })
  // Both change the count after waiting for the storage; a total read before the wait would undo
  // the other's change.
  await Promise.all([queue.remove(first), queue.flush()])
  await queue.remove(await queueStorage.readAfter(-1, 1))
  expect(queue.isEmpty).toBe(true)
})
